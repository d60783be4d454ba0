// The controls, the automatic layout, styles and skins.
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/IMGUI/TextEditor.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/SystemClock.h"
#include "Tests/IMGUI/GUIWorld.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/ScreenKeyboard.h"

using enum GUIEventType;
using Controls = GUIWorld;
using Styles = GUIWorld;

TEST_F(Controls, AButtonFiresWhenItIsReleasedOverItself) {
    int clicks = 0;
    bool isEnabled = true;
    Add([&] {
        GUI::SetEnabled(isEnabled);
        clicks += GUI::Button({10, 10, 50, 20}, "OK");
    });
    Click({20, 20});
    EXPECT_EQ(clicks, 1);
    Send(MouseDown, {20, 20});
    Send(MouseUp, {200, 20});
    EXPECT_EQ(GUIUtility::hotControl(), 0);
    isEnabled = false;
    Click({20, 20});
    EXPECT_EQ(clicks, 1);
}

TEST_F(Controls, ASliderJumpsAndFollowsTheDrag) {
    float value = 0, start = 0, end = 100, width = 116; // leaves 100 pixels for the thumb to move
    Add([&] {
        value = GUI::Slider({0, 0, width, 16}, value, 0, start, end, GUI::skin()->horizontalSlider(),
                            GUI::skin()->horizontalSliderThumb(), true, GUIUtility::GetControlID(FocusType::Passive));
    });
    Send(MouseDown, {58, 8});
    EXPECT_EQ(value, 50);
    Send(MouseDrag, {68, 200});
    EXPECT_EQ(value, 60);
    std::swap(start, end);
    Send(MouseDrag, {68, 8});
    EXPECT_EQ(value, 40);
    width = 16;
    Send(MouseDrag, {58, 8});
    EXPECT_EQ(value, 40) << "a thumb without room to move should keep the value";
}

TEST_F(Controls, TroughsAndArrowsRepeatAfterADelay) {
    float value = 0;
    Add([&] {
        value = GUI::HorizontalScrollbar({0, 0, 400, 16}, value, 10, 0, 100, GUI::skin()->horizontalScrollbar());
    });
    auto holdUntil = [&](double secondsFromNow) {
        GUI::nextScrollStepTime = SystemClock::now().AddSeconds(secondsFromNow);
        game.RunFrames();
    };
    const DateTime pressed = SystemClock::now();
    Queue(MouseDown, {370, 8});
    Queue(MouseMove, {370, 100}); // moves the pointer away, so that this frame's repaint can't repeat the step
    game.RunFrames();
    EXPECT_EQ(value, 9);
    EXPECT_GE(GUI::nextScrollStepTime, pressed.AddSeconds(0.25));
    Queue(MouseMove, {370, 8});
    holdUntil(100);
    EXPECT_EQ(value, 9);
    holdUntil(-1);
    EXPECT_EQ(value, 18);
    Send(MouseUp, {370, 8});

    Send(MouseDown, {392, 8});
    EXPECT_EQ(value, 28);
    holdUntil(100);
    EXPECT_EQ(value, 28);
    for (int i = 0; i < 10; ++i) holdUntil(-1);
    EXPECT_EQ(value, 90);
}

TEST_F(Controls, AScrollViewFollowsTheWheelAndClipsWhatItShows) {
    Vector2 scroll;
    int clicks = 0;
    Add([&] {
        const Ref<GUISkin> skin = GUI::skin();
        scroll = GUI::BeginScrollView({50, 50, 100, 100}, scroll, {0, 0, 80, 300}, false, false,
                                      skin->horizontalScrollbar(), skin->verticalScrollbar(), GUIStyle::none());
        clicks += GUI::Button({-30, 50, 100, 40}, "");
        GUI::EndScrollView();
    });
    Send(ScrollWheel, {10, 10}, {0, 3});
    EXPECT_EQ(scroll.y, 0);
    Send(ScrollWheel, {60, 140}, {0, 3});
    EXPECT_EQ(scroll.y, 60);
    EXPECT_NE(GetPixel(50, 50), 0u);
    EXPECT_EQ(GetPixel(49, 50), 0u);
    EXPECT_EQ(GetPixel(50, 49), 0u);
    Click({60, 45});
    Click({60, 55});
    EXPECT_EQ(clicks, 1);
    Send(ScrollWheel, {60, 60}, {0, 300});
    EXPECT_EQ(scroll.y, 200);
}

