// Dispatch of events to behaviours, windows and the engine's own dialog.
#include "Runtime/IMGUI/GUIManager.h"
#include "Runtime/Player/UserAuthorization.h"
#include "ScriptApi/Graphics/Font.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/IMGUI/GUIWorld.h"

using enum GUIEventType;
using Dispatch = GUIWorld;
using Windows = GUIWorld;

TEST_F(Dispatch, EveryEventHasItsLayoutPassAndUsedOnesLeaveTheQueue) {
    std::string log;
    auto note = [&](const char* who) { log += who + Format("{0} ", Event::current()->type()).Utf8(); };
    Add([&] {
        note("a");
        if (Is(EventType::KeyDown)) Event::current()->Use();
    });
    Add([&] { note("b"); });
    Add([&] { note("c"); })->SetUseGUILayout(false);

    for (GUIEventType type : {MouseMove, KeyDown, KeyUp}) Queue(type);
    GetGUIManager().DoGUIForQueuedEvents();
    EXPECT_EQ(std::exchange(log, ""), "cKeyDown aLayout bLayout aKeyDown cKeyUp aLayout bLayout aKeyUp bKeyUp ");
    ASSERT_EQ(GetInputEventQueue().Count(), 2);
    EXPECT_EQ(GetInputEventQueue().Get(1).type, KeyUp);
    GetGUIManager().Repaint();
    EXPECT_EQ(log, "cRepaint aLayout bLayout bRepaint aRepaint ");
}

TEST_F(Dispatch, PoppingInsideOnGUISkipsAndRepeatsNothing) {
    std::u16string seen;
    Add([&] {
        if (!Is(EventType::KeyDown)) return;
        seen += Event::current()->character();
        if (seen.back() == 'b') Event::PopEvent(New<Event>()); // removes the event of 'a', which is still queued
        if (seen.back() == 'b' || seen.back() == 'd') Event::current()->Use();
    });
    for (char16_t character : {'a', 'b', 'c', 'd'}) Queue(KeyDown, {}, {}, character);
    GetGUIManager().DoGUIForQueuedEvents();
    EXPECT_EQ(seen, u"abcd");
    ASSERT_EQ(GetInputEventQueue().Count(), 1);
    EXPECT_EQ(GetInputEventQueue().Get(0).character, 'c');
}

TEST_F(Dispatch, NeitherAnExceptionNorADestructionStopsTheOthers) {
    Ref<Overlay> victim;
    Vector2 pointer;
    Add([&] {
        GUI::BeginGroup({50, 50, 10, 10}, GUIContent::none(), GUIStyle::none());
        if (victim) UlmarEngine::Object::DestroyImmediate(victim);
        if (Is(EventType::Layout)) throw Exception("broken");
        throw ExitGUIException();
    });
    victim = Add([] { ADD_FAILURE(); });
    Add([&] { pointer = Event::current()->mousePosition(); });
    Send(MouseDown, {7, 8});
    EXPECT_EQ(pointer, Vector2(7, 8));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("broken"), HasSubstr("broken")));
    EXPECT_THROW(GUI::skin(), ArgumentException);
}

TEST_F(Dispatch, TabWalksTheKeyboardControlsOfAllBehaviours) {
    int32_t ids[3];
    Add([&] {
        ids[0] = GUIUtility::GetControlID(FocusType::Keyboard);
        GUIUtility::GetControlID(FocusType::Native);
        ids[1] = GUIUtility::GetControlID(FocusType::Keyboard);
    });
    Add([&] { ids[2] = GUIUtility::GetControlID(FocusType::Keyboard); });
    auto tab = [&](int modifiers) {
        Queue(KeyDown, {}, {}, '\t', modifiers);
        game.RunFrames();
        return int(std::ranges::find(ids, GUIUtility::keyboardControl()) - ids);
    };
    for (int expected : {0, 1, 2, 0}) EXPECT_EQ(tab(0), expected);
    for (int expected : {2, 1, 0}) EXPECT_EQ(tab(kModifierShift), expected);
    Send(MouseDown);
    EXPECT_EQ(GUIUtility::keyboardControl(), 0) << "a press on nothing takes the focus away";
}

