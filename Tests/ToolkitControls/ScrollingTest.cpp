/*
 * Drives scroll views as a user would, with fingers, wheel, stick and scroll bar, and checks where
 * the content comes to rest. A test builds its list through the fixture, sends input, lets frames
 * run and compares the view's position; the panel's clip offset moves the opposite way. In a
 * column y is 50 at the top and grows as the list scrolls down. Handlers write words to a shared
 * log, so a test can also check which events came and in what order.
 */
#include "Tests/ToolkitControls/ScrollingTest.h"
#include "Tests/Support/CountAllocations.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Scrolling/UIWrapContent.h"

TEST_F(Scrolling, TheContentFollowsAFingerAndCoastsWhileTheClipRegionStaysInPlace) {
    MakeColumn();
    SpriteOf(items[2])->SetSpriteName("Red");
    // The press below lands on items[1], which spans y -100 to 0. That "click" is missing from the
    // log at the end shows that a drag does not click the button under it.
    Log(items[1]->AddComponent<UIButton>()->onClick, "click");
    view->onDragStarted = Logger("started");
    view->onDragFinished = Logger("finished");
    view->onStoppedMoving = Logger("stopped");
    RunFrames(2);

    // Of the 110 pixels ten are spent on starting the drag, so the view goes from 50 to 150. The
    // sideways move that follows must change nothing in a vertical view.
    const int finger = Swipe({0, -80}, {0, 30});
    MoveFinger(finger, {30, 30});
    EXPECT_TRUE(view->isDragging());
    EXPECT_NEAR(PlaceOf(view).y, 150, 0.01) << "the first movement must only start the drag";
    EXPECT_EQ(PlaceOf(view).x, 0);
    EXPECT_NEAR(view->panel()->clipOffset().y, -150, 0.01);
    // With the view at 150, items[2] covers -100 to 0 and items[0] covers 100 to 200. The second
    // point lies just above the clip region and would show items[0] if the region had moved along
    // with the content.
    EXPECT_EQ(GetColorAt({0, -99}), 0xFF0000FF);
    EXPECT_EQ(GetColorAt({0, 102}), 0xFF000000);
    LiftFinger(finger);
    RunSeconds(2);
    EXPECT_GT(PlaceOf(view).y, 190);
    EXPECT_THAT(log, ElementsAre("started", "finished", "stopped"));
}

TEST_F(Scrolling, BeyondItsEdgeTheContentMovesAtHalfSpeedAndSpringsBack) {
    MakeColumn();
    RunFrames(2);
    int finger = Swipe({0, 60}, {0, -60});
    // Ten of the 120 pixels start the drag and ten move the content at full speed; the other
    // hundred lie beyond the edge and count half.
    EXPECT_NEAR(PlaceOf(view).y, 50 - 10 - 50, 0.01);
    LiftFinger(finger);
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.35);

    // With plain momentum there is no give at the edge, so the same swipe leaves the content where
    // it is, even while the finger is down.
    view->dragEffect = UIScrollView::DragEffect::Momentum;
    finger = Swipe({0, 60}, {0, -60});
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.01);
}

TEST_F(Scrolling, AViewAndItsBarUpdateEachOtherWithoutFeedback) {
    MakeColumn();
    const Ref<UIScrollBar> bar = AddBar();
    RunFrames(2);
    // The bar shows the visible share: 200 of 1000 pixels.
    EXPECT_NEAR(bar->barSize(), 0.2, 1e-4);
    EXPECT_NEAR(bar->value(), 0, 1e-4);
    // Three steps allow the values 0, 0.5 and 1. The view moves 300 of its 800 pixels, and 0.375
    // snaps to 0.5. If the bar wrote that back, the view would jump to 450.
    bar->numberOfSteps = 3;
    view->MoveRelative({0, 300, 0});
    EXPECT_EQ(bar->value(), 0.5f);
    EXPECT_NEAR(PlaceOf(view).y, 350, 0.01) << "the bar's snapped value must not move the view";
    Tap({150, -95});
    EXPECT_NEAR(PlaceOf(view).y, 850, 0.01);

    // The one item left fits into the view, so the bar fades out. It loses 0.3 in the first 0.1 s
    // and is gone well before 0.4 s.
    for (int i = 1; i < items.Count(); ++i) items[i]->SetActive(false);
    view->UpdatePosition();
    RunSeconds(0.1);
    EXPECT_NEAR(bar->alpha(), 0.7, 0.001);
    RunSeconds(0.3);
    EXPECT_FALSE(bar->foregroundWidget()->isVisible());
}