TEST_F(Controls, AShortListStaysAtTheTopBesideABarThatIsAlwaysShown) {
    Vector2 scroll;
    Add([&] {
        const Ref<GUISkin> skin = GUI::skin();
        scroll = GUI::BeginScrollView({50, 50, 100, 100}, scroll, {0, 0, 50, 40}, true, true,
                                      skin->horizontalScrollbar(), skin->verticalScrollbar(), GUIStyle::none());
        GUI::EndScrollView();
    });
    for (int frame = 0; frame < 2; ++frame) {
        game.RunFrames();
        EXPECT_EQ(scroll, Vector2());
    }
}

TEST_F(Controls, ATextFieldIsCutBetweenCharacters) {
    String name = "Ada\U0001F600";
    Add([&] { name = GUILayout::DoTextField(name, 4, false, GUI::skin()->textField()); });
    game.RunFrames();
    EXPECT_EQ(name, "Ada");
}

TEST_F(Controls, AKeyboardThatTheNextPageOpensOutlivesTheTextField) {
    ScreenKeyboard keyboard;
    Ref<TouchScreenKeyboard> next;
    bool isOpen = true;
    Add([&] {
        if (!isOpen) return;
        GUILayout::TextField("", GUI::skin()->textField(), {GUILayout::Width(200), GUILayout::Height(40)});
        if (!GUI::Button({0, 50, 100, 40}, "Next")) return;
        isOpen = false;
        next = TouchScreenKeyboard::Open("next");
    });
    Click({50, 20});
    Click({50, 70});
    EXPECT_TRUE(keyboard.isActive);
    EXPECT_EQ(keyboard.text, "next");
}

TEST_F(Controls, TheOnScreenKeyboardStaysWithTheFieldThatWasTapped) {
    ScreenKeyboard keyboard;
    String name = "", password = "";
    Add([&] {
        for (String* text : {&name, &password})
            *text = GUILayout::TextField(*text, GUI::skin()->textField(), {GUILayout::Width(200)});
    });
    Click({50, 10});
    Queue(GUIEventType::KeyDown, {}, {}, '\t');
    game.RunFrames(2);
    keyboard.text = "Ada";
    game.RunFrames();
    EXPECT_EQ(name + "," + password, "Ada,");
}

TEST_F(Controls, TheKeyboardStaysWithAFieldThatAButtonAppearsAboveAndClosesWithIt) {
    ScreenKeyboard keyboard;
    String name = "", chat = "";
    bool hasButton = false, isOpen = true;
    Add([&] {
        if (hasButton) GUI::Button({200, 200, 50, 50}, "Join");
        chat = GUILayout::TextField(chat, GUI::skin()->textField(), {GUILayout::Width(200)});
        if (isOpen) name = GUILayout::TextField(name, GUI::skin()->textField(), {GUILayout::Width(200)});
    });
    Click({50, 10});
    hasButton = true;
    game.RunFrames();
    keyboard.text = "Hi";
    game.RunFrames();
    EXPECT_EQ((chat + "," + name).Utf8(), "Hi,");
    chat = "";
    Click({50, 35});
    isOpen = false;
    game.RunFrames();
    EXPECT_FALSE(keyboard.isActive) << "in a window, the hero would get no keys";
}

TEST_F(Controls, TheKeyboardStaysWithTheFieldOfAWindowThatComesToTheFront) {
    ScreenKeyboard keyboard;
    String texts[2] = {"", ""};
    const GUI::WindowFunction fill = [&](int32_t window) {
        texts[window] = GUILayout::TextField(texts[window], GUI::skin()->textField(), {GUILayout::Height(40)});
    };
    Add([&] {
        for (int32_t window : {0, 1}) GUI::Window(window, {float(window * 200), 0, 190, 100}, fill, "");
    });
    for (int32_t window : {0, 1, 0}) {
        Click({float(window * 200 + 50), 40});
        keyboard.text += "a";
        game.RunFrames(2);
    }
    EXPECT_EQ((texts[0] + "," + texts[1]).Utf8(), "aa,a");
}

