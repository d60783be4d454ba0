/*
 * Checks what styles and skins draw and how a style is found by its name. Some tests add an OnGUI
 * lambda to the shared player, run frames and compare pixels; others call the style and skin
 * objects directly and need no frame. The last one builds its own players, because it needs a
 * second level to change to and a skin that was stored as a resource.
 */
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/IMGUI/GUIWorld.h"

using enum GUIEventType;
using Styles = GUIWorld;

TEST_F(Styles, ControlsShareDrawCallsAndStillCoverEachOther) {
    // Makes a texture of one colour. With i % 8 as the column and i / 8 as the row, the 64 steps
    // set each pixel once.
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
        // The labels are 8 pixels wide but start 4 apart, so each covers the right half of the one
        // before: red at 0 to 8, green at 4 to 12, red at 8 to 16. Pixels 2, 6 and 10 are red,
        // green and red only if sharing draw calls keeps this order.
        for (int i = 0; i < 3; ++i) GUI::Label({float(i * 4), 200, 8, 8}, GUIContent::Temp(i % 2 ? green : red), plain);
        if (!Is(EventType::Repaint)) return;
        // One texture is drawn in blue, repainted, drawn in white and destroyed within a single
        // event. Pixel 22 must still be blue and pixel 42 white, so a draw that was put off has to
        // happen before its texture changes or goes away.
        brief = paint(Color(0, 0, 1));
        GUI::Label({20, 200, 8, 8}, GUIContent::Temp(brief), plain);
        for (int i = 0; i < 64; ++i) brief->SetPixel(i % 8, i / 8, Color::white());
        brief->Apply();
        GUI::Label({40, 200, 8, 8}, GUIContent::Temp(brief), plain);
        Object::DestroyImmediate(brief);
    });
    // The counter starts after a first frame, so only the second is measured: 50 buttons and 5
    // labels in fewer than 10 draw calls.
    game.RunFrames();
    GLCallCounter calls;
    game.RunFrames();
    EXPECT_LT(calls.Count("DrawElements"), 10);
    // Red is in the lowest byte of a pixel, so 0xFF is red, 0xFF00 green and 0xFF0000 blue.
    const std::pair<int, uint32_t> colors[] = {{2, 0xFF}, {6, 0xFF00}, {10, 0xFF}, {22, 0xFF0000}, {42, 0xFFFFFF}};
    for (auto [x, color] : colors) EXPECT_EQ(GetPixel(x, 204), color) << x;
}

TEST_F(Styles, ASkinFindsStylesInAnyCaseAndWarnsOfMissingOnes) {
    const Ref<GUISkin> skin = ScriptableObject::CreateInstance<GUISkin>();
    const Ref<GUIStyle> first = New<GUIStyle>(), second = New<GUIStyle>();
    first->SetName("Box");
    second->SetName("box");
    skin->SetCustomStyles({first, nullptr, second});
    skin->SetButton(nullptr);
    // Without regard to case both styles have the same name, and the later one wins. The null
    // between them is passed over.
    EXPECT_EQ(skin->FindStyle("BOX"), second);
    // Even after the button was set to null, the name and the property have to lead to the same
    // style.
    EXPECT_EQ(skin->FindStyle("button"), skin->button());
    EXPECT_EQ(skin->GetEnumerator().Count(), 20);
    EXPECT_EQ(skin->GetEnumerator()[4], skin->window());
    EXPECT_EQ(skin->GetEnumerator()[6], skin->textArea());
    EXPECT_EQ(skin->GetStyle("nothing"), GUISkin::error())
        << "a missing style should be replaced even before the first event";
    // Exactly one report is expected, so this also fails if one of the successful lookups above
    // gave a warning.
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("no style 'nothing'")));
}

TEST_F(Styles, AnOffsetOutlivesItsStyle) {
    Ref<GUIStyle> style = New<GUIStyle>();
    const Ref<UlmarEngine::RectOffset> padding = style->padding();
    padding->SetLeft(3);
    // Empty content adds no width, so the 3 can only come from the padding: the offset writes
    // through to its style.
    EXPECT_EQ(style->CalcSize(GUIContent::none()).x, 3);
    // Drops the test's reference to the style. The offset must still find its values afterwards.
    style = nullptr;
    // The left padding of 3 moves x from 10 to 13 and takes the width from 100 to 97.
    EXPECT_EQ(padding->Remove({10, 10, 100, 100}), (Rect{13, 10, 97, 100}));
}

TEST_F(Styles, TheStateFollowsThePointerAndTextIsClipped) {
    // The lambda captures this by reference, so a change shows in the next frame.
    bool isEnabled = true;
    Add([&] {
        GUI::SetEnabled(isEnabled);
        GUI::Button({10, 10, 100, 30}, "");
        GUI::Label({10, 50, 40, 21}, "<color=red><b>MMMMMMMM</b></color>");
    });
    // The pixel (60, 25) is the middle of the button, which has no text that could cover it.
    auto lookWith = [&](GUIEventType type, Vector2f pointer) {
        Send(type, pointer);
        return GetPixel(60, 25);
    };
    // A braced list is evaluated from left to right, so the pointer is first away, then over the
    // button, then pressed. The 0 stands for the background: four different values mean that the
    // three looks differ from each other and from black.
    const std::set<uint32_t> looks = {lookWith(MouseMove, {0, 0}), lookWith(MouseMove, {20, 20}),
                                      lookWith(MouseDown, {20, 20}), 0};
    EXPECT_EQ(looks.size(), 4u);

    // A value up to 0xFF has no green or blue in it, which leaves out pixels of other colours. If
    // a row has no purely red pixel, the result is 0.
    auto getReddest = [&](int y) {
        uint32_t reddest = 0;
        for (int x = 0; x < 100; ++x)
            if (GetPixel(x, y) <= 0xFF) reddest = std::max(reddest, GetPixel(x, y));
        return reddest;
    };
    const uint32_t red = getReddest(60);
    EXPECT_GT(red, 0x80u);
    // The label spans y from 50 to 71, so row 60 is inside and row 75 below it.
    EXPECT_EQ(getReddest(75), 0u) << "the second line lies outside the label";
    isEnabled = false;
    Send(MouseMove, {0, 0});
    // A disabled control is drawn at half strength; the margin of 2 allows for rounding.
    EXPECT_NEAR(getReddest(60), red / 2, 2);
}

TEST(Skins, AreStoredAndDrawTheSameAfterALevelChange) {
    // Builds the first level and, along with it, the skin as a resource that can be loaded by name
    // later.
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
        // The fixed height has to survive storing, and "warning" has to find the style that was
        // named "Warning".
        EXPECT_EQ(Resources::Load<GUISkin>("Skin")->GetStyle("warning")->fixedHeight(), 12);

        auto drawButton = [&] {
            New<GameObject>("Overlay")->AddComponent<Overlay>()->draw = [] { GUI::Button({4, 4, 56, 56}, "OK"); };
            game.RunFrames();
            return game.GetScreen().GetPixels();
        };
        const std::vector<uint32_t> first = drawButton();
        // More than 20 different pixel values show that a button was really drawn. Otherwise two
        // blank screens would pass the comparison below.
        EXPECT_GT(std::set(first.begin(), first.end()).size(), 20u);
        game.LoadLevel("Second");
        EXPECT_TRUE(drawButton() == first);
    }
}
