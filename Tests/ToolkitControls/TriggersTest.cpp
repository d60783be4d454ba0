/*
 * Tests the components that pass pointer events on: triggers that run lists of handlers, listeners
 * that receive arguments, and forwarders that repeat an event on another object. Input comes from
 * simulated taps, swipes and mouse moves, or is sent to an object directly. The handlers add words
 * to a shared log whose order is compared; taking the log empties it for the next step.
 */
#include "Tests/ToolkitControls/ButtonsTest.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Events/UIEventListener.h"
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Triggers/UIForwardEvents.h"

TEST_F(Buttons, EventsAreForwardedToATriggersLists) {
    const Ref<UIEventTrigger> trigger = AddControl<UIEventTrigger>({100, 0});
    Log(trigger->onPress, "press");
    Log(trigger->onRelease, "release");
    Log(trigger->onClick, "click");
    Log(trigger->onDrag, "drag");
    const Ref<UIForwardEvents> forward = AddControl<UIForwardEvents>();
    forward->target = trigger->gameObject();
    // Clicks are not among the forwarded events, so the tap below gives a press and a release but
    // no "click".
    forward->onPress = forward->onDrag = true;
    RunFrames();
    Tap({});
    EXPECT_THAT(TakeLog(), ElementsAre("press", "release"));
    // Without its collider the trigger ignores the press and the release that are passed on to it,
    // but it still reports the drag.
    trigger->collider()->SetEnabled(false);
    LiftFinger(Swipe({}, {10, 0}));
    EXPECT_THAT(log, ElementsAre("drag"));
}

TEST_F(Buttons, ATriggerReportsMouseAndDragEventsInOrder) {
    const Ref<UIEventTrigger> trigger = AddControl<UIEventTrigger>();
    AddTouchable({100, 0});
    // Pairs each list, as a pointer to a member, with the word for the log.
    const std::pair<EventDelegateList UIEventTrigger::*, const char*> lists[] = {
        {&UIEventTrigger::onHoverOver, "enter"},    {&UIEventTrigger::onHoverOut, "leave"},
        {&UIEventTrigger::onPress, "press"},        {&UIEventTrigger::onRelease, "release"},
        {&UIEventTrigger::onSelect, "select"},      {&UIEventTrigger::onDeselect, "deselect"},
        {&UIEventTrigger::onClick, "click"},        {&UIEventTrigger::onDoubleClick, "double click"},
        {&UIEventTrigger::onDragStart, "start"},    {&UIEventTrigger::onDragEnd, "end"},
        {&UIEventTrigger::onDragOver, "drag over"}, {&UIEventTrigger::onDragOut, "drag out"},
        {&UIEventTrigger::onDrag, "drag"}};
    for (const auto& [list, name] : lists) Log((*trigger).*list, name);
    RunSeconds(0.5);
    MoveMouse({-200, 0});
    MoveMouse({});
    EXPECT_THAT(TakeLog(), ElementsAre("enter"));
    TypeKey(KeyCode::Mouse0);
    EXPECT_THAT(TakeLog(), ElementsAre("press", "select", "release", "enter", "click"));
    TypeKey(KeyCode::Mouse0);
    // The trigger is already selected, so the second click brings no "select". The double click
    // comes after the ordinary one.
    EXPECT_THAT(TakeLog(), ElementsAre("press", "release", "enter", "click", "double click"));
    MoveMouse({-200, 0});
    EXPECT_THAT(TakeLog(), ElementsAre("leave"));

    // The press on the neighbour takes the selection away. A finger that arrives while dragging
    // counts as "drag over" and not as a hover.
    const int finger = Swipe({100, 0}, {0, 0});
    EXPECT_THAT(TakeLog(), ElementsAre("deselect", "drag over"));
    MoveFinger(finger, {0, 100});
    LiftFinger(finger);
    EXPECT_THAT(TakeLog(), ElementsAre("drag out"));
    LiftFinger(Swipe({}, {10, 0}));
    // Here the trigger itself is dragged: it is told of leaving and of the end before the release,
    // and there is no click.
    EXPECT_THAT(log, ElementsAre("press", "select", "start", "drag over", "drag", "drag out", "end", "release"));
}

TEST_F(Buttons, AForwarderPassesArgumentsOnToAListener) {
    const Ref<GameObject> cargo = AddObject();
    const Ref<UIForwardEvents> forward = AddControl<UIForwardEvents>();
    forward->target = AddTouchable({100, 0});
    const Ref<UIEventListener> listener = UIEventListener::Get(forward->target);
    listener->onHover = [&](const Ref<GameObject>&, bool isOver) { log.push_back(isOver ? "enter" : "leave"); };
    listener->onScroll = [&](const Ref<GameObject>&, float delta) { log.push_back(std::to_string(int(delta))); };
    listener->onDrop = [&](const Ref<GameObject>& go, const Ref<GameObject>& dropped) {
        // The listener must be given the target and not the forwarder that first received the
        // event.
        EXPECT_EQ(go, forward->target);
        log.push_back(dropped == cargo ? "cargo" : "?");
    };
    listener->onSubmit = [&](const Ref<GameObject>&) { log.push_back("submit"); };
    listener->onDoubleClick = [&](const Ref<GameObject>&) { log.push_back("double click"); };
    const auto sendAll = [&] {
        const Ref<GameObject> go = forward->gameObject();
        UICamera::Notify(go, "OnHover", true);
        UICamera::Notify(go, "OnScroll", 3.0f);
        UICamera::Notify(go, "OnDrop", cargo);
        UICamera::Notify(go, "OnSubmit");
        UICamera::Notify(go, "OnDoubleClick");
    };
    // No flag is set yet, so nothing may pass.
    sendAll();
    EXPECT_THAT(log, IsEmpty());
    forward->onHover = forward->onScroll = forward->onDrop = forward->onSubmit = forward->onDoubleClick = true;
    sendAll();
    EXPECT_THAT(log, ElementsAre("enter", "3", "cargo", "submit", "double click"));
}

TEST_F(Buttons, ACycleOfForwardersEnds) {
    const Ref<UIForwardEvents> first = AddControl<UIForwardEvents>(), second = AddControl<UIForwardEvents>({100, 0});
    first->target = second->gameObject();
    second->target = first->gameObject();
    // A click goes from the first to the second and would come back from there without end. The
    // second tap shows that whatever stops the round lets the next click through.
    first->onClick = second->onClick = true;
    Log(second->gameObject()->AddComponent<UIButton>()->onClick, "click");
    RunFrames(2);
    Tap({});
    Tap({});
    EXPECT_THAT(log, ElementsAre("click", "click"));
}