TEST_F(Controls, ALoginMayClearAWrongPasswordWhileItIsEdited) {
    ScreenKeyboard keyboard;
    String password = "";
    Add([&] {
        const Ref<GUIContent>& content = GUIContent::Temp(password);
        GUI::DoTextField({0, 0, 100, 40}, GUIUtility::GetControlID(FocusType::Keyboard), content, false, 6,
                         GUI::skin()->textField(), password, u'*');
        password = content->text();
    });
    Click({50, 20});
    keyboard.text = "sesame!";
    game.RunFrames();
    EXPECT_EQ(password, "sesame");
    password = "";
    game.RunFrames();
    EXPECT_EQ(password.Utf8() + keyboard.text, "");
}

TEST_F(Controls, APasswordIsHiddenAlsoWhereThePageBeforeHadAPlainField) {
    ScreenKeyboard keyboard;
    String texts[2] = {"", ""};
    bool isPassword = false;
    Add([&] {
        const Ref<GUIContent>& content = GUIContent::Temp(texts[isPassword]);
        GUI::DoTextField({0, 0, 100, 40}, GUIUtility::GetControlID(FocusType::Keyboard), content, false, -1,
                         GUI::skin()->textField(), isPassword ? texts[1] : String(nullptr), u'*');
        texts[isPassword] = content->text();
    });
    Click({50, 20});
    for (const char* typed : {"Ada", "sesame", "Ada L."}) {
        keyboard.text = typed;
        game.RunFrames();
        EXPECT_EQ(texts[isPassword], typed);
        isPassword = !isPassword;
        game.RunFrames();
        EXPECT_EQ(keyboard.isSecure, isPassword);
        EXPECT_EQ(texts[isPassword], keyboard.text);
    }
}

TEST_F(Controls, WhatIsShownAroundATextFieldMayDependOnItsText) {
    ScreenKeyboard keyboard;
    String name = "";
    Add([&] {
        if (name.Length() < 3) GUILayout::Label("Three letters, please");
        name = GUILayout::TextField(name, GUI::skin()->textField(), {GUILayout::Height(100)});
        if (name == "Ada") GUILayout::Label("Hello, Ada!");
    });
    Click({50, 60});
    for (const char* typed : {"Ada", "Ad"}) {
        keyboard.text = typed;
        game.RunFrames(2); // a layout that doesn't fit is reported
        EXPECT_EQ(name, typed);
    }
}

TEST_F(Controls, TheTextEditorCopiesAndPastes) {
    TextEditor source, target;
    source.content->SetText("abcdefg");
    source.pos = 5, source.selectPos = 2;
    source.Copy();
    EXPECT_TRUE(source.DeleteSelection());
    EXPECT_EQ(source.content->text(), "abfg");
    source.isPasswordField = true;
    source.OnFocus();
    source.Copy();
    EXPECT_TRUE(target.Paste());
    EXPECT_EQ(target.content->text(), "cde");
    GUIUtility::SetSystemCopyBuffer("");
    EXPECT_FALSE(target.Paste());
}

