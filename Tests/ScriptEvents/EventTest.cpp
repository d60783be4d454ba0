/*
 * Follows events from listeners stored by method name, or added in code, to the calls they make on
 * components. Most tests build a world, add radios, invoke an event and compare the shared log,
 * whose order shows which listeners ran and when. Stored calls take their argument from the event
 * or from their own cache, depending on the mode. Objects destroyed in a test stay callable until
 * the frame ends, so running a frame is part of some checks.
 */
#include "Packer/StoredCalls.h"
#include "Tests/ScriptEvents/Dial.h"

using Mode = PersistentListenerMode;

TEST(ScriptEvents, StoredListenersComeFirst) {
    ScriptWorld world;
    auto dial = world.Add<Dial>();
    auto radio = world.Add<SmallRadio>(); // its base class has the methods
    TurnedEvent& event = *dial->onTurned;
    event.AddListener({&*radio, &Radio::SetVolume});
    event.AddListener([](float by) { Radio::log += " by " + std::to_string(int(by)); });
    // Stored after the two listeners above were added, yet called before them. Int mode passes the
    // stored 7 and ignores the 2 of the event, while EventDefined passes the 2 on.
    event.Store(radio, "Tune", Mode::Int).m_Arguments.m_IntArgument = 7;
    event.Store(radio, "SetVolume", Mode::EventDefined);
    event.Invoke(2);
    // The last part has no comma because the lambda appends to the log directly.
    EXPECT_EQ(Radio::Take(), "station 7, volume 2, volume 2 by 2");
}

TEST(ScriptEvents, StoredArguments) {
    ScriptWorld world;
    auto radio = world.Add<Radio>("Radio");
    auto event = New<TurnedEvent>();
    event->Store(radio, "Mute", Mode::Void);
    event->Store(radio, "SetVolume", Mode::Float).m_Arguments.m_FloatArgument = 0.5f;
    event->Store(radio, "Show", Mode::String).m_Arguments.m_StringArgument = "hello";
    event->Store(radio, "Power", Mode::Bool).m_Arguments.m_BoolArgument = true;
    event->Store(radio, "TakeAnything", Mode::String).m_Arguments.m_StringArgument = "text";
    event->Invoke(0);
    EXPECT_EQ(Radio::Take(), "mute, volume 0.5, text hello, on, anything text");

    event = New<TurnedEvent>();
    // Only the first object is a GameObject. The Radio doesn't match the type named in the
    // arguments and arrives as null, just like the missing object.
    for (const Ref<Object>& stored : {Ref<Object>(radio->gameObject()), Ref<Object>(radio), Ref<Object>()}) {
        PersistentCall& call = event->Store(radio, "Follow", Mode::Object);
        call.m_Arguments.m_ObjectArgument = stored;
        call.m_Arguments.m_ObjectArgumentAssemblyTypeName = "UlmarEngine.GameObject, UlmarEngine";
    }
    // The argument is left at its default of false, so this call and the next switch the radio and
    // its object off.
    event->Store(radio, "set_enabled", Mode::Bool);
    event->Store(radio->gameObject(), "SetActive", Mode::Bool);
    event->Invoke(0);
    EXPECT_EQ(Radio::Take(), "follow Radio, follow nobody, follow nobody");
    EXPECT_FALSE(radio->enabled());
    EXPECT_FALSE(radio->gameObject()->activeSelf());
}

