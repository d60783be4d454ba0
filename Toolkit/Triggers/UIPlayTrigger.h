#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Tweens/AnimationOrTween.h"

namespace UlmarEngine::Brix {

class EventDelegate;

/// What UIPlayAnimation and UIPlayTween share: the settings, and the choice of the events that start a play. Each
/// describes these fields among its own, in the order that scenes store.
class UIPlayTrigger : public ScriptBehaviour {
public:
    static void Describe(Description<UIPlayTrigger>& type);

    using Trigger = AnimationOrTween::Trigger;
    using Direction = AnimationOrTween::Direction;
    using EnableCondition = AnimationOrTween::EnableCondition;
    using DisableCondition = AnimationOrTween::DisableCondition;

    Trigger trigger = Trigger::OnClick;
    Direction playDirection = Direction::Forward; ///< for an event that says true
    bool resetOnPlay = false;
    EnableCondition ifDisabledOnPlay = EnableCondition::DoNothing;
    DisableCondition disableWhenFinished = DisableCondition::DoNotDisable;
    List<Ref<EventDelegate>> onFinished;
    Ref<GameObject> eventReceiver; ///< gets the message callWhenFinished, the first time only
    String callWhenFinished;

protected:
    virtual void Awake();
    virtual void Start() { mStarted = true; }
    /// The event is OnClick, OnDoubleClick, OnHover, OnPress, OnSelect or OnActivate, and the trigger answers to it.
    virtual void OnTriggered(Trigger event, bool state) = 0;
    void OnHover(bool isOver) { Offer(Trigger::OnHover, isOver); }
    void NotifyFinished();

    bool mStarted = false;
    bool mActivated = false; ///< a trigger of two states is in its first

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