TEST_F(Controls, TheTextEditorScrollsNoFurtherThanItsCursorNeeds) {
    TextEditor editor;
    const Ref<GUIStyle> style = editor.style = New<GUIStyle>();
    style->padding()->SetLeft(3);
    style->padding()->SetRight(5);
    style->padding()->SetTop(2);
    style->padding()->SetBottom(4);
    editor.position = {50, 60, 100, 50};
    const auto scrollTo = [&](int pos) {
        editor.pos = pos;
        editor.UpdateScrollOffset();
        const Vector2 cursor = editor.graphicalCursorPos - editor.scrollOffset; // relative to the field
        EXPECT_TRUE(cursor.x >= 3 && cursor.x <= 95) << cursor.x;
        EXPECT_TRUE(cursor.y >= 2 && cursor.y + style->lineHeight() <= 46) << cursor.y;
        return editor.scrollOffset;
    };
    editor.content->SetText("a short one");
    EXPECT_EQ(scrollTo(11), Vector2());
    editor.content->SetText("a line that is much wider than the field in which it is edited");
    const Vector2 end = scrollTo(62);
    EXPECT_TRUE(end.x > 100 && end.y == 0);
    EXPECT_EQ(scrollTo(60), end);
    EXPECT_LT(scrollTo(20).x, end.x);
    EXPECT_EQ(scrollTo(0), Vector2());

    editor.content->SetText("1\n2\n3\n4\n5\n6\n7\n8");
    const float bottom = scrollTo(15).y;
    EXPECT_EQ(bottom, 8 * style->lineHeight() - 44);
    EXPECT_EQ(scrollTo(13).y, bottom);
    editor.content->SetText("1\n2\n3\n4\n5\n6");
    EXPECT_EQ(scrollTo(11).y, bottom - 2 * style->lineHeight());
    EXPECT_EQ(scrollTo(0), Vector2());
}

// ---- The automatic layout

class AutomaticLayout : public GUIWorld {
protected:
    /// Runs the calls inside an area of 200 by 100, and returns the rectangles that Cell got.
    std::vector<Rect> Lay(std::function<void()> calls) {
        const Ref<Overlay> overlay = Add([&] {
            cells.clear();
            GUILayout::BeginArea({5, 5, 200, 100});
            calls();
            GUILayout::EndArea();
        });
        game.RunFrames();
        overlay->SetEnabled(false);
        return cells;
    }
    void Cell(float width, int left = 0, int right = 0, bool stretches = false) {
        const Ref<GUIStyle> style = New<GUIStyle>();
        style->SetMargin(New<UlmarEngine::RectOffset>(left, right, 0, 0));
        cells.push_back(GUILayoutUtility::GetRect(width, 10, style, {GUILayout::ExpandWidth(stretches)}));
    }
    std::vector<Rect> cells;
};

TEST_F(AutomaticLayout, MarginsCollapseAlsoAcrossSpaces) {
    const std::vector<Rect> row = Lay([&] {
        GUILayout::BeginHorizontal();
        Cell(20, 0, 4);
        Cell(20, 10, 4);
        GUILayout::Space(7);
        Cell(20, 2, 0);
        GUILayout::FlexibleSpace();
        Cell(20);
        GUILayout::EndHorizontal();
        Cell(30, 3, 5, true);
    });
    EXPECT_THAT(row, ElementsAre(Rect{0, 0, 20, 10}, Rect{30, 0, 20, 10}, Rect{61, 0, 20, 10}, Rect{180, 0, 20, 10},
                                 Rect{3, 10, 192, 10}));
}

TEST_F(AutomaticLayout, RoundingErrorsDoNotAddUp) {
    const std::vector<Rect> row = Lay([&] {
        GUILayout::BeginHorizontal();
        for (int i = 0; i < 16; ++i) Cell(0, 0, 0, true);
        GUILayout::EndHorizontal();
    });
    EXPECT_EQ(row[1], (Rect{13, 0, 13, 10}));
    EXPECT_EQ(row[15].x, 188);
}

TEST_F(AutomaticLayout, ContentsThatAreTooTallMakeRoomForTheBar) {
    auto wrap = [&](int words) {
        String text = "";
        for (int i = 0; i < words; ++i) text += "word ";
        return Lay([&] {
            GUILayout::BeginScrollView({});
            cells.push_back(GUILayoutUtility::GetRect(GUIContent::Temp(text), GUI::skin()->label()));
            GUILayout::EndScrollView();
        })[0];
    };
    const Rect fitting = wrap(12), tooTall = wrap(60);
    EXPECT_GT(fitting.height, 30);
    EXPECT_EQ(tooTall.width, fitting.width - 17);
}

