#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Tweens/AnimationOrTween.h"
namespace UlmarEngine {
class Animator;
}

namespace UlmarEngine::Brix {

class EventDelegate;

/// Plays an Animation or an Animator to one of its ends, and then calls its handlers. Playback is in real time, so
/// menus move while the game is paused. Play adds the component to the animated object.
class ActiveAnimation : public ScriptBehaviour {
public:
    static void Describe(Description<ActiveAnimation>& type);

    using Direction = AnimationOrTween::Direction;
    using EnableCondition = AnimationOrTween::EnableCondition;
    using DisableCondition = AnimationOrTween::DisableCondition;

    static inline Ref<ActiveAnimation> current; ///< the component whose handlers are running

    List<Ref<EventDelegate>> onFinished; ///< cleared by each Play
    Ref<GameObject> eventReceiver;       ///< receives the message callWhenFinished
    String callWhenFinished;

    /// Without a name, plays the clips that are playing already, or else the default clip. Returns null if the game
    /// object stays inactive.
    static Ref<ActiveAnimation> Play(const Ref<Animation>& anim, const String& clipName, Direction playDirection,
                                     EnableCondition enableBeforePlay = EnableCondition::DoNothing,
                                     DisableCondition disableCondition = DisableCondition::DoNotDisable);
    static Ref<ActiveAnimation> Play(const Ref<Animation>& anim, Direction playDirection);
    /// The name is that of a state on layer 0. Only this overload supports IgnoreDisabledState.
    static Ref<ActiveAnimation> Play(const Ref<Animator>& anim, const String& clipName, Direction playDirection,
                                     EnableCondition enableBeforePlay, DisableCondition disableCondition);

    bool isPlaying() const;
    void Reset() { JumpToEnd(Direction::Reverse); } ///< jumps back to the start of the last play
    void Finish(); ///< jumps to the end of the last play; the next update calls the handlers

private:
    static Ref<ActiveAnimation> Prepare(const Component& animated, EnableCondition enableBeforePlay,
                                        DisableCondition disableCondition);
    Direction Resolve(Direction playDirection) const;
    void PlayClips(const String& clipName, Direction playDirection);
    void PlayState(const String& clipName, Direction playDirection);
    void JumpToEnd(Direction relativeToPlay);
    float playbackTime() const;

    void Start();
    void Update();
    bool StepClips(float deltaTime);
    bool StepState(float deltaTime);
    void NotifyFinished();

    Ref<Animation> mAnim;
    Ref<Animator> mAnimator;
    Direction mLastDirection = Direction::Toggle;
    Direction mDisableDirection = Direction::Toggle; ///< the direction that deactivates the target; Toggle means none
    bool mNotify = false;                            ///< the handlers have yet to hear of the play's end
    String mClip = "";                               ///< the name of the animator's state
};

} // namespace UlmarEngine::Brix
