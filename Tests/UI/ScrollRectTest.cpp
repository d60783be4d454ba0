#include "ScriptApi/UI/Controls/ScrollRect.h"
#include "ScriptApi/UI/Layout/ContentSizeFitter.h"
#include "ScriptApi/UI/Layout/GridLayoutGroup.h"
#include "ScriptApi/UI/Layout/LayoutElement.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"
#include "Tests/UI/ControlsTest.h"

namespace UlmarEngine::UI {

namespace {
/// A scroll view of 200 by 200 units that shows the top of a content of 200 by 1000.
struct Scrolling : Controls {
    Ref<ScrollRect> view = Add<ScrollRect>({0, 0, 200, 200});
    Ref<RectTransform> content = world.AddRect({0, -800, 200, 1000}, view);
    Scrolling() {
        view->SetContent(content);
        view->SetHorizontal(false);
        world.RunFrames();
    }
    float Scrolled() { return GetWorldRect(content).yMax() - 200; }
};
} // namespace

TEST_F(Scrolling, StretchesPastTheEdgeAndSpringsBack) {
    const int finger = world.PressFinger({100, 190});
    world.MoveFinger(finger, {100, 180});
    world.MoveFinger(finger, {150, 80});
    EXPECT_NEAR(Scrolled(), -43.1f, 0.1f);
    EXPECT_EQ(GetWorldRect(content).x, 0);
    world.RunFrames(2, 0); // frames in which no time passes
    world.LiftFinger(finger);
    world.RunFrames(2, 0);
    world.RunFrames(60);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);

    view->SetMovementType(ScrollRect::MovementType::Clamped);
    const int second = world.PressFinger({100, 190});
    for (float y : {180, 80}) world.MoveFinger(second, {100, y});
    EXPECT_NEAR(Scrolled(), 0, 0.01f);
}

TEST_F(Scrolling, GlidesAndUpdatesItsScrollbarAndListeners) {
    const auto bar = AddWithHandle<Scrollbar>(0);
    RectOf(bar)->SetAnchoredPosition({300, 250});
    view->SetVerticalScrollbar(bar);
    int changes = 0;
    view->onValueChanged()->AddListener([&](Vector2) { ++changes; });
    const int finger = world.PressFinger({100, 10});
    for (int step = 1; step <= 20; ++step) world.MoveFinger(finger, {100, float(10 + 6 * step)});
    EXPECT_NEAR(view->velocity().y, 300, 10);
    world.LiftFinger(finger);
    const float speed = view->velocity().y;
    world.RunFrames(50);
    EXPECT_NEAR(view->velocity().y, speed * 0.135f, 0.1f);
    world.RunFrames(120);
    EXPECT_THAT(view->velocity(), IsAt(0, 0));
    EXPECT_NEAR(Scrolled(), 114 + 145, 5);
    EXPECT_NEAR(bar->value(), 1 - Scrolled() / 800, 0.001f);
    EXPECT_FLOAT_EQ(bar->size(), 0.2f);

    changes = 0;
    bar->SetValue(0);
    world.RunFrames(3);
    EXPECT_EQ(Scrolled(), 800);
    EXPECT_EQ(changes, 1);
}

TEST_F(Scrolling, AScriptCanSetItsPositionAndReplaceItsScrollbar) {
    Ref<Scrollbar> bars[2];
    for (Ref<Scrollbar>& bar : bars) {
        bar = AddWithHandle<Scrollbar>(0);
        view->SetVerticalScrollbar(bar);
    }
    bars[0]->SetValue(0);
    EXPECT_EQ(Scrolled(), 0);
    bars[1]->SetValue(0.5f);
    EXPECT_EQ(Scrolled(), 400);

    view->SetVelocity({0, 100});
    view->SetNormalizedPosition({0, 0.25f});
    world.RunFrames(3);
    EXPECT_EQ(Scrolled(), 600) << "setting the position should stop the content from gliding";
    EXPECT_THAT(view->normalizedPosition(), IsAt(0, 0.25f));
    EXPECT_FLOAT_EQ(bars[1]->value(), 0.25f);

    view->SetVelocity({0, 100});
    world.RunFrames(5);
    const float glided = Scrolled();
    EXPECT_NEAR(glided, 609, 1.5f);
    view->StopMovement();
    world.RunFrames(5);
    EXPECT_EQ(Scrolled(), glided);
}

TEST_F(Scrolling, ItsScrollbarFollowsAListenerThatLimitsIt) {
    const auto bar = AddWithHandle<Scrollbar>(0);
    view->SetVerticalScrollbar(bar);
    view->onValueChanged()->AddListener([&](Vector2 position) {
        if (position.y < 0.5f) view->SetVerticalNormalizedPosition(0.5f);
    });
    view->SetVerticalNormalizedPosition(0.2f);
    world.RunFrames(2);
    EXPECT_EQ(Scrolled(), 400);
    EXPECT_FLOAT_EQ(bar->value(), 0.5f);
}