TEST_F(Dispatch, ClipsMoveThePointerAndHidePressesOutside) {
    Vector2 inner;
    EventType type;
    Add([&] {
        GUIClip::Push({100, 100, 50, 50}, {}, {}, false);
        GUIClip::Push({-20, 10, 100, 100}, {0, -5}, {}, false);
        if (Event::current()->rawType() == EventType::MouseDown) {
            inner = Event::current()->mousePosition();
            type = Event::current()->type();
        }
        GUIClip::Pop();
        GUIClip::Pop();
    });
    Send(MouseDown, {110, 120});
    EXPECT_EQ(inner, Vector2(30, 15));
    EXPECT_EQ(type, EventType::MouseDown);
    Send(MouseDown, {90, 120});
    EXPECT_EQ(type, EventType::Ignore) << "inside the inner clip, but outside the outer one";
}

TEST_F(Dispatch, UnbalancedClipsAreReported) {
    Add([] {
        if (Is(EventType::Layout)) return GUIClip::Pop();
        GUIClip::Push({}, {}, {}, false);
    });
    game.RunFrames();
    EXPECT_THAT(TakeReports(), ElementsAre("Invalid GUIClip stack popping", HasSubstr("pushing more GUIClips")));
}

TEST_F(Windows, TheFrontOneGetsTheClickAndAModalOneGetsAll) {
    std::string clicks;
    bool isModal = false;
    const GUI::WindowFunction contents = [&](int32_t id) {
        if (GUI::Button({0, 0, 100, 100}, "")) clicks += char('0' + id);
    };
    Add([&] {
        GUI::Window(1, {0, 0, 100, 100}, contents, "One");
        GUI::Window(2, {50, 0, 100, 100}, contents, "Two");
        if (isModal) GUI::ModalWindow(3, {200, 0, 100, 100}, contents, "Three");
        if (GUI::Button({0, 0, 400, 300}, "")) clicks += '-';
    });
    Add([&] {
        if (GUI::Button({250, 0, 150, 100}, "")) clicks += 'h';
    })->SetUseGUILayout(false);
    for (float x : {75, 125, 75, 175, 275}) Click({x, 50});
    EXPECT_EQ(std::exchange(clicks, ""), "122-h");
    EXPECT_TRUE(GetGUIManager().GetMouseUsed());

    isModal = true;
    for (float x : {75, 175, 275, 350}) Click({x, 50});
    isModal = false;
    Click({225, 50});
    EXPECT_EQ(clicks, "3-");
}

TEST_F(Windows, APressBesideTheControlsOfAPanelStaysThere) {
    Add([] {
        GUI::Window(
            1, {10, 10, 90, 90}, [](int32_t) {}, "");
        GUI::Button({20, 20, 60, 60}, "Hidden");
        GUI::Box({200, 10, 90, 90}, GUIContent::none(), GUI::skin()->box());
        GUI::SetEnabled(false);
        GUI::Button({300, 10, 90, 90}, "Too dear");
    });
    for (auto [x, isOnPanel] : {std::pair(150.f, false), {50.f, true}, {250.f, true}, {350.f, true}}) {
        Send(MouseMove, {150, 50});
        Queue(MouseDown, {x, 50});
        GetGUIManager().DoGUIForQueuedEvents();
        EXPECT_EQ(GetGUIManager().GetMouseUsed(), isOnPanel) << x;
        EXPECT_EQ(GUIUtility::hotControl(), 0) << "the window hides the button";
    }
    Add([] {
        GUI::ModalWindow(
            2, {200, 200, 90, 90}, [](int32_t) {}, "");
    });
    Send(MouseMove, {150, 50});
    EXPECT_TRUE(GetGUIManager().GetMouseUsed()) << "a modal window keeps all clicks";
}

TEST_F(Windows, AFunctionMayThrowOrDeclareWindows) {
    int laterCalls = 0;
    Add([&] {
        GUI::Window(
            1, {0, 0, 50, 50},
            [](int32_t) {
                for (int32_t id = 10; id < 50; ++id)
                    GUI::Window(
                        id, {}, [](int32_t) {}, "");
                GUI::BeginGroup({5, 5, 5, 5}, GUIContent::none(), GUIStyle::none());
                throw ExitGUIException();
            },
            "");
        GUI::Window(
            2, {60, 0, 50, 50}, [&](int32_t) { ++laterCalls; }, "");
    });
    game.RunFrames(2);
    EXPECT_EQ(laterCalls, 4);
}

TEST_F(Windows, AWindowDeclaredByAnotherWindowWorks) {
    int answers = 0;
    auto ask = [&](int32_t) { answers += GUILayout::Button("", {GUILayout::Height(100)}); };
    Add([&] {
        GUI::Window(
            1, {0, 0, 300, 300},
            [&](int32_t) {
                GUI::ModalWindow(2, {50, 50, 200, 200}, ask, "");
            },
            "");
    });
    game.RunFrames(2);
    Click({150, 120});
    EXPECT_EQ(answers, 1);
}

