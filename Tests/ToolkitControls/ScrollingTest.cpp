#include "Tests/Support/CountAllocations.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Scrolling/SpringPanel.h"
#include "Toolkit/Scrolling/UICenterOnChild.h"
#include "Toolkit/Scrolling/UICenterOnClick.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Scrolling/UIWrapContent.h"
#include "Toolkit/Tweens/TweenScale.h"
#include <map>

struct Scrolling : ControlsWorld {
    /// Makes a view of 200 by 200 pixels with a row or column of items of 100 by 100. The first item is in its middle.
    void MakeList(UIScrollView::Movement movement, int count) {
        view = AddClipPanel({}, {200, 200})->gameObject()->AddComponent<UIScrollView>();
        view->movement = movement;
        content = AddObject({}, view->gameObject());
        const Vector2 step = movement == UIScrollView::Movement::Vertical ? Vector2{0, -100} : Vector2{100, 0};
        for (int i = 0; i < count; ++i)
            items.Add(AddControl<UIDragScrollView>(step * float(i), {100, 100}, content)->gameObject());
    }
    /// Makes a column of ten items, scrolled to the top. The view's y is 50 at the top and 850 at the bottom.
    void MakeColumn() {
        MakeList(UIScrollView::Movement::Vertical, 10);
        view->ResetPosition();
    }
    Ref<UIScrollBar> AddBar() {
        const Ref<UIScrollBar> bar = AddControl<UIScrollBar>({150, 0}, {20, 200});
        bar->SetForegroundWidget(AddSprite("Green", {}, {20, 200}, bar->gameObject()));
        bar->SetFillDirection(UIProgressBar::FillDirection::TopToBottom);
        bar->SetValue(0);
        view->verticalScrollBar = bar;
        return bar;
    }

    Ref<UIScrollView> view;
    Ref<GameObject> content;
    List<Ref<GameObject>> items;
};

TEST_F(Scrolling, TheContentFollowsAFingerAndCoastsWhileTheClipRegionStaysInPlace) {
    MakeColumn();
    SpriteOf(items[2])->SetSpriteName("Red");
    Log(items[1]->AddComponent<UIButton>()->onClick, "click");
    view->onDragStarted = Logger("started");
    view->onDragFinished = Logger("finished");
    view->onStoppedMoving = Logger("stopped");
    RunFrames(2);

    const int finger = Swipe({0, -80}, {0, 30});
    MoveFinger(finger, {30, 30});
    EXPECT_TRUE(view->isDragging());
    EXPECT_NEAR(PlaceOf(view).y, 150, 0.01) << "the first movement must only start the drag";
    EXPECT_EQ(PlaceOf(view).x, 0);
    EXPECT_NEAR(view->panel()->clipOffset().y, -150, 0.01);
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
    EXPECT_NEAR(PlaceOf(view).y, 50 - 10 - 50, 0.01);
    LiftFinger(finger);
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.35);

    view->dragEffect = UIScrollView::DragEffect::Momentum;
    finger = Swipe({0, 60}, {0, -60});
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.01);
}

TEST_F(Scrolling, AViewAndItsBarUpdateEachOtherWithoutFeedback) {
    MakeColumn();
    const Ref<UIScrollBar> bar = AddBar();
    RunFrames(2);
    EXPECT_NEAR(bar->barSize(), 0.2, 1e-4);
    EXPECT_NEAR(bar->value(), 0, 1e-4);
    bar->numberOfSteps = 3;
    view->MoveRelative({0, 300, 0});
    EXPECT_EQ(bar->value(), 0.5f);
    EXPECT_NEAR(PlaceOf(view).y, 350, 0.01) << "the bar's snapped value must not move the view";
    Tap({150, -95});
    EXPECT_NEAR(PlaceOf(view).y, 850, 0.01);

    for (int i = 1; i < items.Count(); ++i) items[i]->SetActive(false);
    view->UpdatePosition();
    RunSeconds(0.1);
    EXPECT_NEAR(bar->alpha(), 0.7, 0.001);
    RunSeconds(0.3);
    EXPECT_FALSE(bar->foregroundWidget()->isVisible());
}

TEST_F(Scrolling, AStickPansThroughTheBar) {
    MakeColumn();
    const Ref<UIScrollBar> bar = AddBar();
    items[0]->AddComponent<UIKeyNavigation>()->startsSelected = true;
    UICamera::first()->verticalPanAxisName = "Pan";
    RunFrames(2);
    HoldStick("Pan", -1, 0.5);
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
    view->SetEnabled(false);
    LiftFinger(finger);
    view->SetEnabled(true);
    EXPECT_FALSE(view->isDragging());
    RunSeconds(2);

    const float before = PlaceOf(view).y;
    view->onStoppedMoving = Logger("stopped");
    view->Scroll(5);
    view->Scroll(-1);
    RunSeconds(2);
    EXPECT_GT(PlaceOf(view).y, before + 10);
    EXPECT_THAT(log, ElementsAre("stopped"));
}

