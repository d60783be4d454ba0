#pragma once
#include "Toolkit/Triggers/UIPlayTrigger.h"
namespace UlmarEngine {
class Animator;
}

namespace UlmarEngine::Brix {

/// Plays an Animation or an Animator on an event, through ActiveAnimation. Only the left mouse button presses and
/// clicks.
class UIPlayAnimation : public UIPlayTrigger {
public:
    static void Describe(Description<UIPlayAnimation>& type);

    static inline Ref<UIPlayAnimation> current; ///< whose handlers are running

    // With neither, the first one here or below.
    Ref<Animation> target;
    Ref<Animator> animator;
    String clipName; ///< or the animator's state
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

    bool dragHighlight = false; ///< as the button beside it has it
};

} // namespace UlmarEngine::Brix