TEST_F(AutomaticLayout, WrappedTextHasRoomForTheLookThatItIsDrawnWith) {
    Vector2 needed;
    const std::vector<Rect> row = Lay([&] {
        const Ref<GUIStyle> label = GUI::skin()->label();
        GUILayout::BeginHorizontal();
        label->SetFontSize(30);
        const Ref<GUIContent>& text = GUIContent::Temp("Score");
        needed = label->CalcSize(text);
        cells.push_back(GUILayoutUtility::GetRect(text, label, {GUILayout::ExpandWidth(false)}));
        label->SetFontSize(0);
        GUILayout::EndHorizontal();
    });
    EXPECT_EQ(row[0].size(), needed);
}

TEST_F(AutomaticLayout, CallsThatDifferFromTheLayoutPassAreErrors) {
    Lay([&] { Is(EventType::Layout) ? Cell(1) : GUILayout::BeginVertical(); });
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Layout recorded something else")));
    Lay([&] { Is(EventType::Layout) ? void() : Cell(1); });
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Layout recorded only 0")));
}

TEST_F(AutomaticLayout, ASteadyFrameAllocatesNothing) {
    const String text = "Score";
    Add([&] {
        GUILayout::BeginHorizontal();
        GUILayout::Label(text);
        GUILayout::Button(text, {GUILayout::Width(80)});
        GUILayout::EndHorizontal();
    });
    game.RunFrames(10);
    const long before = CountAllocations();
    game.RunFrames(3);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(AutomaticLayout, GoesWithItsScript) {
    struct WatchedStyle : GUIStyle {
        std::shared_ptr<int> watch;
    };
    const auto watch = std::make_shared<int>();
    auto style = New<WatchedStyle>();
    style->watch = watch;
    Ref<Overlay> overlay = Add([style] {
        GUILayout::DoLabel(GUIContent::none(), style);
        GUILayout::TextField("", style);
    });
    style = nullptr;
    game.RunFrames();
    UlmarEngine::Object::Destroy(overlay->gameObject());
    overlay = nullptr;
    game.RunFrames();
    EXPECT_EQ(watch.use_count(), 1);
}

// ---- Drawing

TEST_F(Styles, ControlsShareDrawCallsAndStillCoverEachOther) {
    auto paint = [](const Color& color) {
        const auto texture = New<Texture2D>(8, 8);
        for (int i = 0; i < 64; ++i) texture->SetPixel(i % 8, i / 8, color);
        texture->Apply();
        return texture;
    };
    const Ref<Texture2D> red = paint(Color::red()), green = paint(Color::green());
    const Ref<GUIStyle> plain = New<GUIStyle>();
    Ref<Texture2D> brief;
    Add([&] {
        for (int i = 0; i < 50; ++i) GUI::Button({float(i % 10 * 40), float(i / 10 * 30), 38, 28}, "Item 12");
        for (int i = 0; i < 3; ++i) GUI::Label({float(i * 4), 200, 8, 8}, GUIContent::Temp(i % 2 ? green : red), plain);
        if (!Is(EventType::Repaint)) return;
        brief = paint(Color(0, 0, 1));
        GUI::Label({20, 200, 8, 8}, GUIContent::Temp(brief), plain);
        for (int i = 0; i < 64; ++i) brief->SetPixel(i % 8, i / 8, Color::white());
        brief->Apply();
        GUI::Label({40, 200, 8, 8}, GUIContent::Temp(brief), plain);
        Object::DestroyImmediate(brief);
    });
    game.RunFrames();
    GLCallCounter calls;
    game.RunFrames();
    EXPECT_LT(calls.Count("DrawElements"), 10);
    const std::pair<int, uint32_t> colors[] = {{2, 0xFF}, {6, 0xFF00}, {10, 0xFF}, {22, 0xFF0000}, {42, 0xFFFFFF}};
    for (auto [x, color] : colors) EXPECT_EQ(GetPixel(x, 204), color) << x;
}

// ---- Styles and skins

TEST_F(Styles, ASkinFindsStylesInAnyCaseAndWarnsOfMissingOnes) {
    const Ref<GUISkin> skin = ScriptableObject::CreateInstance<GUISkin>();
    const Ref<GUIStyle> first = New<GUIStyle>(), second = New<GUIStyle>();
    first->SetName("Box");
    second->SetName("box");
    skin->SetCustomStyles({first, nullptr, second});
    skin->SetButton(nullptr);
    EXPECT_EQ(skin->FindStyle("BOX"), second);
    EXPECT_EQ(skin->FindStyle("button"), skin->button());
    EXPECT_EQ(skin->GetEnumerator().Count(), 20);
    EXPECT_EQ(skin->GetEnumerator()[4], skin->window());
    EXPECT_EQ(skin->GetEnumerator()[6], skin->textArea());
    EXPECT_EQ(skin->GetStyle("nothing"), GUISkin::error())
        << "a missing style should be replaced even before the first event";
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("no style 'nothing'")));
}