TEST_F(Scrolling, TheContentSpringsBackWhenTheItemUnderTheFingerIsDestroyed) {
    MakeColumn();
    RunFrames(2);
    const int finger = Swipe({0, -20}, {0, -80});
    ASSERT_LT(PlaceOf(view).y, 40);
    view->onDragFinished = Logger("finished");
    Object::Destroy(items[1]);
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

TEST_F(Scrolling, APageWhoseHeightFollowsFromItsAnchorsOpensAtItsEnd) {
    MakeList(UIScrollView::Movement::Vertical, 1);
    view->gameObject()->SetActive(false);
    const Ref<UIWidget> page = items[0]->GetComponent<UIWidget>();
    const Ref<Transform> window = AddWidget({}, {200, 200})->transform();
    page->topAnchor.Set(window, 1, 0);
    page->bottomAnchor.Set(window, 1, -900);
    RunFrames(2);
    view->gameObject()->SetActive(true);
    view->SetDragAmount(0, 1, false);
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(view).y, 700, 0.01);
}

TEST_F(Scrolling, AnItemIsCentredOnceItsTableIsLaidOutInAWindowThatGrowsFromNothing) {
    MakeList(UIScrollView::Movement::Vertical, 5);
    content->AddComponent<UITable>()->columns = 1;
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    view->transform()->SetLocalScale({});
    RunFrames(2);
    SpriteOf(items[0])->SetHeight(220);
    centring->CenterOn(items[3]->transform());
    TweenScale::Begin(view->gameObject(), 0.2f, Vector3::one());
    RunSeconds(3);
    EXPECT_NEAR(PlaceOf(view).y, -PlaceOf(items[3]).y, 0.5);
}

TEST_F(Scrolling, TheContentOfAnAnchoredWindowIsInPlaceWhenItOpensAndWhenTheDeviceIsTurned) {
    const Ref<UISprite> frame = AddSprite("White", {}, {200, 300});
    MakeList(UIScrollView::Movement::Vertical, 10);
    view->gameObject()->SetActive(false);
    view->panel()->SetAnchor(frame->gameObject());
    view->panel()->SetBaseClipRegion({0, 0, 200, 100}); // as it was stored for another screen
    view->gameObject()->SetActive(true);
    view->SetDragAmount(0, 0.5f, false);
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(view).y, 450, 0.01) << "the middle of the content must be in the middle of the window";
    view->ResetPosition();
    EXPECT_NEAR(PlaceOf(view).y, 100, 0.01);
    for (const int height : {100, 300}) {
        frame->SetHeight(height);
        RunFrames(2);
        EXPECT_NEAR(PlaceOf(view).y, height / 2 - 50, 0.01);
    }

    view->SetDragAmount(0, 1, false);
    frame->SetHeight(320);
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(view).y, 950 - 160, 0.01) << "no gap may open below the last item";
}

TEST_F(Scrolling, TheContentIsBackInItsPlaceWhenADrawerHasOpenedAndSlowlyClosed) {
    MakeList(UIScrollView::Movement::Vertical, 3);
    const auto open = [&] {
        view->panel()->SetBaseClipRegion({0, 0, 200, 299.9999f}); // anchors are no more exact
        RunFrames();
        EXPECT_NEAR(PlaceOf(view).y, 100, 0.01);
    };
    const auto close = [&] {
        for (float height = 300; height >= 200; height -= 0.5f) {
            view->panel()->SetBaseClipRegion({0, 0, 200, height});
            RunFrames();
        }
    };
    for (const float amount : {0.0f, 0.5f, 1.0f}) {
        view->SetDragAmount(0, amount, false);
        open();
        close();
        EXPECT_NEAR(PlaceOf(view).y, 50 + 100 * amount, 0.01);
    }
    open();
    view->ResetPosition();
    close();
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.01) << "the place from before the reset must be forgotten";

    SpringPanel::Begin(view->gameObject(), {0, 90, 0}, 8);
    for (const float height : {210, 220}) {
        view->panel()->SetBaseClipRegion({0, 100 - height / 2, 200, height}); // its upper edge stays
        RunFrames();
    }
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(view).y, 90, 0.01) << "a drawer may scroll to an item while it opens";

    SpringPanel::Begin(view->gameObject(), {0, 70, 0}, 8);
    for (const float x : {300, 0}) {
        view->panel()->SetBaseClipRegion({x, -10, 200, 220});
        RunFrames();
    }
    RunSeconds(2);
    EXPECT_EQ(PlaceOf(view).x, 0) << "or slides in from the side";
}

