#include "ScriptApi/Services/SystemClock.h"
#include "Tests/IMGUI/GUIWorld.h"

using enum GUIEventType;
using Controls = GUIWorld;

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