TEST_F(Scrolling, AListThatIsResetAfterAFlickStaysAtItsStart) {
    MakeColumn();
    // The reset happens inside the release, when the flick has already given the view its
    // momentum. The exact comparison below fails if any of that momentum survives.
    view->onDragFinished = [this] { view->ResetPosition(); };
    const int finger = PressFinger({0, -80});
    for (const float y : {-60, -30, 0, 30, 60}) MoveFinger(finger, {0, y});
    LiftFinger(finger);
    RunSeconds(1);
    EXPECT_EQ(view->transform()->localPosition().y, 50);
}

TEST_F(Scrolling, AStickPansThroughTheBar) {
    MakeColumn();
    const Ref<UIScrollBar> bar = AddBar();
    // A stick has no place on the screen, so an item starts selected to receive the panning.
    items[0]->AddComponent<UIKeyNavigation>()->startsSelected = true;
    UICamera::first()->verticalPanAxisName = "Pan";
    RunFrames(2);
    HoldStick("Pan", -1, 0.5);
    // A full tilt moves the bar by 1 in a second. Half a second gives 0.5, and the view follows to
    // 50 + 0.5 * 800.
    EXPECT_NEAR(bar->value(), 0.5, 0.001);
    EXPECT_NEAR(PlaceOf(view).y, 450, 1);
    HoldStick("Pan", 1, 1);
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.01);

    view->verticalScrollBar = nullptr;
    HoldStick("Pan", -1, 1);
    EXPECT_GT(PlaceOf(view).y, 70) << "a stick must also scroll a view without bars";
}

TEST_F(Scrolling, TheWheelWorksAfterAMissedReleaseAndComesToRest) {
    MakeColumn();
    RunFrames(2);
    const int finger = Swipe({0, 0}, {0, 20});
    // The view is disabled while the finger lifts, so it misses the release and must drop the drag
    // by itself.
    view->SetEnabled(false);
    LiftFinger(finger);
    view->SetEnabled(true);
    EXPECT_FALSE(view->isDragging());
    RunSeconds(2);

    const float before = PlaceOf(view).y;
    view->onStoppedMoving = Logger("stopped");
    // The small second turn goes the other way and must still win. Were the two added up, the
    // content would move towards its top instead.
    view->Scroll(5);
    view->Scroll(-1);
    RunSeconds(2);
    EXPECT_GT(PlaceOf(view).y, before + 10);
    EXPECT_THAT(log, ElementsAre("stopped"));
}

TEST_F(Scrolling, AListStaysInViewWhenItsOnlyRowIsSoughtByItsShareOfTheRows) {
    MakeList(UIScrollView::Movement::Vertical, 1);
    RunFrames(2);
    const int row = 0;
    // With one row this is 0 / 0, which is not a number. It must not get into the view's position.
    view->SetDragAmount(0, float(row) / float(items.Count() - 1), false);
    RunFrames(2);
    EXPECT_EQ(PlaceOf(view).y, 50);
}

TEST_F(Scrolling, TheContentSpringsBackWhenTheItemUnderTheFingerIsDestroyed) {
    MakeColumn();
    RunFrames(2);
    const int finger = Swipe({0, -20}, {0, -80});
    // The content has to be beyond its edge here, or the spring would have nothing to do and the
    // test would prove nothing.
    ASSERT_LT(PlaceOf(view).y, 40);
    view->onDragFinished = Logger("finished");
    Object::Destroy(items[1]);
    // Destroy takes effect at the end of a frame, so one has to pass before the finger lifts from
    // an item that is gone.
    RunFrames();
    LiftFinger(finger);
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.5);
    EXPECT_THAT(log, ElementsAre("finished"));
}

TEST_F(Scrolling, TheContentSpringsBackWhenTheItemUnderTheFingerIsSwitchedOff) {
    MakeColumn();
    RunFrames(2);
    const int finger = Swipe({0, -20}, {0, -80});
    items[1]->GetComponent<UIDragScrollView>()->SetEnabled(false);
    LiftFinger(finger);
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.5);
    EXPECT_FALSE(view->isDragging());
}