TEST_F(Scrolling, WhatThePlayerLooksAtStaysInSightWhileTheWindowIsDraggedLarger) {
    MakeColumn();
    const Ref<UIScrollBar> bar = AddBar();
    for (const bool hasBar : {true, false}) {
        if (!hasBar) view->verticalScrollBar = nullptr;
        for (const float amount : {0.0f, 0.3f, 1.0f}) {
            view->SetDragAmount(0, amount, false);
            for (float height = 200; height <= 260; ++height) {
                view->panel()->SetBaseClipRegion({0, 0, 200, height});
                RunFrames();
            }
            EXPECT_NEAR(PlaceOf(view).y, 130 - 50 + amount * (1000 - 260), 0.01);
            EXPECT_NEAR(hasBar ? bar->value() : amount, amount, 0.001);
        }
    }
}

TEST_F(Scrolling, AShortChatIsAtTheBottomAgainWhenTheDeviceIsTurnedBack) {
    MakeList(UIScrollView::Movement::Vertical, 3);
    view->panel()->SetBaseClipRegion({0, 0, 200, 400});
    view->SetDragAmount(0, 1, false);
    RunFrames(2);
    for (const float height : {200, 400}) {
        view->panel()->SetBaseClipRegion({0, 0, 200, height});
        RunFrames();
        EXPECT_NEAR(PlaceOf(view).y, 250 - height / 2, 0.01);
    }
}

TEST_F(Scrolling, AReaderFindsHisSentenceWhenAnotherWidthWrapsTheTextAnew) {
    const Ref<UISprite> frame = AddSprite("White", {}, {200, 200});
    MakeList(UIScrollView::Movement::Vertical, 0);
    view->panel()->SetAnchor(frame->gameObject());
    String text;
    for (int i = 0; i < 200; ++i) text = text + "word ";
    const Ref<UILabel> label = AddLabel(text, content);
    label->SetOverflowMethod(UILabel::Overflow::ResizeHeight);
    label->leftAnchor.target = label->rightAnchor.target = frame->transform();
    RunFrames(2);
    const auto getAmount = [&] {
        const Corners window = view->panel()->worldCorners(), page = label->worldCorners();
        const float above = page[1].y - window[1].y, below = window[0].y - page[0].y;
        return above / (above + below);
    };
    for (const float amount : {0.0f, 0.5f, 1.0f}) {
        view->InvalidateBounds();
        view->SetDragAmount(0, amount, false);
        for (const int width : {300, 200}) {
            frame->SetWidth(width);
            RunFrames(2);
            EXPECT_NEAR(getAmount(), amount, 0.001);
        }
    }
}

TEST_F(Scrolling, TextsInATableMakeRoomWhenAnotherWidthWrapsThemAnew) {
    const Ref<UISprite> frame = AddSprite("White", {}, {200, 200});
    MakeList(UIScrollView::Movement::Vertical, 0);
    view->panel()->SetAnchor(frame->gameObject());
    content->AddComponent<UITable>()->columns = 1;
    std::vector<Ref<UILabel>> rows;
    for (int i = 0; i < 12; ++i) {
        rows.push_back(AddLabel("word word word word word word word word", content));
        rows[i]->SetOverflowMethod(UILabel::Overflow::ResizeHeight);
        rows[i]->leftAnchor.target = rows[i]->rightAnchor.target = frame->transform();
    }
    const auto expectNoGapsNorOverlaps = [&] {
        RunFrames(2);
        for (size_t i = 1; i < rows.size(); ++i)
            EXPECT_NEAR(rows[i]->worldCorners()[1].y, rows[i - 1]->worldCorners()[0].y, 1e-4) << i;
    };
    expectNoGapsNorOverlaps();
    view->SetDragAmount(0, 1, false);
    const int height = rows[0]->height();
    frame->SetWidth(400);
    expectNoGapsNorOverlaps();
    EXPECT_LT(rows[0]->height(), height);
    EXPECT_NEAR(rows.back()->worldCorners()[0].y, view->panel()->worldCorners()[0].y, 1e-4) << "the end stays in sight";

    view->gameObject()->SetActive(false);
    frame->SetWidth(200);
    RunFrames();
    view->ResetPosition();
    view->gameObject()->SetActive(true);
    expectNoGapsNorOverlaps();
    EXPECT_NEAR(rows[0]->worldCorners()[1].y, view->panel()->worldCorners()[1].y, 1e-4);
}