TEST_F(Scrolling, StaysWhereItIsWhenTheScreenIsTurned) {
    AddTo<GridLayoutGroup>(content)->SetCellSize({50, 50});
    AddTo<ContentSizeFitter>(content)->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
    for (int i = 0; i < 40; ++i) world.AddRect({}, content);
    content->SetAnchorMin({0, 1});
    content->SetAnchorMax({1, 1});
    content->SetPivot({0, 1});
    content->SetSizeDelta({0, 0});
    world.RunFrames(60);
    view->SetVerticalNormalizedPosition(0);
    RectOf(view)->SetSizeDelta({100, 600});
    world.RunFrames(60);
    EXPECT_EQ(content->anchoredPosition().y, 300);
}

TEST_F(Scrolling, StaysWhereItIsWhileItsWindowGrowsFromNothing) {
    content->SetAnchoredPosition(content->anchoredPosition() + Vector2(0, 100));
    for (int scale : {0, 1}) {
        view->transform()->SetLocalScale(Vector3::one() * float(scale));
        world.RunFrames(30);
    }
    EXPECT_NEAR(Scrolled(), 100, 0.1f);
}

TEST_F(Scrolling, ShowsTheNewestLineOfAChatThatOpensAfterMoreHaveCome) {
    AddTo<VerticalLayoutGroup>(content);
    AddTo<ContentSizeFitter>(content)->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
    const auto addLine = [&] {
        AddTo<LayoutElement>(world.AddRect({}, content))->SetPreferredHeight(100);
        view->SetVerticalNormalizedPosition(0);
    };
    for (int i = 0; i < 5; ++i) addLine();
    world.RunFrames();
    view->gameObject()->SetActive(false);
    for (int i = 0; i < 10; ++i) addLine();
    view->gameObject()->SetActive(true);
    view->SetVerticalNormalizedPosition(0);
    world.RunFrames();
    EXPECT_EQ(content->rect().height, 1500);
    EXPECT_EQ(GetWorldRect(content).y, 0);

    view->SetEnabled(false); // nobody can scroll it, but its lines stay visible
    for (int i = 0; i < 2; ++i) addLine();
    world.RunFrames();
    EXPECT_EQ(content->rect().height, 1700);
    EXPECT_EQ(GetWorldRect(content).y, 0);
}

TEST_F(Scrolling, CanvasesAreUpdatedOnceAFrameAlsoAfterAResize) {
    RectOf(view)->SetSizeDelta({200, 150});
    world.RunFrames(2);
    int updates = 0;
    Canvas::willRenderCanvases += [&] { ++updates; };
    world.RunFrames();
    EXPECT_EQ(updates, 1);
}

TEST_F(Scrolling, ContentThatHasShrunkFillsTheViewAgain) {
    const auto bar = AddWithHandle<Scrollbar>(0);
    view->SetVerticalScrollbar(bar);
    content->SetPivot({0.5f, 1});
    for (const auto type : {ScrollRect::MovementType::Elastic, ScrollRect::MovementType::Clamped})
        for (const float position : {0.0f, 0.25f}) {
            view->SetMovementType(type);
            content->SetSizeDelta({200, 1000});
            world.RunFrames();
            view->SetVerticalNormalizedPosition(position);
            world.RunFrames();
            content->SetSizeDelta({200, 400});
            world.RunFrames(60);
            EXPECT_NEAR(GetWorldRect(content).y, 0, 0.1f) << "it should end where the view ends";
            EXPECT_NEAR(bar->size(), 0.5f, 0.001f) << position;
        }
}

TEST_F(Scrolling, FollowsOneFingerUntilItIsLiftedAndThenTheOther) {
    view->SetInertia(false);
    const int first = world.PressFinger({100, 20}), second = world.PressFinger({100, 90});
    world.MoveFinger(first, {100, 30});
    world.MoveFinger(second, {100, 100});
    world.MoveFinger(first, {100, 50});
    EXPECT_NEAR(Scrolled(), 20, 0.1f);
    world.MoveFinger(second, {100, 150});
    EXPECT_NEAR(Scrolled(), 20, 0.1f);
    world.LiftFinger(first);
    for (float y : {160, 165}) world.MoveFinger(second, {100, y});
    EXPECT_NEAR(Scrolled(), 25, 0.1f);
}

TEST_F(Scrolling, BothWheelDirectionsScrollAndDisablingEndsADrag) {
    const auto wheel = New<PointerEventData>(world.eventSystem);
    view->SetScrollSensitivity(10);
    for (Vector2 steps : {Vector2{0, -2}, {3, 1}}) {
        wheel->scrollDelta = steps;
        view->OnScroll(wheel);
    }
    EXPECT_EQ(Scrolled(), 50);

    const int finger = world.PressFinger({100, 190});
    for (float y : {180, 20}) world.MoveFinger(finger, {100, y});
    view->SetEnabled(false);
    world.LiftFinger(finger);
    view->SetEnabled(true);
    world.RunFrames(60);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);

    content->SetPivot({0, 1});
    content->SetSizeDelta({50, 50}); // smaller than the view, so aligned by its pivot
    world.RunFrames(80);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);
    Object::DestroyImmediate(content->gameObject());
    view->SetVerticalNormalizedPosition(1);
    world.Tap({100, 100});
}

} // namespace UlmarEngine::UI
