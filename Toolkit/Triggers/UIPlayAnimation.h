#pragma once
#include "Toolkit/Triggers/UIPlayTrigger.h"
namespace UlmarEngine {
class Animator;
}

namespace UlmarEngine::Brix {

/// Plays an Animation or an Animator on an event, through ActiveAnimation. Only the left mouse button counts.
class UIPlayAnimation : public UIPlayTrigger {
public:
    static void Describe(Description<UIPlayAnimation>& type);

    static inline Ref<UIPlayAnimation> current; ///< the component whose handlers are running

    // If neither is set, the first one on this game object or below it is played.
    Ref<Animation> target;
    Ref<Animator> animator;
    String clipName; ///< the name of the clip or of the animator's state
    bool clearSelection = false;

    void Play(bool forward, bool onlyIfDifferent = true);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }

private:
    bool dualState() const { return trigger == Trigger::OnHover || trigger == Trigger::OnPress; }
    void Awake() override;
    void Start() override;
    void OnTriggered(Trigger event, bool state) override;
    void OnDragOver();
    void OnDragOut();
    void OnDrop();
    void OnFinished();

    bool dragHighlight = false; ///< copied from the button beside it
};

} // namespace UlmarEngine::Brix