TEST_F(Scrolling, RowsThatAScriptHasPlacedStayThereWhenTheWindowIsResized) {
    MakeList(UIScrollView::Movement::Vertical, 5);
    content->AddComponent<UITable>()->columns = 1;
    RunFrames(2);
    items[1]->transform()->SetLocalPosition({30, -150, 0});
    view->panel()->SetBaseClipRegion({0, 0, 200, 300});
    RunFrames();
    EXPECT_EQ(PlaceOf(items[1]), Vector3(30, -150, 0));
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

TEST_F(Scrolling, AListThatALevelStoresAsVerticalStaysVertical) {
    const Ref<GameObject> go = AddObject();
    go->SetActive(false); // as everything is while a level is packed
    go->AddComponent<UIPanel>();
    view = go->AddComponent<UIScrollView>();
    view->movement = UIScrollView::Movement::Vertical;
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
    RunSeconds(1);
    const long before = CountAllocations();
    RunFrames(10);
    EXPECT_EQ(CountAllocations(), before);
}

// --- Centring

TEST_F(Scrolling, AReleaseCentresTheNearestChildAndAFlickOneFartherAway) {
    MakeList(UIScrollView::Movement::Horizontal, 8);
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    view->onDragFinished += Logger("drag finished");
    RunFrames(2);
    centring->onFinished = Logger("arrived");
    LiftAtRest(Swipe({90, 0}, {-60, 0}));
    RunSeconds(2);
    EXPECT_EQ(centring->centeredObject(), items[1]);
    EXPECT_NEAR(PlaceOf(view).x, -100, 0.01);
    EXPECT_THAT(TakeLog(), ElementsAre("arrived"));

    const int finger = PressFinger({80, 0});
    for (const float x : {70, 20, -40}) MoveFinger(finger, {x, 0});
    LiftFinger(finger);
    RunSeconds(3);
    EXPECT_EQ(centring->centeredObject(), items[3]);

    items[4]->AddComponent<UICenterOnClick>();
    Tap({80, 0});
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(view).x, -400, 0.01);
}

TEST_F(Scrolling, AClickCentresAnItemWhereverItsViewStands) {
    MakeList(UIScrollView::Movement::Horizontal, 5);
    view->transform()->SetLocalPosition({-100, 40, 0});
    items[1]->AddComponent<UICenterOnClick>();
    RunFrames(2);
    Tap({-20, 40});
    RunSeconds(2);
    EXPECT_EQ(PlaceOf(view), Vector3(-200, 40, 0));
}

TEST_F(Scrolling, ACardThatStillGlidesToItsPlaceComesToRestInTheMiddle) {
    MakeList(UIScrollView::Movement::Horizontal, 5);
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    const Ref<UIGrid> cards = content->AddComponent<UIGrid>();
    cards->cellWidth = 100;
    cards->animateSmoothly = true;
    cards->onReposition = [&] { centring->Recenter(); };
    RunSeconds(1);
    Object::Destroy(items[0]);
    cards->SetRepositionNow(true);
    RunSeconds(2);
    EXPECT_EQ(PlaceOf(items[1]).x, 0);
    EXPECT_NEAR(PlaceOf(view).x, 0, 0.01);
}

TEST_F(Scrolling, ShortSwipesTurnPagesAmongTheActiveChildren) {
    MakeList(UIScrollView::Movement::Horizontal, 4);
    items[0]->SetActive(false);
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    centring->nextPageThreshold = 30;
    for (const auto& [swipe, page] : {std::pair{-20.0f, 1}, {-40, 2}, {-40, 3}, {-40, 3}, {40, 2}, {40, 1}, {40, 1}}) {
        RunSeconds(1);
        LiftAtRest(Swipe({}, {swipe, 0}));
        EXPECT_EQ(items.IndexOf(centring->centeredObject()), page);
    }
}

TEST_F(Scrolling, AShortSwipeUpTurnsToTheNextPageOfAColumn) {
    MakeList(UIScrollView::Movement::Vertical, 3);
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    centring->nextPageThreshold = 30;
    for (const auto& [swipe, page] : {std::pair{40.0f, 1}, {40, 2}, {-40, 1}}) {
        RunSeconds(1);
        LiftAtRest(Swipe({}, {0, swipe}));
        EXPECT_EQ(items.IndexOf(centring->centeredObject()), page);
    }
}

TEST_F(Scrolling, ACopyCentresAChildThoughItGetsItsParentAfterItIsEnabled) {
    MakeList(UIScrollView::Movement::Horizontal, 3);
    content->AddComponent<UICenterOnChild>();
    const Ref<GameObject> copy = BrixTools::AddChild(view->gameObject(), content);
    Object::Destroy(content);
    RunFrames(2);
    EXPECT_TRUE(copy->GetComponent<UICenterOnChild>()->centeredObject());
    EXPECT_EQ(view->centerOnChild, copy->GetComponent<UICenterOnChild>());
}

