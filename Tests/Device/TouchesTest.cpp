#include "Platform/App/Input/DeskEvent.h"
#include "Runtime/Device/DeskInput.h"
#include "Runtime/Device/MouseEmulation.h"
#include "Tests/Device/World.h"
#include <cfloat>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
struct TouchesTest : DeviceTest {
    std::vector<TouchPhase> GetPhases() {
        std::vector<TouchPhase> phases;
        for (const TouchInfo& touch : GetTouches()) phases.push_back(touch.phase);
        return phases;
    }
    static std::vector<GUIEventType> GetEvents() {
        std::vector<GUIEventType> types;
        for (int i = 0; i < GetInputEventQueue().Count(); ++i) types.push_back(GetInputEventQueue().Get(i).type);
        return types;
    }
    static bool IsHeld(int button) { return GetInputManager().IsKeyHeld(kFirstMouseButton + button); }
};
} // namespace

TEST_F(TouchesTest, ATapBetweenTwoFramesLastsForTwo) {
    machine.LiftFinger(machine.PressFinger({80, 120}, 2));
    Frame();
    ASSERT_THAT(GetPhases(), ElementsAre(TouchPhase::Began));
    EXPECT_EQ(GetTouches()[0].position, (Vector2f{160, 720}));
    EXPECT_EQ(GetTouches()[0].rawPosition, (Vector2f{80, 120}));
    EXPECT_EQ(GetTouches()[0].tapCount, 2);
    EXPECT_TRUE(IsHeld(0) && !IsHeld(1));
    EXPECT_THAT(GetEvents(), ElementsAre(GUIEventType::MouseMove, GUIEventType::MouseDown));
    EXPECT_EQ(GetInputEventQueue().Get(1).mousePosition, (Vector2f{160, 240}));
    EXPECT_EQ(GetInputEventQueue().Get(1).clickCount, 2);

    Frame();
    EXPECT_THAT(GetPhases(), ElementsAre(TouchPhase::Ended));
    EXPECT_EQ(GetTouches()[0].positionDelta, Vector2f());
    EXPECT_FALSE(IsHeld(0));
    EXPECT_THAT(GetEvents(), ElementsAre(GUIEventType::MouseUp, GUIEventType::MouseUp));
    EXPECT_EQ(GetInputEventQueue().Get(1).mousePosition, (Vector2f{FLT_MAX, FLT_MAX}));

    Frame();
    EXPECT_THAT(GetPhases(), IsEmpty());
    EXPECT_THAT(GetEvents(), IsEmpty());
}

TEST_F(TouchesTest, AMouseStillHoversAfterItsClick) {
    HoverMouseAt({160, 720});
    machine.LiftFinger(machine.PressFinger({80, 120}));
    Frame();
    Frame();
    EXPECT_THAT(GetEvents(), ElementsAre(GUIEventType::MouseUp));
}

TEST_F(TouchesTest, NothingOfAMousesMovementIsLostAroundAClick) {
    auto readMovement = [] { // of one frame
        IDevice::Get().UpdateInput();
        const float pixels = GetInputManager().mouseDelta.x;
        GetInputManager().ClearFrameState();
        return pixels;
    };
    HoverMouseAt({100, 720});
    readMovement();
    HoverMouseAt({110, 720});
    const int button = machine.PressFinger({55, 120});
    machine.MoveFinger(button, {60, 120});
    EXPECT_EQ(readMovement(), 20);
    machine.MoveFinger(button, {65, 120});
    machine.LiftFinger(button);
    HoverMouseAt({140, 720});
    EXPECT_EQ(readMovement(), 10);
    HoverMouseAt({150, 720});
    EXPECT_EQ(readMovement(), 20);
}

TEST_F(TouchesTest, TheWheelTurnsWhileAButtonIsHeld) {
    machine.PressFinger({80, 120});
    ReceiveDeskEvent({.kind = App::DeskEvent::Wheel, .steps = {0, 2}});
    IDevice::Get().UpdateInput();
    EXPECT_EQ(GetInputManager().scrollDelta.y, 2);
}

TEST_F(TouchesTest, AFingerMovesAndRests) {
    int finger = machine.PressFinger({10, 10});
    machine.time = machine.time + 0.25;
    machine.MoveFinger(finger, {20, 10});
    Frame();
    EXPECT_THAT(GetPhases(), ElementsAre(TouchPhase::Began)) << "although it has moved too";
    EXPECT_EQ(GetTouches()[0].positionDelta, (Vector2f{20, 0}));
    EXPECT_FLOAT_EQ(GetTouches()[0].timeDelta, 0.25f);

    machine.MoveFinger(finger, {20, 20});
    machine.MoveFinger(finger, {20, 30});
    Frame();
    EXPECT_THAT(GetPhases(), ElementsAre(TouchPhase::Moved));
    EXPECT_EQ(GetTouches()[0].positionDelta, (Vector2f{0, -40}));
    EXPECT_THAT(GetEvents(), ElementsAre(GUIEventType::MouseDrag));
    EXPECT_EQ(GetInputEventQueue().Get(0).delta, (Vector2f{0, 40})) << "the GUI's y runs downwards";

    for (int i = 0; i < 3; ++i) {
        Frame();
        EXPECT_THAT(GetPhases(), ElementsAre(TouchPhase::Stationary));
        EXPECT_EQ(GetTouches()[0].positionDelta, Vector2f());
        EXPECT_THAT(GetEvents(), IsEmpty());
    }
    machine.LiftFinger(finger, true);
    Frame();
    EXPECT_THAT(GetPhases(), ElementsAre(TouchPhase::Canceled));
    EXPECT_THAT(GetEvents(), ElementsAre(GUIEventType::MouseUp));
    EXPECT_EQ(GetInputEventQueue().Get(0).mousePosition, (Vector2f{FLT_MAX, FLT_MAX})) << "it clicks nothing";
}

