#pragma once
#include "Toolkit/Triggers/UIPlayTrigger.h"

namespace UlmarEngine::Brix {

class UITweener;

/// Plays one group of a game object's tweens on an event: the usual way to open and close a window. Its handlers run
/// once, when the last of those tweens has ended.
class UIPlayTween : public UIPlayTrigger {
public:
    static void Describe(Description<UIPlayTween>& type);

    static inline Ref<UIPlayTween> current; ///< the component whose handlers are running

    Ref<GameObject> tweenTarget; ///< by default this game object
    int tweenGroup = 0;
    bool resetIfDisabled = false; ///< rewinds the tweens that are not running
    bool includeChildren = false;

    void Play(bool forward);

private:
    void Start() override;
    void Update();
    void OnTriggered(Trigger event, bool state) override;
    void OnDragOver();
    void OnDragOut();
    void OnFinished();
    void PlayTween(UITweener& tween, bool forward);

    Array<Ref<UITweener>> mTweens; ///< the tweens of the last play
    bool mAwaitsEnd = false;       ///< Update has yet to decide whether that play deactivates the target
    int mActive = 0;               ///< the number of tweens that have yet to end
};

} // namespace UlmarEngine::Brix