TEST_F(Styles, AnOffsetOutlivesItsStyle) {
    Ref<GUIStyle> style = New<GUIStyle>();
    const Ref<UlmarEngine::RectOffset> padding = style->padding();
    padding->SetLeft(3);
    EXPECT_EQ(style->CalcSize(GUIContent::none()).x, 3);
    style = nullptr;
    EXPECT_EQ(padding->Remove({10, 10, 100, 100}), (Rect{13, 10, 97, 100}));
}

TEST_F(Styles, TheStateFollowsThePointerAndTextIsClipped) {
    bool isEnabled = true;
    Add([&] {
        GUI::SetEnabled(isEnabled);
        GUI::Button({10, 10, 100, 30}, "");
        GUI::Label({10, 50, 40, 21}, "<color=red><b>MMMMMMMM</b></color>");
    });
    auto lookWith = [&](GUIEventType type, Vector2f pointer) {
        Send(type, pointer);
        return GetPixel(60, 25);
    };
    const std::set<uint32_t> looks = {lookWith(MouseMove, {0, 0}), lookWith(MouseMove, {20, 20}),
                                      lookWith(MouseDown, {20, 20}), 0};
    EXPECT_EQ(looks.size(), 4u);

    auto getReddest = [&](int y) {
        uint32_t reddest = 0;
        for (int x = 0; x < 100; ++x)
            if (GetPixel(x, y) <= 0xFF) reddest = std::max(reddest, GetPixel(x, y));
        return reddest;
    };
    const uint32_t red = getReddest(60);
    EXPECT_GT(red, 0x80u);
    EXPECT_EQ(getReddest(75), 0u) << "the second line lies outside the label";
    isEnabled = false;
    Send(MouseMove, {0, 0});
    EXPECT_NEAR(getReddest(60), red / 2, 2);
}

TEST(Skins, AreStoredAndDrawTheSameAfterALevelChange) {
    auto makeLevel = [](const Ref<Transform>& scene) {
        AddComponent(Place(scene, "Eye"), "Camera", {{"m_BackGroundColor", Color(0, 0, 0)}});
        const Ref<GUISkin> skin = ScriptableObject::CreateInstance<GUISkin>();
        const Ref<GUIStyle> style = New<GUIStyle>();
        style->SetName("Warning");
        style->SetFixedHeight(12);
        skin->SetCustomStyles({style});
        AddResource("Skin", skin);
    };
    for (int api : {2, 3}) {
        PackedGame game({{"First", makeLevel},
                         {"Second",
                          [](auto& scene) {
                              AddComponent(Place(scene, "Eye"), "Camera", {{"m_BackGroundColor", Color(0, 0, 0)}});
                          }}},
                        {.api = api, .registerScripts = [] { RegisterTypes<Overlay>(); }});
        EXPECT_EQ(Resources::Load<GUISkin>("Skin")->GetStyle("warning")->fixedHeight(), 12);

        auto drawButton = [&] {
            New<GameObject>("Overlay")->AddComponent<Overlay>()->draw = [] { GUI::Button({4, 4, 56, 56}, "OK"); };
            game.RunFrames();
            return game.GetScreen().GetPixels();
        };
        const std::vector<uint32_t> first = drawButton();
        EXPECT_GT(std::set(first.begin(), first.end()).size(), 20u);
        game.LoadLevel("Second");
        EXPECT_TRUE(drawButton() == first);
    }
}