TEST_F(Scrolling, AScriptMayChooseTheCentredChildBeforeTheCentringStarts) {
    MakeList(UIScrollView::Movement::Horizontal, 5);
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    centring->CenterOn(items[3]->transform());
    items[3]->transform()->SetLocalPosition({350, 0, 0}); // as a grid that starts later does
    RunSeconds(2);
    EXPECT_EQ(centring->centeredObject(), items[3]);
    EXPECT_NEAR(PlaceOf(view).x, -350, 0.01);
}

TEST_F(Scrolling, ACentredItemStaysInTheMiddleOfAWindowThatChangesItsSize) {
    MakeList(UIScrollView::Movement::Horizontal, 10);
    view->horizontalScrollBar = AddBar();
    view->verticalScrollBar = nullptr;
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    RunFrames(2);
    centring->CenterOn(items[4]->transform());
    RunSeconds(2);
    view->panel()->SetBaseClipRegion({30, 0, 300, 200});
    RunFrames();
    EXPECT_NEAR(PlaceOf(view).x, 30 - 400, 0.01);
}

TEST_F(Scrolling, AnEndlessListThatCentresItsItemsNeverStopsBetweenTwo) {
    MakeList(UIScrollView::Movement::Horizontal, 6);
    content->AddComponent<UIWrapContent>();
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    RunSeconds(1);
    for (const float turn : {-0.7f, 2.1f}) {
        view->Scroll(turn);
        RunSeconds(3);
        const float position = PlaceOf(view).x / 100;
        EXPECT_NEAR(position, Mathf::Round(position), 0.01f) << turn;
    }
    for (const int prize : {2, 4}) {
        if (prize == 2)
            view->SetCurrentMomentum({0.5f, 0, 0});
        else
            view->Scroll(2.1f);
        RunFrames(5);
        centring->CenterOn(items[prize]->transform());
        RunSeconds(3);
        EXPECT_EQ(centring->centeredObject(), items[prize]) << "a script should be able to decide where a throw ends";
    }
}

TEST_F(Scrolling, CentringAndWrappingWithoutAScrollViewDoNothing) {
    const Ref<UICenterOnChild> centring = Add<UICenterOnChild>();
    Add<UIWrapContent>();
    AddControl<UICenterOnClick>({}, {50, 50}, AddClipPanel({}, {100, 100})->gameObject());
    SpringPanel::Begin(AddObject(), {10, 0, 0}, 10);
    RunFrames(2);
    Tap({});
    EXPECT_FALSE(centring->enabled());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("UIScrollView")));
}

// --- Recycling

TEST_F(Scrolling, SixRecycledRowsShowTwentyItemsAndStopAtTheEnds) {
    MakeList(UIScrollView::Movement::Vertical, 6);
    const Ref<UIWrapContent> wrap = content->AddComponent<UIWrapContent>();
    wrap->minIndex = -19;
    std::map<int, int> filled;
    wrap->onInitializeItem = [&](const Ref<GameObject>& go, int wrapIndex, int realIndex) {
        EXPECT_EQ(go, items[wrapIndex]);
        filled[realIndex] = wrapIndex;
        SpriteOf(go)->SetSpriteName(realIndex == -19 ? "Red" : "White");
    };
    RunFrames(2);
    EXPECT_TRUE(items[1]->activeSelf());
    EXPECT_FALSE(items[3]->activeSelf()) << "rows outside the view must be inactive";

    for (int i = 0; i < 12; ++i) LiftFinger(Swipe({0, -90}, {0, 90}));
    RunSeconds(3);
    EXPECT_EQ(filled.begin()->first, -19);
    EXPECT_EQ(filled.size(), 20u);
    EXPECT_NEAR(PlaceOf(view).y, 1850, 0.5);
    EXPECT_EQ(GetColorAt({0, -98}), 0xFF0000FF);

    UlmarEngine::Object::DestroyImmediate(items[2]);
    wrap->maxIndex = wrap->minIndex;
    view->MoveRelative({0, 300, 0});
    EXPECT_FALSE(view->restrictWithinPanel);
    EXPECT_LT(filled.begin()->first, -19);
}

