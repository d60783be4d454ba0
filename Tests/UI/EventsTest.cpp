#include "Platform/App/SteppedMachine.h"
#include "ScriptApi/EventSystems/EventTrigger.h"
#include "ScriptApi/EventSystems/ExecuteEvents.h"
#include "ScriptApi/EventSystems/StandaloneInputModule.h"
#include "ScriptApi/EventSystems/TouchInputModule.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/UI/Controls/Selectable.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

using namespace EventSystems;
using Kind = EventTriggerType;

namespace {
const auto kDrag = ExecuteEvents::dragHandler; // copied before main, as into a game's own table

/// Handles drags only, so presses reach other handlers.
class Draggable : public ScriptBehaviour, public IDragHandler {
public:
    static void Describe(Description<Draggable>& type) {
        type.Class<ScriptBehaviour>("Draggable");
        type.Implements<IDragHandler>();
    }
    void OnDrag(const Ref<PointerEventData>&) override { g_Heard.push_back("dragged"); }
};

/// Handles clicks only, so drags reach other handlers.
class Clickable : public ScriptBehaviour, public IPointerUpHandler, public IPointerClickHandler {
public:
    static void Describe(Description<Clickable>& type) {
        type.Class<ScriptBehaviour>("Clickable");
        Implements<IPointerUpHandler, IPointerClickHandler>(type);
    }
    void OnPointerUp(const Ref<PointerEventData>&) override { g_Heard.push_back("up"); }
    void OnPointerClick(const Ref<PointerEventData>& data) override {
        g_Heard.push_back("click " + std::to_string(data->clickCount));
    }
};

/// Reads the input itself, and tells at each press whether an element is there.
class Onlooker : public ScriptBehaviour {
public:
    static void Describe(Description<Onlooker>& type) {
        type.Class<ScriptBehaviour>("Onlooker");
        type.Method("Update", &Onlooker::Update);
    }

private:
    void Update() {
        if (!Input::GetMouseButtonDown(0)) return;
        g_Heard.push_back(EventSystem::current()->IsPointerOverGameObject(0) ? "over" : "beside");
    }
};

Ref<EventTrigger::Entry> On(const Ref<EventTrigger>& trigger, Kind kind,
                            Events::UlmarAction<Ref<BaseEventData>> action) {
    const auto entry = New<EventTrigger::Entry>();
    entry->eventID = kind;
    entry->callback->AddListener(action);
    trigger->delegates.Add(entry);
    return entry;
}

/// Adds an image that records its events as "name kind", except for OnUpdateSelected, which comes every frame.
Ref<EventTrigger> AddWitness(CanvasWorld& world, const char* name, const Rect& rect,
                             const Ref<Component>& parent = nullptr) {
    constexpr const char* kNames[] = {"enter",   "exit",   "down",  "up",     "click",    "drag",
                                      "drop",    "scroll", nullptr, "select", "deselect", "move",
                                      "prepare", "begin",  "end",   "submit", "cancel"};
    const auto trigger = AddTo<EventTrigger>(world.Add<Image>(rect, parent, name));
    for (size_t kind = 0; kind < std::size(kNames); ++kind)
        if (kNames[kind])
            On(trigger, Kind(kind), [text = std::string(name) + " " + kNames[kind]](auto) { g_Heard.push_back(text); });
    TakeHeard();
    return trigger;
}
} // namespace

