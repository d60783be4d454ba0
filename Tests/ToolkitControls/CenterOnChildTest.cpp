#include "Tests/ToolkitControls/ScrollingTest.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Scrolling/SpringPanel.h"
#include "Toolkit/Scrolling/UICenterOnChild.h"
#include "Toolkit/Scrolling/UICenterOnClick.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Scrolling/UIWrapContent.h"
#include "Toolkit/Tweens/TweenScale.h"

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

TEST_F(Scrolling, AShortSwipeTurnsThePageOfTwoRowsByItsLengthAcrossTheScreen) {
    MakeList(UIScrollView::Movement::Horizontal, 4);
    for (int i = 0; i < 4; ++i) items[i]->transform()->SetLocalPosition({i % 2 * 100.f, i / 2 * -100.f, 0});
    const Ref<UICenterOnChild> centring = content->AddComponent<UICenterOnChild>();
    centring->nextPageThreshold = 30;
    for (const auto& [swipe, page] : {std::pair{Vector2(0, 45), 0}, {{-35, 0}, 1}}) {
        RunSeconds(1);
        LiftAtRest(Swipe({}, swipe));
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