TEST_F(Scrolling, AListOfRecycledRowsCanBeResetToItsFirstItem) {
    MakeList(UIScrollView::Movement::Vertical, 8);
    const Ref<UIWrapContent> wrap = content->AddComponent<UIWrapContent>();
    wrap->minIndex = -19;
    RunFrames(2);
    for (const bool linesUp : {false, true}) {
        view->MoveRelative({0, 1000, 0});
        if (linesUp) wrap->SortBasedOnScrollMovement();
        view->ResetPosition();
        RunFrames(2);
        EXPECT_NEAR(PlaceOf(view).y + view->panel()->clipOffset().y, 0, 0.01) << "the window must stay in its place";
    }
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.01);
}

TEST_F(Scrolling, AListWithFewerItemsThanRecycledRowsEndsAtItsLastItemAlsoWhenATapRemovesIt) {
    MakeList(UIScrollView::Movement::Vertical, 6);
    const Ref<UIWrapContent> wrap = content->AddComponent<UIWrapContent>();
    wrap->minIndex = -3;
    wrap->onInitializeItem = [&](const Ref<GameObject>&, int, int index) { EXPECT_GE(index, wrap->minIndex); };
    EventDelegate::Add(items[3]->AddComponent<UIButton>()->onClick, [&] {
        wrap->minIndex = -2;
        wrap->SortBasedOnScrollMovement();
        wrap->WrapContent();
        view->RestrictWithinBounds(true);
    });
    RunFrames(2);
    for (int i = 0; i < 3; ++i) LiftFinger(Swipe({0, -90}, {0, 90}));
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(view).y, 250, 0.5);
    Tap({0, -50});
    EXPECT_FALSE(items[3]->activeSelf());
    EXPECT_NEAR(PlaceOf(view).y, 150, 0.5);
}

TEST_F(Scrolling, AListThatIsRefilledBeforeItsWindowOpensBeginsWhereTheScriptSays) {
    MakeList(UIScrollView::Movement::Vertical, 6);
    const Ref<UIWrapContent> wrap = content->AddComponent<UIWrapContent>();
    wrap->minIndex = -19;
    RunFrames(2);
    for (const bool growsFromNothing : {false, true}) {
        for (const float ownRank : {0, 7}) {
            view->MoveRelative({0, 1000, 0});
            view->gameObject()->SetActive(growsFromNothing);
            view->transform()->SetLocalScale(Vector3::one() * (growsFromNothing ? 0 : 1));
            RunFrames(2);
            wrap->SortBasedOnScrollMovement();
            view->ResetPosition();
            view->MoveRelative({0, ownRank * 100, 0});
            view->gameObject()->SetActive(true);
            view->transform()->SetLocalScale(Vector3::one());
            RunFrames(1);
            EXPECT_NEAR(PlaceOf(view).y, 50 + ownRank * 100, 0.01) << growsFromNothing;
            EXPECT_EQ(GetColorAt({0, 50}), 0xFFFFFFFF) << growsFromNothing;
        }
    }
}

TEST_F(Scrolling, RecycledRowsFillARegionThatIsOffCentreAlsoAfterAJump) {
    MakeList(UIScrollView::Movement::Vertical, 6);
    view->panel()->SetBaseClipRegion({0, -100, 200, 200});
    content->AddComponent<UIWrapContent>();
    RunFrames(2);
    for (const float jump : {0, 2000}) {
        view->MoveRelative({0, jump, 0});
        RunFrames(2);
        for (const float y : {-10, -100, -150}) EXPECT_EQ(GetColorAt({0, y}), 0xFFFFFFFF) << jump << ", " << y;
    }
}

TEST_F(Scrolling, RecycledRowsThatAreStretchedOnEnableKeepToTheSidesOfTheirWindow) {
    MakeList(UIScrollView::Movement::Vertical, 4);
    view->GetComponent<UIPanel>()->SetBaseClipRegion({30, 0, 160, 200});
    const Ref<UISprite> row = SpriteOf(items[0]);
    row->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    row->leftAnchor.target = row->rightAnchor.target = view->transform();
    content->AddComponent<UIWrapContent>();
    RunFrames(2);
    EXPECT_EQ(row->width(), 160);
    EXPECT_EQ(PlaceOf(row).x, 30);
}

TEST_F(Scrolling, RecycledRowsFollowTheFingerWithoutCulling) {
    MakeList(UIScrollView::Movement::Vertical, 4);
    content->AddComponent<UIWrapContent>()->cullContent = false;
    RunFrames(2);
    Swipe({0, -90}, {0, 90});
    EXPECT_NEAR(PlaceOf(view).y, 170, 0.01);
}