TEST(Touches, AreKnownToBeOverAnElementByScriptsOfTheSameFrame) {
    CanvasWorld world({.registerScripts = RegisterTypes<Onlooker>, .pack = [](const Ref<RectTransform>& canvas) {
                           canvas->gameObject()->AddComponent<Onlooker>();
                           PlaceRect(canvas, "Panel")->gameObject()->AddComponent<Image>();
                       }});
    TakeHeard();
    world.Tap({200, 150});
    world.Tap({10, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("over", "beside"));
}

TEST(Touches, EnterBeforeTheyPressAndExitWhenTheyAreLifted) {
    CanvasWorld world;
    AddWitness(world, "a", {0, 0, 50, 50}, AddWitness(world, "panel", {0, 0, 200, 200}));
    world.RunFrames();
    const int finger = world.PressFinger({10, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("a enter", "panel enter", "a down", "a prepare"));
    EXPECT_TRUE(world.eventSystem->IsPointerOverGameObject(0));
    EXPECT_THAT(world.eventSystem->ToString().Utf8(), HasSubstr("pointerPress: a"));
    world.MoveFinger(finger, {14, 10});
    EXPECT_THAT(TakeHeard(), IsEmpty());
    world.MoveFinger(finger, {15, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("a begin", "a drag"));
    world.LiftFinger(finger);
    EXPECT_THAT(TakeHeard(), ElementsAre("a up", "a click", "a end", "a exit", "panel exit"));
    EXPECT_FALSE(world.eventSystem->IsPointerOverGameObject(0));
}

TEST(Touches, EachFingerIsAPointerAndDropsWhereItIsLifted) {
    CanvasWorld world;
    const auto panel = AddWitness(world, "panel", {0, 0, 300, 200});
    AddWitness(world, "a", {0, 0, 50, 50}, panel);
    AddWitness(world, "b", {100, 0, 50, 50}, panel);
    world.RunFrames();
    const int first = world.PressFinger({10, 10}), second = world.PressFinger({110, 10});
    TakeHeard();
    world.MoveFinger(first, {120, 20});
    EXPECT_THAT(TakeHeard(), ElementsAre("a exit", "b enter", "a begin", "a drag"));
    world.LiftFinger(first);
    EXPECT_THAT(TakeHeard(), ElementsAre("a up", "b drop", "a end", "b exit", "panel exit"));
    world.LiftFinger(second);
    EXPECT_THAT(TakeHeard(), ElementsAre("b up", "b click", "b exit", "panel exit"));
}

TEST(Touches, NeitherClickNorDropWhenTheSystemTakesThemOver) {
    CanvasWorld world;
    AddWitness(world, "a", {0, 0, 50, 50});
    AddWitness(world, "b", {100, 0, 50, 50});
    world.RunFrames();
    const int first = world.PressFinger({10, 10}), second = world.PressFinger({110, 10});
    world.MoveFinger(first, {120, 20});
    TakeHeard();
    for (int finger : {first, second}) world.GetMachine().LiftFinger(finger, true);
    world.RunFrames();
    EXPECT_THAT(TakeHeard(), ElementsAre("a up", "a end", "b exit", "b up", "b exit"));
}

TEST(Touches, ADragCancelsTheClickOfAnotherObject) {
    CanvasWorld world;
    AddTo<Clickable>(world.AddImage({0, 0, 100, 100}, Color::red(), world.Add<Draggable>({0, 0, 200, 200})));
    world.RunFrames();
    TakeHeard();
    const int finger = world.PressFinger({10, 10});
    world.MoveFinger(finger, {30, 10});
    world.LiftFinger(finger);
    EXPECT_THAT(TakeHeard(), ElementsAre("up", "dragged"));
}

TEST(Touches, LoseTheirClickToAScriptThatTakesThePressAway) {
    CanvasWorld world;
    const auto button = AddTo<EventTrigger>(world.AddImage({0, 0, 50, 50}));
    On(button, Kind::PointerUp, [](auto data) { data.template As<PointerEventData>()->SetPointerPress(nullptr); });
    On(button, Kind::PointerClick, [](auto) { g_Heard.push_back("click"); });
    world.RunFrames();
    TakeHeard();
    world.Tap({10, 10});
    EXPECT_THAT(TakeHeard(), IsEmpty());
}

TEST(Touches, DropWhatTakesDragsAndIsStillThere) {
    CanvasWorld world;
    const auto slot = world.AddImage({0, 0, 100, 100});
    On(AddTo<EventTrigger>(slot), Kind::Drop, [](auto) { g_Heard.push_back("drop"); });
    const auto item = world.AddImage({0, 0, 50, 50}, Color::red(), slot);
    AddTo<Draggable>(item);
    AddTo<Selectable>(item);
    world.RunFrames();
    TakeHeard();
    world.Tap({10, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("drop"));
    for (const bool isThere : {true, false}) {
        const int finger = world.PressFinger({10, 10});
        world.MoveFinger(finger, {30, 10});
        if (!isThere) Object::Destroy(item->gameObject());
        world.LiftFinger(finger);
        EXPECT_EQ(TakeHeard(),
                  isThere ? std::vector<std::string>({"dragged", "drop"}) : std::vector<std::string>({"dragged"}));
    }
}

TEST(Touches, HandlersMayThrowAndDestroyAnything) {
    CanvasWorld world;
    const auto panel = AddWitness(world, "panel", {0, 0, 200, 200});
    const auto doomed = AddWitness(world, "doomed", {0, 0, 50, 50}, panel);
    On(doomed, Kind::PointerEnter, [&](auto) { Object::DestroyImmediate(doomed->gameObject()); });
    On(panel, Kind::PointerClick, [](auto) { throw InvalidOperationException("out of order"); });
    AddTo<Clickable>(panel);
    world.RunFrames();
    world.PressFinger({10, 10});
    EXPECT_THAT(TakeHeard(), testing::IsSupersetOf({"doomed enter", "panel enter"}));
    world.Tap({100, 100});
    EXPECT_THAT(TakeHeard(), testing::Contains("click 1"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("out of order")));

    On(panel, Kind::PointerDown, [&](auto) { world.eventSystem->SetEnabled(false); });
    On(panel, Kind::PointerExit, [&](auto) { Object::Destroy(world.eventSystem->gameObject()); });
    world.Tap({100, 100});
    world.RunFrames();
    EXPECT_FALSE(EventSystem::current());
}

TEST(Mouse, HoversBelowTheCommonAncestorCountsClicksAndScrolls) {
    CanvasWorld world({.atDesk = true});
    const auto panel = AddWitness(world, "panel", {0, 0, 300, 200});
    AddWitness(world, "a", {0, 0, 50, 50}, panel);
    AddWitness(world, "b", {100, 0, 50, 50}, panel);
    AddTo<Clickable>(world.AddImage({350, 0, 50, 50}));
    world.Hover({390, 290});
    world.Hover({380, 290});
    TakeHeard();
    world.Hover({10, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("a enter", "panel enter"));
    world.Hover({110, 10});
    world.TurnWheel({0, 1});
    EXPECT_THAT(TakeHeard(), ElementsAre("a exit", "b enter", "b scroll"));
    const long allocations = CountAllocations();
    world.RunFrames(3);
    EXPECT_EQ(CountAllocations(), allocations);

    world.Hover({360, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("b exit", "panel exit"));
    world.Tap({360, 10});
    world.Tap({360, 10});
    world.RunFrames(20);
    world.Tap({360, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("up", "click 1", "up", "click 2", "up", "click 1"));
}

TEST(Mouse, ExitsTheParentsOfAnObjectThatWasDestroyedUnderIt) {
    CanvasWorld world({.atDesk = true});
    const auto panel = AddWitness(world, "panel", {0, 0, 200, 200});
    const auto label = AddWitness(world, "label", {0, 0, 50, 50}, panel);
    world.RunFrames();
    world.Hover({10, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("label enter", "panel enter"));
    Object::DestroyImmediate(label->gameObject());
    world.Hover({20, 20});
    EXPECT_THAT(TakeHeard(), IsEmpty()) << "the mouse should still count as being over the panel";
    world.Hover({300, 300});
    EXPECT_THAT(TakeHeard(), ElementsAre("panel exit"));
}

TEST(Touches, ExitTheParentOfAnObjectThatTheirClickDestroyed) {
    CanvasWorld world;
    const auto panel = AddWitness(world, "panel", {0, 0, 200, 200});
    const auto label = world.AddImage({0, 0, 50, 50}, Color::red(), panel);
    On(panel, Kind::PointerClick, [&](auto) { Object::DestroyImmediate(label->gameObject()); });
    world.RunFrames();
    TakeHeard();
    world.Tap({10, 10});
    EXPECT_THAT(TakeHeard(),
                ElementsAre("panel enter", "panel down", "panel prepare", "panel up", "panel click", "panel exit"));
}

TEST(Touches, ExitTheSlotWhoseIconTheirClickMovedToAnotherOne) {
    CanvasWorld world;
    const auto slot = AddWitness(world, "slot", {0, 0, 50, 50}), other = AddWitness(world, "other", {100, 0, 50, 50});
    const auto icon = world.AddImage({0, 0, 50, 50}, Color::red(), slot);
    On(slot, Kind::PointerClick, [&](auto) { icon->transform()->SetParent(other->transform(), false); });
    world.RunFrames();
    TakeHeard();
    world.Tap({10, 10});
    EXPECT_THAT(TakeHeard(),
                ElementsAre("slot enter", "slot down", "slot prepare", "slot up", "slot click", "slot exit"));
}

TEST(Mouse, StaysInTheWindowWhoseIconItsClickMovedToAnotherSlot) {
    CanvasWorld world({.atDesk = true});
    const auto window = AddWitness(world, "window", {0, 0, 200, 200});
    const auto slot = AddWitness(world, "slot", {0, 0, 50, 50}, window);
    const auto other = AddWitness(world, "other", {100, 0, 50, 50}, window);
    const auto icon = world.AddImage({0, 0, 50, 50}, Color::red(), slot);
    On(slot, Kind::PointerClick, [&](auto) { icon->transform()->SetParent(other->transform(), false); });
    world.RunFrames();
    world.Hover({10, 10});
    TakeHeard();
    world.Tap({10, 10});
    world.Hover({10, 150});
    EXPECT_THAT(TakeHeard(), ElementsAre("slot down", "slot prepare", "slot up", "slot click", "slot exit"));
}

TEST(Mouse, CanStandInForAFinger) {
    CanvasWorld world({.atDesk = true});
    world.eventSystem->GetComponent<StandaloneInputModule>()->SetEnabled(false);
    world.eventSystem->GetComponent<TouchInputModule>()->SetAllowActivationOnStandalone(true);
    AddWitness(world, "a", {0, 0, 50, 50});
    world.Hover({20, 20});
    world.Hover({10, 10});
    EXPECT_THAT(TakeHeard(), IsEmpty());
    world.Tap({10, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("a enter", "a down", "a prepare", "a up", "a click", "a exit"));
}

TEST(Mouse, DragsWhatItHoldsOnAMachineWithATouchScreenToo) {
    CanvasWorld world({.atDesk = true});
    world.GetMachine().inputDevices.touchScreen = true;
    AddWitness(world, "a", {0, 0, 50, 50});
    world.RunFrames();
    world.Hover({10, 10});
    const int button = world.PressFinger({10, 10});
    world.RunFrames(3);
    world.MoveFinger(button, {30, 10});
    world.LiftFinger(button);
    EXPECT_THAT(TakeHeard(),
                ElementsAre("a enter", "a down", "a prepare", "a begin", "a drag", "a up", "a click", "a end"));
}

TEST(Mouse, SendsNoEventsOnceItsModuleIsDisabled) {
    CanvasWorld world({.atDesk = true});
    AddWitness(world, "a", {0, 0, 50, 50});
    world.RunFrames();
    world.Hover({10, 10});
    EXPECT_THAT(TakeHeard(), ElementsAre("a enter"));
    world.eventSystem->currentInputModule()->SetEnabled(false);
    world.RunFrames();
    EXPECT_THAT(TakeHeard(), ElementsAre("a exit"));
    world.Tap({10, 10});
    EXPECT_THAT(TakeHeard(), IsEmpty());
}

TEST(Mouse, LeavesAnObjectWhoseClickSwitchesTheEventsOff) {
    CanvasWorld world({.atDesk = true});
    On(AddWitness(world, "a", {0, 0, 50, 50}), Kind::PointerClick, [&](auto) { world.eventSystem->SetEnabled(false); });
    world.Hover({10, 10});
    world.Tap({10, 10});
    EXPECT_EQ(TakeHeard().back(), "a exit");
}

TEST(Keys, GoToTheSelectedObjectUnlessItUsesTheUpdateEvent) {
    CanvasWorld world({.atDesk = true});
    const auto a = AddWitness(world, "a", {0, 0, 50, 50});
    world.eventSystem->SetFirstSelectedGameObject(a->gameObject());
    for (bool enabled : {false, true}) world.eventSystem->SetEnabled(enabled); // activates the input module again
    world.RunFrames();
    EXPECT_THAT(TakeHeard(), ElementsAre("a select"));

    world.SetKey(KeyCode::RightArrow, true);
    EXPECT_THAT(TakeHeard(), ElementsAre("a move"));
    world.RunFrames(5, 0.045); // the move repeats in the fifth of these frames
    world.SetKey(KeyCode::RightArrow, false);
    world.SetKey(KeyCode::Return, true);
    world.SetKey(KeyCode::Return, false);
    EXPECT_THAT(TakeHeard(), ElementsAre("a move", "a submit"));

    On(a, Kind::UpdateSelected, [](const Ref<BaseEventData>& data) { data->Use(); });
    world.SetKey(KeyCode::Return, true);
    EXPECT_THAT(TakeHeard(), IsEmpty());
}

TEST(Keys, EachFlickOfAStickMovesOnce) {
    CanvasWorld world({.atDesk = true});
    world.eventSystem->SetSelectedGameObject(AddWitness(world, "a", {0, 0, 50, 50})->gameObject());
    TakeHeard();
    App::GameController& controller = world.GetMachine().ConnectController();
    for (int flick = 0; flick < 5; ++flick) {
        controller.leftStick = {1, 0};
        world.RunFrames(2);
        controller.leftStick = {0, 0};
        world.RunFrames(8 + flick);
    }
    EXPECT_THAT(TakeHeard(), testing::SizeIs(5));
}

TEST(Selection, CantChangeWhileItChanges) {
    CanvasWorld world;
    const auto a = AddWitness(world, "a", {0, 0, 50, 50}), b = AddWitness(world, "b", {});
    On(a, Kind::Deselect, [&](const Ref<BaseEventData>& data) { data->SetSelectedObject(nullptr); });
    for (const auto& each : {a, a, b}) world.eventSystem->SetSelectedGameObject(each->gameObject());
    EXPECT_THAT(TakeHeard(), ElementsAre("a select", "a deselect", "b select"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("while the selection is changing")));
    world.Tap({300, 200});
    EXPECT_THAT(TakeHeard(), ElementsAre("b deselect"));

    EXPECT_TRUE(ExecuteEvents::Execute(a->gameObject(), New<BaseEventData>(world.eventSystem), kDrag));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("PointerEventData")));
}

TEST(Events, AGamesOwnTakeValuesAlong) {
    CanvasWorld world;
    const auto a = AddWitness(world, "a", {});
    int heard = 0;
    const auto call = [&](IDragHandler& handler, const auto&) { heard += &handler == &*a ? 3 : 0; };
    EXPECT_TRUE(ExecuteEvents::Execute<IDragHandler>(a->gameObject(), nullptr, call));
    EXPECT_EQ(heard, 3);
}

TEST(EventTrigger, SkipsEntriesThatAnEarlierOneRemoved) {
    CanvasWorld world;
    const auto trigger = world.Add<EventTrigger>({});
    On(trigger, Kind::Submit, [&](auto) { trigger->delegates.RemoveAt(1); });
    On(trigger, Kind::Submit, [](auto) { g_Heard.push_back("second"); });
    On(trigger, Kind::Submit, [](auto) { g_Heard.push_back("third"); });
    TakeHeard();
    trigger->OnSubmit(nullptr);
    EXPECT_THAT(TakeHeard(), ElementsAre("third"));
}

} // namespace UlmarEngine::UI
