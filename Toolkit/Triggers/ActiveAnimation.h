#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Tweens/AnimationOrTween.h"
namespace UlmarEngine {
class Animator;
}

namespace UlmarEngine::Brix {

class EventDelegate;

/// Plays an Animation or an Animator to one of its ends and announces that. It steps them by hand on real time, so
/// menus move while the game is paused. Play adds it to the animated object.
class ActiveAnimation : public ScriptBehaviour {
public:
    static void Describe(Description<ActiveAnimation>& type);

    using Direction = AnimationOrTween::Direction;
    using EnableCondition = AnimationOrTween::EnableCondition;
    using DisableCondition = AnimationOrTween::DisableCondition;

    static inline Ref<ActiveAnimation> current; ///< whose handlers are running

    List<Ref<EventDelegate>> onFinished; ///< emptied by each Play
    Ref<GameObject> eventReceiver;       ///< gets the message callWhenFinished
    String callWhenFinished;

    /// Without a name, all clips that are playing. Null when the game object is inactive and stays so.
    static Ref<ActiveAnimation> Play(const Ref<Animation>& anim, const String& clipName, Direction playDirection,
                                     EnableCondition enableBeforePlay = EnableCondition::DoNothing,
                                     DisableCondition disableCondition = DisableCondition::DoNotDisable);
    static Ref<ActiveAnimation> Play(const Ref<Animation>& anim, Direction playDirection);
    /// The name is that of a state on layer 0. Only this form honours IgnoreDisabledState.
    static Ref<ActiveAnimation> Play(const Ref<Animator>& anim, const String& clipName, Direction playDirection,
                                     EnableCondition enableBeforePlay, DisableCondition disableCondition);

    bool isPlaying() const;
    void Reset() { JumpToEnd(Direction::Reverse); } ///< to the start of the last direction
    void Finish();                                  ///< to its end; the next update announces that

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
    Direction mDisableDirection = Direction::Toggle; ///< Toggle for never
    bool mNotify = false;                            ///< a play's end has yet to be announced
    String mClip = "";                               ///< the animator's state
};

} // namespace UlmarEngine::Brix
