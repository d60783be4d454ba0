#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Tweens/AnimationOrTween.h"

namespace UlmarEngine::Brix {

class EventDelegate;

/// The common base of UIPlayAnimation and UIPlayTween: their settings, and the choice of the events that start a play.
/// The derived classes describe these fields, in the order that scenes store.
class UIPlayTrigger : public ScriptBehaviour {
public:
    static void Describe(Description<UIPlayTrigger>& type);

    using Trigger = AnimationOrTween::Trigger;
    using Direction = AnimationOrTween::Direction;
    using EnableCondition = AnimationOrTween::EnableCondition;
    using DisableCondition = AnimationOrTween::DisableCondition;

    Trigger trigger = Trigger::OnClick;
    Direction playDirection = Direction::Forward; ///< reversed for events with the state false
    bool resetOnPlay = false;
    EnableCondition ifDisabledOnPlay = EnableCondition::DoNothing;
    DisableCondition disableWhenFinished = DisableCondition::DoNotDisable;
    List<Ref<EventDelegate>> onFinished;
    Ref<GameObject> eventReceiver; ///< receives the message callWhenFinished, but only once
    String callWhenFinished;

protected:
    virtual void Awake();
    virtual void Start() { mStarted = true; }
    /// Called if the trigger reacts to the event: OnClick, OnDoubleClick, OnHover, OnPress, OnSelect or OnActivate.
    virtual void OnTriggered(Trigger event, bool state) = 0;
    void OnHover(bool isOver) { Offer(Trigger::OnHover, isOver); }
    void NotifyFinished();

    bool mStarted = false;
    bool mActivated = false; ///< the last event of a two-state trigger had the state true

private:
    void OnEnable();
    void OnDisable();
    void OnPress(bool isPressed) { Offer(Trigger::OnPress, isPressed); }
    void OnSelect(bool isSelected) { Offer(Trigger::OnSelect, isSelected); }
    void OnClick() { Offer(Trigger::OnClick, true); }
    void OnDoubleClick() { Offer(Trigger::OnDoubleClick, true); }
    void OnToggle();
    void Offer(Trigger event, bool state);
};

} // namespace UlmarEngine::Brix