TEST(ScriptEvents, AddStoredCallFindsTheMode) {
    ScriptWorld world;
    auto radio = world.Add<Radio>();
    auto event = New<TurnedEvent>();
    // The mode follows from the method and the extra argument: the float of the event for
    // SetVolume, none for Mute, and a stored 7 for Tune.
    AddStoredCall(event, radio, "SetVolume");
    AddStoredCall(event, radio, "Mute"); // Mute takes no argument
    AddStoredCall(event, radio, "Tune", 7);
    event->Invoke(2);
    EXPECT_EQ(Radio::Take(), "volume 2, mute, station 7");
    // Tune takes an integer, which the float of the event doesn't fit, and the next call has no
    // target; both are reported and not added.
    AddStoredCall(event, radio, "Tune");
    AddStoredCall(event, nullptr, "Mute");
    const auto isRefusal = testing::HasSubstr("describes no such method");
    EXPECT_THAT(TakeReports(), testing::ElementsAre(isRefusal, isRefusal));

    // Click lists refuse bad methods when they are added, so only the first entry is left to run.
    Brix::EventDelegateList clicks;
    AddStoredCall(clicks, radio, "Mute");
    AddStoredCall(clicks, radio, "Mut");
    AddStoredCall(clicks, radio, "Count"); // it returns something, as a coroutine does
    Brix::EventDelegate::Execute(clicks);
    EXPECT_EQ(Radio::Take(), "mute");
    EXPECT_THAT(TakeReports(), testing::ElementsAre(isRefusal, isRefusal));
}

TEST(ScriptEvents, InvalidListenersAreSkipped) {
    ScriptWorld world;
    auto radio = world.Add<Radio>(), gone = world.Add<Radio>();
    auto event = New<TurnedEvent>();
    // Of all these listeners only the last may run, so the log must hold exactly one entry. The
    // rest lack a target, a usable method or mode, or are switched off.
    event->Store(gone, "Mute", Mode::Void);
    event->Store(nullptr, "Mute", Mode::Void);
    event->Store(radio, "", Mode::Void);
    event->Store(radio, "Explode", Mode::Void);
    event->Store(radio, "Show", Mode::Int);         // Show takes a text
    event->Store(radio, "TakeAnything", Mode::Int); // numbers are not passed as a Value
    event->Store(radio, "Mute", Mode(9));
    event->Store(radio, "Mute", Mode::Void).m_CallState = UlmarEventCallState::Off;
    event->Store(radio, "Mute", Mode::Void).m_CallState = UlmarEventCallState::EditorAndRuntime;
    Object::DestroyImmediate(gone);
    event->Invoke(0);
    EXPECT_EQ(Radio::Take(), "mute");
    Object::DestroyImmediate(radio); // destroyed, but callable until the frame ends
    event->Invoke(0);
    EXPECT_EQ(Radio::Take(), "mute");
    // Ends the frame, after which the stored call no longer reaches the destroyed radio.
    world.RunFrame();
    event->Invoke(0);
    EXPECT_EQ(Radio::Take(), "");
}

TEST(ScriptEvents, MethodsThatAnEventCantCallAreErrors) {
    ScriptWorld world;
    auto radio = world.Add<Radio>();
    // Unlike the listeners skipped above, these throw: Count returns a value, and the float
    // parameter of SetVolume doesn't match the int mode.
    for (auto [method, mode] : {std::pair("Count", Mode::Void), std::pair("SetVolume", Mode::Int)}) {
        auto event = New<TurnedEvent>();
        event->Store(radio, method, mode);
        EXPECT_THROW(event->Invoke(0), ArgumentException);
    }
    UlmarEvent<> event;
    const UlmarAction<> mute{&*radio, &Radio::Mute};
    event.AddListener(mute);
    EXPECT_THROW(event.RemoveListener(nullptr), NullReferenceException);
    event.AddListener(nullptr); // noticed only when the event is invoked
    EXPECT_THROW(event.Invoke(), NullReferenceException);
    // The valid listener comes first in the list, so it ran before the null one stopped the call.
    EXPECT_EQ(Radio::Take(), "mute");
    // With the null listener still in the list, even removing a valid one throws.
    EXPECT_THROW(event.RemoveListener(mute), NullReferenceException);
}