TEST_F(TouchesTest, SamplesKeepTheirTimeOnADeviceThatRunsForMonths) {
    machine.time = 1e7;
    int finger = machine.PressFinger({10, 10});
    Frame();
    machine.time = machine.time + 0.01;
    machine.MoveFinger(finger, {20, 10});
    Frame();
    EXPECT_NEAR(GetTouches()[0].timeDelta, 0.01f, 1e-6f);
}

TEST_F(TouchesTest, TwoFingersAreTwoButtons) {
    int first = machine.PressFinger({100, 100}), second = machine.PressFinger({200, 100});
    Frame();
    EXPECT_TRUE(IsHeld(0) && IsHeld(1) && !IsHeld(2));
    EXPECT_EQ(GetInputManager().mousePosition, (Vector2f{300, 760}));

    machine.LiftFinger(first);
    Frame();
    EXPECT_TRUE(IsHeld(0) && !IsHeld(1));
    EXPECT_EQ(GetInputManager().mousePosition, (Vector2f{300, 760})) << "a finger that was just lifted still counts";
    Frame();
    EXPECT_EQ(GetInputManager().mousePosition, (Vector2f{400, 760}));
    EXPECT_EQ(GetTouches()[0].fingerId, 1);

    machine.PressFinger({0, 0});
    Frame();
    EXPECT_EQ(GetTouches()[0].fingerId, 0) << "the number is used again";
    GetInputManager().mouseEmulation = false;
    machine.LiftFinger(second);
    Frame();
    EXPECT_TRUE(IsHeld(1)) << "fingers no longer change the mouse buttons";
}

TEST_F(TouchesTest, FollowsUpTo128Fingers) {
    std::vector<int> fingers;
    for (int i = 0; i < 129; ++i) fingers.push_back(machine.PressFinger({double(i), 0}));
    Frame();
    EXPECT_EQ(GetTouchCount(), 128);
    machine.LiftFinger(fingers[7]);
    Frame();
    machine.PressFinger({300, 0});
    Frame();
    EXPECT_EQ(GetTouches()[7].position.x, 600);
    EXPECT_EQ(GetTouches()[7].fingerId, 7);
}

TEST_F(TouchesTest, ViewsOfTheShellMayIgnoreTouches) {
    App::View bar({0, 400, 320, 80});
    view.AddSubview(bar);
    SetTouchViewMode(bar, TouchViewMode::Ignored);
    machine.LiftFinger(machine.PressFinger({10, 410}));
    Frame();
    EXPECT_EQ(GetTouchCount(), 0);

    RemoveTouchView(bar); // touches now have the bar's coordinates
    machine.LiftFinger(machine.PressFinger({160, 440}));
    Frame();
    EXPECT_EQ(GetTouches()[0].rawPosition, (Vector2f{160, 40}));
    EXPECT_EQ(GetTouches()[0].position, (Vector2f{320, 480}));
    EXPECT_EQ(ViewPointToScreen(bar, {0, 0}), (Vector2f{0, 960}));
    EXPECT_EQ(ViewPointToScreen(bar, {320, 80}), (Vector2f{640, 0}));
}

TEST_F(TouchesTest, AFingerThatThePlatformForgotIsCanceled) {
    const int other = machine.PressFinger({200, 200});
    auto* cover = new App::View({0, 0, 100, 100});
    view.AddSubview(*cover);
    const int forgotten = machine.PressFinger({10, 10});
    Frame();
    delete cover; // the touch's end is never reported
    machine.LiftFinger(forgotten);
    machine.MoveFinger(other, {210, 200});
    EXPECT_THAT(TakeReports(), ElementsAre(testing::HasSubstr("Stale touch detected!")));
    Frame();
    EXPECT_THAT(GetPhases(), ElementsAre(TouchPhase::Moved, TouchPhase::Canceled));
}

TEST_F(TouchesTest, ATouchThatBeginsAgainRestartsItsSlot) {
    App::Touch touch;
    touch.view = &view;
    touch.phase = App::TouchPhase::Began;
    App::Touch* const touches[] = {&touch};
    for (int time = 0; time < 2; ++time) {
        TrackTouches({touches, touches});
        Frame();
        EXPECT_THAT(GetPhases(), ElementsAre(TouchPhase::Began));
    }
}

namespace {
struct LastingView {
    LastingView() { SetTouchViewMode(view, TouchViewMode::Ignored); }
    ~LastingView() { RemoveTouchView(view); }
    App::View view;
};
std::unique_ptr<LastingView> s_LastingView;
} // namespace

TEST(TouchViews, MayLastUntilTheProcessHasEnded) {
    const auto quit = [] {
        s_LastingView = std::make_unique<LastingView>();
        exit(0);
    };
    EXPECT_EXIT(quit(), testing::ExitedWithCode(0), "");
}