TEST_F(Scrolling, AListLooksTheSameInAWindowThatGrewFromScaleZero) {
    enum Kind { kReset, kScrolledByItsBar, kScrolledByScript, kRecycled, kCentred, kCentredByScript };
    const auto open = [this](float scale, Kind kind) {
        const Ref<Transform> window = AddObject()->transform();
        window->SetLocalScale(Vector3::one() * scale);
        view = AddClipPanel({}, {200, 200}, window->gameObject())->gameObject()->AddComponent<UIScrollView>();
        view->movement = UIScrollView::Movement::Vertical;
        const Ref<UIScrollBar> bar = AddBar();
        if (kind == kScrolledByItsBar) bar->SetValue(0.7f);
        const Ref<GameObject> list = AddObject({0, kind == kScrolledByItsBar ? 0.0f : 75.0f}, view->gameObject());
        const float first = kind == kRecycled ? 0 : -25; // where its layout puts it
        for (int i = 0; i < 8; ++i) AddWidget({0, first - 50 * float(i)}, {100, 50}, list);
        if (kind == kRecycled)
            list->AddComponent<UIWrapContent>()->itemSize = 50;
        else
            list->AddComponent<UITable>()->columns = 1;
        if (kind == kReset) {
            list->GetComponent<UITable>()->Reposition();
            view->ResetPosition();
        }
        if (kind >= kCentred) list->AddComponent<UICenterOnChild>();
        if (kind == kCentredByScript) list->GetComponent<UICenterOnChild>()->CenterOn(list->transform()->GetChild(5));
        RunFrames(2);
        if (kind == kScrolledByScript) view->SetDragAmount(0, 0.5f, false);
        window->SetLocalScale(Vector3::one());
        RunSeconds(2);

        std::vector<float> state{PlaceOf(view).y, bar->barSize(), bar->alpha()};
        for (const Ref<Transform>& row : *list->transform())
            state.push_back(row->gameObject()->activeSelf() ? PlaceOf(row).y : -1);
        window->gameObject()->SetActive(false);
        return state;
    };
    for (const Kind kind : {kReset, kScrolledByItsBar, kScrolledByScript, kRecycled, kCentred, kCentredByScript})
        EXPECT_THAT(open(0, kind), testing::Pointwise(testing::FloatNear(0.01f), open(1, kind))) << kind;
}

TEST_F(Scrolling, AWindowOpensWhereItsScriptsScrolledTheList) {
    enum Kind { kToItsEnd, kByADistance, kBySpring, kToAChild };
    for (const Kind kind : {kToItsEnd, kByADistance, kBySpring, kToAChild}) {
        const Ref<GameObject> window = AddObject();
        window->SetActive(false);
        items.Clear();
        MakeList(UIScrollView::Movement::Vertical, 10);
        view->transform()->SetParent(window->transform());
        AddBar()->transform()->SetParent(window->transform());
        if (kind == kToAChild) content->AddComponent<UICenterOnChild>();
        for (const float opening : {1, 2}) {
            if (kind == kToAChild)
                content->GetComponent<UICenterOnChild>()->CenterOn(items[int(opening) * 3]->transform());
            if (kind == kToItsEnd) {
                items.Add(AddWidget({0, -900 - 100 * opening}, {100, 100}, content)->gameObject());
                view->SetDragAmount(0, 1, false);
            }
            if (kind == kByADistance || kind == kBySpring) view->ResetPosition();
            if (kind == kByADistance) view->MoveRelative({0, 300 * opening, 0});
            if (kind == kBySpring) SpringPanel::Begin(view->gameObject(), {0, 300 * opening, 0}, 8);
            window->SetActive(true);
            RunSeconds(2);
            const float expected[] = {850 + 100 * opening, 50 + 300 * opening, 300 * opening, 300 * opening};
            EXPECT_NEAR(PlaceOf(view).y, expected[kind], 0.1) << kind << ", opening " << opening;
            window->SetActive(false);
        }
    }
}

TEST_F(Scrolling, AListOpensWhereItsBarSaysWhicheverOfItsPartsStartsFirst) {
    for (const bool barIsFirst : {false, true}) {
        for (const bool isTable : {false, true}) {
            for (const float amount : {0, 1}) {
                MakeList(UIScrollView::Movement::Vertical, 0);
                view->gameObject()->SetActive(false);
                if (barIsFirst) AddBar()->SetValue(amount);
                if (isTable) {
                    content->AddComponent<UITable>()->columns = 1;
                } else {
                    content->AddComponent<UIGrid>()->arrangement = UIGrid::Arrangement::Vertical;
                    content->GetComponent<UIGrid>()->cellHeight = 100;
                }
                for (int i = 0; i < 10; ++i) AddWidget({}, {100, 100}, content); // the layout places them
                if (!barIsFirst) AddBar()->SetValue(amount);
                view->gameObject()->SetActive(true);
                RunFrames(3);
                EXPECT_NEAR(PlaceOf(view).y, (isTable ? 100 : 50) + 800 * amount, 0.01) << barIsFirst << isTable;
            }
        }
    }
}

