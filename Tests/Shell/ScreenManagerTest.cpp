/*
 * Checks the screen manager without a running shell: how requested sizes and orientations are
 * turned to match each other, how default orientations are numbered, and how the sleep timeout
 * reaches the machine. The fixture creates the global manager for each test and destroys it
 * afterwards. The last test uses a small subclass of ScreenManager instead, to see when a pending
 * resolution is applied.
 */
#include "Platform/App/Application.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>

namespace {
struct ScreenManagerTest : testing::Test {
    // As a member the machine exists before the manager is created and until after it is
    // destroyed.
    App::SteppedMachine machine;
    ScreenManagerTest() { CreateScreenManager(); }
    ~ScreenManagerTest() override { DestroyScreenManager(); }

    static std::pair<int, int> GetRequest() {
        std::pair<int, int> size;
        GetRequestedScreenSize(size.first, size.second);
        return size;
    }
};
using SizePair = std::pair<int, int>;
} // namespace

TEST_F(ScreenManagerTest, RequestsTurnWithTheContent) {
    ScreenManager& screen = GetScreenManager();
    screen.RequestOrientation(kPortrait);
    // Asked for as landscape, but in portrait the sides are swapped to 768x1024; turning to
    // landscape swaps them back.
    screen.RequestResolution(1024, 768, 1, -1);
    EXPECT_EQ(GetRequest(), SizePair(768, 1024));
    screen.RequestOrientation(kLandscapeRight);
    EXPECT_EQ(GetRequest(), SizePair(1024, 768));
    screen.RequestOrientation(kAutoRotation);
    // Auto-rotation names no orientation of its own, so the reported portrait content decides how
    // the next request is turned.
    UpdateScreenSizeAndOrientation(640, 1136, kPortrait);
    screen.RequestResolution(1024, 768, 1, -1);
    EXPECT_EQ(GetRequest(), SizePair(768, 1024)) << "in the content's orientation";

    screen.RequestResolution(0, 768, 1, -1); // ignored, as the width is 0
    // If the ignored request were still pending, the width would not stay at 640.
    UpdateScreenSizeAndOrientation(640, 1136, kPortrait);
    EXPECT_EQ(screen.GetWidth(), 640);
}

TEST_F(ScreenManagerTest, TheOrientationFitsTheShape) {
    struct Case {
        int width, height, reported, expected;
    };
    // The shape outweighs a report that contradicts it: 1136x640 reported as 1 becomes 3, and
    // 640x1136 reported as 4 becomes 1. A square fits either way, so the reported 4 stays.
    for (Case c : {Case{1136, 640, 1, 3}, {1136, 640, 2, 4}, {640, 1136, 4, 1}, {640, 1136, 3, 2}, {640, 640, 4, 4}}) {
        UpdateScreenSizeAndOrientation(c.width, c.height, c.reported);
        EXPECT_EQ(GetScreenManager().GetScreenOrientation(), c.expected) << c.width << " " << c.reported;
    }
    EXPECT_EQ(GetScreenManager().GetCurrentResolution(), (ScreenResolution{640, 640, 60}));
}

TEST_F(ScreenManagerTest, ThePlayerSettingsNumberOrientationsTheirOwnWay) {
    ScreenManager& screen = GetScreenManager();
    // Indexes 2 and 3 are landscape right and then left, and 4 is auto-rotation.
    const int expected[] = {kPortrait, kPortraitUpsideDown, kLandscapeRight, kLandscapeLeft, kAutoRotation};
    for (int i = 0; i < 5; ++i) {
        screen.ApplyDefaultOrientation(i);
        EXPECT_EQ(screen.GetRequestedOrientation(), expected[i]);
    }
    // Numbers out of range are ignored, so the auto-rotation set by the last round of the loop
    // remains.
    for (int unknown : {-1, 5}) screen.ApplyDefaultOrientation(unknown);
    EXPECT_EQ(screen.GetRequestedOrientation(), kAutoRotation);

    // The callback is asked by settings index, so 2 enables landscape right.
    screen.InitDefaultOrientations([](int index) { return index == 0 || index == 2; });
    EXPECT_EQ(screen.GetEnabledOrientations(), OrientationMask(kPortrait) | OrientationMask(kLandscapeRight));
    // A second call replaces the enabled set and doesn't add to it.
    screen.InitDefaultOrientations([](int index) { return index == 3; });
    EXPECT_EQ(screen.GetEnabledOrientations(), OrientationMask(kLandscapeLeft));
}

TEST_F(ScreenManagerTest, KeepsTheScreenOn) {
    ScreenManager& screen = GetScreenManager();
    // With -1 the screen stays on, which means disabling the machine's idle timer. With -2 the
    // timer works again and the timeout reads as 15.
    screen.SetSleepTimeout(-1);
    EXPECT_TRUE(machine.idleTimerDisabled);
    EXPECT_EQ(screen.GetSleepTimeout(), -1);
    screen.SetSleepTimeout(-2);
    EXPECT_FALSE(machine.idleTimerDisabled);
    EXPECT_EQ(screen.GetSleepTimeout(), 15);
}

namespace {
// Writes down each resolution that the base class applies, so a test sees how often it happened
// and with what values.
struct PlainScreen : ScreenManager {
    std::string applied;
    bool SetResolutionImmediate(int width, int height, bool fullscreen, int rate) override {
        applied += std::to_string(width) + "x" + std::to_string(height) + (fullscreen ? " full " : " window ") +
                   std::to_string(rate) + ";";
        return true;
    }
};
} // namespace

TEST(PlainScreenManager, AppliesAPendingRequestOnce) {
    PlainScreen screen;
    // Nothing has been requested yet, so there is nothing to apply.
    EXPECT_FALSE(screen.ApplyRequestedResolution());
    screen.RequestResolution(800, 600, 0, 50);
    EXPECT_TRUE(screen.ApplyRequestedResolution());
    EXPECT_FALSE(screen.ApplyRequestedResolution());
    // The flag leaves a request pending, so the next call returns true, yet SetResolutionImmediate
    // isn't called again because the screen is already in a window.
    screen.SetIsFullscreenFlag(false); // no change
    EXPECT_TRUE(screen.ApplyRequestedResolution());
    EXPECT_EQ(screen.applied, "800x600 window 50;");
    // Going to full screen takes the screen size rounded to whole pixels, 1023.4 to 1023 and 767.6
    // to 768, with rate 0.
    screen.SetScreenSize(1023.4f, 767.6f);
    screen.SetIsFullscreenFlag(true);
    EXPECT_TRUE(screen.ApplyRequestedResolution());
    EXPECT_EQ(screen.applied, "800x600 window 50;1023x768 full 0;");
}
