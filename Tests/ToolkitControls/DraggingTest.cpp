#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Dragging/UIDragCamera.h"
#include "Toolkit/Dragging/UIDragResize.h"
#include "Toolkit/Dragging/UIDraggableCamera.h"

struct Dragging : ControlsWorld {
    Ref<UIDragObject> AddDragged(UIDragObject::DragEffect effect, const Ref<GameObject>& parent = nullptr) {
        const Ref<UIDragObject> dragged = AddControl<UIDragObject>({}, {60, 40}, parent);
        dragged->target = dragged->transform();
        dragged->dragEffect = effect;
        RunFrames(2);
        return dragged;
    }
};

TEST_F(Dragging, AnObjectFollowsOnlyTheFingerThatPressedItAndOnlyAlongTheAllowedAxes) {
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::None);
    dragged->SetDragMovement({1, 0, 0});
    const int finger = Swipe({}, {40, 30});
    EXPECT_NEAR(PlaceOf(dragged).x, 32, 0.01) << "the first movement must only start the drag";
    EXPECT_EQ(PlaceOf(dragged).y, 0);
    LiftFinger(Swipe({32, 0}, {-50, 0}));
    MoveFinger(finger, {50, 30});
    dragged->SetEnabled(false);
    LiftFinger(finger);
    EXPECT_NEAR(PlaceOf(dragged).x, 42, 0.01);

    dragged->SetEnabled(true);
    Swipe({42, 0}, {2, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 12, 0.01) << "a release while it was disabled must not block the next drag";
}

TEST_F(Dragging, AnObjectKeepsUpWithTheFingerOnARotatedPanel) {
    const Ref<UIPanel> screen = Add<UIPanel>();
    screen->transform()->SetLocalRotation(Quaternion::Euler(0, 60, 0));
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::None, screen->gameObject());
    Swipe({}, {50, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 40 / 0.5f, 0.1)
        << "the panel appears at half its width, so the object must move twice as far";
}

TEST_F(Dragging, AnObjectCoastsToWholeUnits) {
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::Momentum);
    LiftFinger(Swipe({}, {50, 0}));
    EXPECT_GE(PlaceOf(dragged).x, 40) << "finding its panel must not make it jump";
    RunSeconds(2);
    EXPECT_GT(PlaceOf(dragged).x, 55);
    EXPECT_EQ(PlaceOf(dragged), BrixTools::Round(PlaceOf(dragged)));
}

TEST_F(Dragging, AnObjectIsKeptInsideItsPanelOrSpringsBack) {
    const Ref<UIDragObject> dragged =
        AddDragged(UIDragObject::DragEffect::Momentum, AddClipPanel({}, {200, 200})->gameObject());
    dragged->restrictWithinPanel = true;
    int finger = Swipe({}, {150, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 70, 0.01);
    LiftAtRest(finger);

    dragged->dragEffect = UIDragObject::DragEffect::MomentumAndSpring;
    finger = Swipe({70, 0}, {150, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 140, 0.01);
    LiftFinger(finger);
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(dragged).x, 70, 0.01);

    dragged->scrollMomentum = {-0.01f, 0, 0};
    UICamera::Notify(dragged->gameObject(), "OnScroll", 1.f);
    RunFrames();
    EXPECT_LE(PlaceOf(dragged).x, 70) << "the wheel must continue from where the spring left the object";
}

TEST_F(Dragging, AWindowAtTheEdgeStaysOnTheScreenWhenTheDeviceIsTurned) {
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::None);
    dragged->restrictWithinPanel = true;
    LiftAtRest(Swipe({}, {200, 0}));
    EXPECT_GT(PlaceOf(dragged).x, 160);
    SetRenderingSize(320, 320);
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(dragged).x, 160 - 30, 0.01);

    dragged->transform()->SetLocalPosition({0, 900, 0}); // closed by sliding away
    SetRenderingSize(480, 320);
    RunFrames(2);
    EXPECT_EQ(PlaceOf(dragged).y, 900);
}

TEST_F(Dragging, AHandleResizesWithinLimitsWithoutRoundingErrors) {
    const Ref<UIWidget> window = AddWidget({}, {120, 120});
    const Ref<UIDragResize> handle = AddControl<UIDragResize>({60, -60});
    handle->target = window;
    RunFrames(2);
    const int finger = Swipe({50, -60}, {100, -60});
    EXPECT_EQ(window->localSize(), Vector2(160, 120));
    EXPECT_EQ(PlaceOf(window), Vector3(20, 0, 0));
    MoveFinger(finger, {-100, -80});
    EXPECT_EQ(window->localSize(), Vector2(100, 140));
    MoveFinger(finger, {60, -60});
    EXPECT_EQ(window->localSize(), Vector2(120, 120));
    EXPECT_EQ(PlaceOf(window), Vector3::zero());
}

TEST_F(Dragging, ATurnedWindowIsResizedInTheDirectionOfTheDrag) {
    const Ref<UIWidget> window = AddWidget({}, {120, 120});
    window->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 90)); // its right edge is above
    const Ref<UIDragResize> handle = AddControl<UIDragResize>({0, 60});
    handle->target = window;
    handle->pivot = UIWidget::Pivot::Right;
    RunFrames(2);
    Swipe({0, 50}, {0, 100});
    EXPECT_EQ(window->localSize(), Vector2(160, 120));
    EXPECT_EQ(PlaceOf(window), Vector3(0, 20, 0));
}

TEST_F(Dragging, ACameraPansInTheOppositeDirectionOfTheDragWithinItsBounds) {
    const Ref<UIDraggableCamera> panned = camera->gameObject()->AddComponent<UIDraggableCamera>();
    panned->rootForBounds = AddObject()->transform();
    AddControl<UIDragCamera>({}, {680, 320}, panned->rootForBounds->gameObject())->draggableCamera = panned;
    RunFrames(2);
    int finger = Swipe({-100, 0}, {60, 0});
    EXPECT_NEAR(PlaceOf(camera).x, -150, 0.01);
    LiftFinger(finger);
    RunSeconds(3);
    EXPECT_NEAR(PlaceOf(camera).x, -100, 0.5);

    panned->dragEffect = UIDragObject::DragEffect::None;
    finger = Swipe({200, 0}, {-200, 0});
    EXPECT_NEAR(PlaceOf(camera).x, 100, 0.5);
    LiftFinger(finger);

    panned->scrollWheelFactor = 1;
    MoveMouse({});
    HoldStick("Mouse ScrollWheel", -1, 0.02);
    RunSeconds(2);
    EXPECT_LT(PlaceOf(camera).x, 90) << "the wheel must pan as well";
    EXPECT_GE(PlaceOf(camera).x, -100.5);

    const Ref<UIDraggableCamera> unbounded = Add<UIDraggableCamera>();
    RunFrames();
    EXPECT_FALSE(unbounded->enabled());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("rootForBounds")));
}