TEST(ScriptEvents, ListenersMayChangeWhileTheyRun) {
    ScriptWorld world;
    auto first = world.Add<Radio>(), second = world.Add<Radio>();
    UlmarEvent<> event;
    const UlmarAction<> one{&*first, &Radio::Mute}, two{&*second, &Radio::Mute};
    const UlmarAction<> late = [] { Radio::log += " late"; };
    event.AddListener(one);
    event.AddListener(two);
    event.AddListener(two);
    // Removes both entries of the second radio and adds another listener while the event is
    // running.
    first->then = [&] {
        event.RemoveListener(two);
        event.AddListener(late);
    };
    event.Invoke();
    // The running call keeps to the listeners it started with: both entries of the second radio
    // still run and the late one doesn't.
    EXPECT_EQ(Radio::Take(), "mute, mute, mute");
    first->then = [&] { throw InvalidOperationException("jammed"); };
    EXPECT_THROW(event.Invoke(), InvalidOperationException); // the other listeners are not called
    EXPECT_EQ(Radio::Take(), "mute");
    first->then = nullptr;
    event.Invoke();
    // Now the changes show: a single RemoveListener took out both entries, and the late listener
    // runs.
    EXPECT_EQ(Radio::Take(), "mute late");

    auto nested = New<TurnedEvent>(); // a nested call leaves the outer call's argument alone
    nested->Store(first, "SetVolume", Mode::EventDefined);
    nested->Store(second, "SetVolume", Mode::EventDefined);
    first->then = [&] {
        first->then = nullptr;
        nested->Invoke(2);
    };
    nested->Invoke(1);
    // The outer call reaches the first radio with 1, the nested call reaches both with 2, then the
    // outer call goes on. Its last entry would read 2 if the calls shared their argument.
    EXPECT_EQ(Radio::Take(), "volume 1, volume 2, volume 2, volume 1");
}

TEST(ScriptEvents, AreStoredWithTheirComponent) {
    ScriptWorld world;
    auto dial = world.Add<Dial>("Dial");
    // Sits on the same object as the dial, so copying the dial copies the target of its stored
    // call too.
    auto radio = dial->gameObject()->AddComponent<Radio>();
    dial->onTurned->Store(radio, "Mute", Mode::Void);
    dial->onTurned->AddListener([](float) { Radio::log += " not stored"; });
    dial->onTurned->Invoke(0);
    EXPECT_EQ(Radio::Take(), "mute not stored");

    auto copy = Object::Instantiate(dial);
    Object::DestroyImmediate(dial->gameObject());
    // With the original gone after this frame, a stored call still pointing at the old radio would
    // log nothing.
    world.RunFrame();
    copy->onTurned->Invoke(0); // calls the copy's own radio
    // The listener added in code is missing because only stored calls are copied.
    EXPECT_EQ(Radio::Take(), "mute");
    EXPECT_EQ(TypeOf<UlmarEvent<float>>().name, "UlmarEngine.Events.UlmarEvent`1[System.Single]");
}

TEST(ScriptEvents, StoredCallsReachTheEnginesMethods) {
    ScriptWorld world;
    auto radio = world.Add<Radio>();
    const Ref<Transform> shelf = New<GameObject>("Shelf")->transform();
    // Gives the shelf a child already, so the radio comes first only if SetAsFirstSibling works.
    New<GameObject>("Book")->transform()->SetParent(shelf);
    // Waits for the next frame even with a delay of 0, which leaves time for the event to cancel
    // it.
    radio->Invoke("Mute", 0);

    auto event = New<TurnedEvent>();
    ArgumentCache& parent = event->Store(radio->transform(), "SetParent", Mode::Object).m_Arguments;
    parent.m_ObjectArgument = shelf;
    parent.m_ObjectArgumentAssemblyTypeName = "UlmarEngine.Transform, UlmarEngine";
    // The order of the stored calls matters: the radio must be under the shelf before it can
    // become its first child or be reached by the broadcast.
    event->Store(radio->transform(), "SetAsFirstSibling", Mode::Void);
    event->Store(shelf, "BroadcastMessage", Mode::String).m_Arguments.m_StringArgument = "Mute";
    event->Store(radio, "CancelInvoke", Mode::String).m_Arguments.m_StringArgument = "Mute";
    event->Invoke(0);
    world.RunFrame();
    EXPECT_EQ(shelf->GetChild(0), radio->transform());
    EXPECT_EQ(Radio::Take(), "mute"); // only by the broadcast: the delayed call was cancelled
}