TEST_F(Scrolling, ASecondFingerDoesNotScroll) {
    MakeColumn();
    view->onDragFinished = Logger("finished");
    RunFrames(2);
    const int first = Swipe({0, -80}, {0, 30});
    const float held = PlaceOf(view).y;
    const int second = Swipe({0, 80}, {0, 50});
    EXPECT_NEAR(PlaceOf(view).y, held, 0.01);
    MoveFinger(first, {0, 50});
    EXPECT_NEAR(PlaceOf(view).y, held + 20, 0.01);
    // Lifted at rest, the first finger leaves no momentum that could blur the comparison. The
    // second finger is still down and must not take over the drag.
    LiftAtRest(first);
    MoveFinger(second, {0, 80});
    LiftFinger(second);
    EXPECT_NEAR(PlaceOf(view).y, held + 20, 0.5);
    EXPECT_THAT(log, ElementsAre("finished"));

    LiftAtRest(Swipe({0, 0}, {0, 30}));
    EXPECT_NEAR(PlaceOf(view).y, held + 40, 0.5) << "the next touch must scroll again";
}

TEST_F(Scrolling, DisableDragIfFitsRefusesToDragContentThatFits) {
    MakeList(UIScrollView::Movement::Horizontal, 1);
    view->disableDragIfFits = true;
    RunFrames(2);
    Swipe({}, {50, 0});
    EXPECT_EQ(PlaceOf(view), Vector3::zero());
}

TEST_F(Scrolling, ARowThatAClickGivesToAnotherListIsSeenThereAndScrollsIt) {
    MakeColumn();
    const Ref<GameObject> deck = AddClipPanel({170, 0}, {100, 200})->gameObject();
    deck->AddComponent<UIScrollView>()->movement = UIScrollView::Movement::Vertical;
    const Ref<UIGrid> grid = Add<UIGrid>({}, deck);
    // The row changes its parent during its own click. Its panel and the view that it scrolls must
    // both be looked up anew.
    EventDelegate::Add(items[0]->AddComponent<UIButton>()->onClick, [&] { grid->AddChild(items[0]->transform()); });
    Tap({0, 50});
    RunFrames();
    EXPECT_EQ(GetColorAt({170, 0}), 0xFFFFFFFF);
    UICamera::Notify(items[0], "OnScroll", -1.0f);
    RunFrames(5);
    EXPECT_EQ(PlaceOf(view).y, 50) << "the mouse wheel";
    Swipe({170, 0}, {170, 50});
    EXPECT_EQ(PlaceOf(view).y, 50);
    EXPECT_GT(PlaceOf(deck).y, 0);
}

TEST_F(Scrolling, AListThatALevelStoresAsVerticalStaysVertical) {
    const Ref<GameObject> go = AddObject();
    go->SetActive(false); // as everything is while a level is packed
    go->AddComponent<UIPanel>();
    view = go->AddComponent<UIScrollView>();
    view->movement = UIScrollView::Movement::Vertical;
    // The settings are in place before the components first become active, so activation must not
    // overwrite them.
    go->SetActive(true);
    EXPECT_EQ(view->movement, UIScrollView::Movement::Vertical);
}

TEST_F(Scrolling, OlderSettingsAreConverted) {
    const Ref<GameObject> go = AddObject();
    go->SetActive(false);
    const Ref<UIPanel> unclipped = go->AddComponent<UIPanel>();
    view = go->AddComponent<UIScrollView>();
    view->scale = {0.5f, 1, 0};
    view->relativePositionOnReset = {1, 1};
    // Activation converts the old fields. The scale fits no plain direction and becomes a custom
    // movement, and {1, 1} becomes the bottom right corner.
    go->SetActive(true);
    EXPECT_EQ(view->movement, UIScrollView::Movement::Custom);
    EXPECT_EQ(view->customMovement, Vector2(0.5f, 1));
    EXPECT_EQ(view->contentPivot, UIWidget::Pivot::BottomRight);
    EXPECT_EQ(unclipped->clipping(), UIPanel::Clipping::ConstrainButDontClip);
}

TEST_F(Scrolling, ControlsAtRestAllocateNothing) {
    MakeColumn();
    AddBar();
    content->AddComponent<UIWrapContent>();
    items[0]->AddComponent<UIToggle>();
    items[1]->AddComponent<UIButton>()->tweenTarget = items[1];
    // Starting up may allocate, so the count is taken after a second at rest.
    RunSeconds(1);
    const long before = CountAllocations();
    RunFrames(10);
    EXPECT_EQ(CountAllocations(), before);
}