TEST_F(Windows, TheAnswerToAModalOneMayOpenTheNext) {
    int question = 1;
    auto ask = [&](int32_t) { question += GUILayout::Button("Yes", {GUILayout::Height(100)}); };
    Add([&] { GUI::ModalWindow(question, {50, 50, 200, 200}, ask, ""); });
    game.RunFrames();
    Click({150, 120});
    Click({150, 120});
    EXPECT_EQ(question, 3);
}

TEST_F(Windows, AModalOneRefusesASecondUntilItIsGone) {
    std::string clicks;
    const GUI::WindowFunction contents = [&](int32_t id) {
        if (GUI::Button({0, 0, 100, 100}, "")) clicks += char('0' + id);
    };
    bool hasFirst = true, hasSecond = false;
    Add([&] {
        if (hasSecond) GUI::ModalWindow(2, {100, 0, 100, 100}, contents, "");
        if (hasFirst) GUI::ModalWindow(1, {0, 0, 100, 100}, contents, "");
    });
    game.RunFrames();
    hasSecond = true;
    for (const float x : {150, 50}) Click({x, 50});
    EXPECT_EQ(std::exchange(clicks, ""), "1");
    EXPECT_THAT(TakeReports(), testing::AllOf(testing::Not(testing::IsEmpty()),
                                              testing::Each("You cannot show two modal windows at once")));
    hasFirst = false;
    game.RunFrames();
    for (const float x : {150, 50}) Click({x, 50});
    EXPECT_EQ(clicks, "2");
}

TEST_F(Windows, AFunctionThatDeclaresANewWindowInEveryCallIsStopped) {
    int32_t nextID = 2;
    GUI::WindowFunction another = [&](int32_t) { GUI::Window(nextID++, {}, another, ""); };
    Add([&] { GUI::Window(1, {}, another, ""); });
    game.RunFrames(2);
    EXPECT_THAT(TakeReports(), Contains(HasSubstr("give a window the same ID in every call")));
}

TEST_F(Windows, AWindowThatUsesTheLayoutEventDoesNotTakeItFromOthers) {
    int clicks = 0;
    Add([&] {
        GUI::Window(
            1, {200, 0, 50, 50}, [](int32_t) { Event::current()->Use(); }, "");
        GUILayout::Window(
            2, {0, 0, 100, 100}, [&](int32_t) { clicks += GUILayout::Button("", {GUILayout::Height(60)}); }, "");
    });
    game.RunFrames();
    Click({50, 50});
    EXPECT_EQ(clicks, 1);
}

TEST_F(Windows, ALayoutWindowGrowsAroundItsContents) {
    Rect window{10, 10, 20, 20};
    Add([&] {
        window = GUILayout::Window(
            1, window,
            [](int32_t) {
                GUILayout::Button("", {GUILayout::Width(250), GUILayout::Height(40)});
            },
            "");
    });
    game.RunFrames();
    EXPECT_EQ(window, (Rect{10, 10, 250 + 16, 40 + 32}));
}

TEST_F(Windows, ATitleHasTheFontOfItsSkin) {
    const auto font = UlmarEngine::Object::Instantiate(Resources::GetBuiltinResource<UlmarEngine::Font>("Arial.ttf"));
    const Ref<GUISkin> skin = ScriptableObject::CreateInstance<GUISkin>();
    skin->SetFont(font);
    Add([] {}); // comes last, with the built-in skin
    Add([&] {
        GUI::SetSkin(skin);
        GUI::Window(
            1, {0, 0, 50, 50}, [](int32_t) {}, "Q");
    });
    game.RunFrames();
    CharacterInfo glyph;
    EXPECT_TRUE(font->GetCharacterInfo('Q', glyph, 0, FontStyle::Normal));
}

TEST_F(Windows, TheAuthorizationDialogTakesAllEventsUntilItIsAnswered) {
    int calls = 0;
    Add([&] { ++calls; });
    UserAuthorizationState& state = GetUserAuthorizationState();
    state = {.granted = 0, .requested = 2};
    game.RunFrames(2);
    EXPECT_EQ(calls, 0);
    EXPECT_NE(GetPixel(200, 80), 0u);

    Click({360, 205}); // the "Allow" button
    EXPECT_EQ(state.granted, 2);
    EXPECT_GT(calls, 0);
    EXPECT_EQ(state.dialog, 0);
    state = {};
}