TEST_F(Scrolling, AListInAStretchingWindowOpensWhereItsBarSaysThoughThatHasStartedBefore) {
    const Ref<UISprite> frame = AddSprite("White", {}, {200, 300});
    for (const float amount : {0.0f, 0.5f}) {
        MakeList(UIScrollView::Movement::Vertical, 10);
        view->gameObject()->SetActive(false);
        AddBar()->SetValue(amount);
        RunFrames();
        view->panel()->SetAnchor(frame->gameObject());
        view->panel()->SetBaseClipRegion({0, 0, 200, 200}); // as it was stored
        view->gameObject()->SetActive(true);
        RunFrames(2);
        EXPECT_NEAR(PlaceOf(view).y, 100 + 700 * amount, 0.01);
    }
}

TEST_F(Scrolling, ABarsHandlerMayScrollAListThatHasNotOpened) {
    MakeList(UIScrollView::Movement::Vertical, 10);
    const Ref<UIScrollBar> bar = AddBar();
    EventDelegate::Add(bar->onChange, [&] { view->SetDragAmount(0, bar->value(), false); });
    view->SetDragAmount(0, 0.5f, false);
    view->MoveRelative({0, 10, 0});
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(view).y, 460, 0.01);
}

TEST_F(Scrolling, AListIsInPlaceThatChangedWhileItsWindowWasClosed) {
    MakeList(UIScrollView::Movement::Vertical, 10);
    const Ref<UIScrollBar> bar = AddBar();
    view->gameObject()->SetActive(false);
    const auto reopen = [&] {
        view->gameObject()->SetActive(true);
        RunFrames(2);
        view->gameObject()->SetActive(false);
    };
    view->MoveRelative({0, 300, 0});
    reopen();
    EXPECT_NEAR(PlaceOf(view).y, 350, 0.01) << "the first opening must not forget a script's jump";

    view->SetDragAmount(0, 1, false);
    reopen();
    view->panel()->SetBaseClipRegion({0, 0, 200, 300});
    reopen();
    EXPECT_NEAR(PlaceOf(view).y, 800, 0.01) << "no gap may open below the last item";

    while (items.Count() > 5) {
        UlmarEngine::Object::DestroyImmediate(items[items.Count() - 1]);
        items.RemoveAt(items.Count() - 1);
    }
    view->RestrictWithinBounds(true);
    reopen();
    EXPECT_NEAR(PlaceOf(view).y, 300, 0.01);
    EXPECT_NEAR(bar->barSize(), 0.6, 0.001);

    const Ref<UIGrid> grid = content->AddComponent<UIGrid>();
    grid->arrangement = UIGrid::Arrangement::Vertical;
    grid->cellHeight = 100;
    grid->keepWithinPanel = true;
    reopen();
    grid->Reposition();
    reopen();
    EXPECT_NEAR(PlaceOf(content).y, 0, 0.01) << "a layout must not take hidden rows for a list without any";
}

TEST_F(Scrolling, BarsAreUpdatedAfterTheContentChangedAtScaleZero) {
    MakeColumn();
    const Ref<UIScrollBar> bar = AddBar();
    const Ref<UIGrid> grid = content->AddComponent<UIGrid>();
    grid->arrangement = UIGrid::Arrangement::Vertical;
    grid->cellHeight = 100;
    grid->hideInactive = true;
    RunFrames(2);
    EXPECT_NEAR(bar->barSize(), 0.2, 1e-4);
    view->transform()->SetLocalScale(Vector3::zero());
    RunFrames(2);
    for (int i = 4; i < 10; ++i) items[i]->SetActive(false);
    grid->Reposition();
    RunFrames(2);
    view->transform()->SetLocalScale(Vector3::one());
    RunFrames(2);
    EXPECT_NEAR(bar->barSize(), 0.5, 1e-4);
}

// --- Grids and tables

TEST_F(Scrolling, RecycledItemsThatAreAnchoredOnAllSidesStandSideBySide) {
    MakeList(UIScrollView::Movement::Horizontal, 3);
    for (const Ref<GameObject>& item : items) {
        const Ref<UIWidget> widget = item->GetComponent<UIWidget>();
        widget->updateAnchors = UIRect::AnchorUpdate::OnEnable;
        widget->SetAnchor(view->gameObject(), 50, 0, -50, 0);
    }
    content->AddComponent<UIWrapContent>();
    RunFrames(2);
    for (const int i : {0, 1, 2}) EXPECT_EQ(PlaceOf(items[i]).x, i == 2 ? -100 : i * 100);
}
