/*
 * Scrolls lists in which a few objects are reused for many items, and checks which item each
 * object shows and where the list stops. The fixture supplies the view, its content and the items;
 * the tests add UIWrapContent and set its limits before the first frames. Rows are 100 apart and,
 * unless a test changes it, the window is 200 high. Vertical lists count downwards, from item 0 at
 * the top to minIndex at the end.
 */
#include "Tests/ToolkitControls/ScrollingTest.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Scrolling/UIWrapContent.h"
#include <map>

TEST_F(Scrolling, SixRecycledRowsShowTwentyItemsAndStopAtTheEnds) {
    MakeList(UIScrollView::Movement::Vertical, 6);
    const Ref<UIWrapContent> wrap = content->AddComponent<UIWrapContent>();
    wrap->minIndex = -19;
    std::map<int, int> filled;
    // wrapIndex tells which object is reused and realIndex which item it shall show. The map is
    // keyed by item, so its size counts distinct items however often they are filled.
    wrap->onInitializeItem = [&](const Ref<GameObject>& go, int wrapIndex, int realIndex) {
        EXPECT_EQ(go, items[wrapIndex]);
        filled[realIndex] = wrapIndex;
        SpriteOf(go)->SetSpriteName(realIndex == -19 ? "Red" : "White");
    };
    RunFrames(2);
    EXPECT_TRUE(items[1]->activeSelf());
    EXPECT_FALSE(items[3]->activeSelf()) << "rows outside the view must be inactive";

    // Twelve swipes of 180 pixels cover 2160, more than the 1800 between both ends, and the wait
    // lets the view settle. It begins at 50, so 20 rows less the window end at 50 + 2000 - 200 =
    // 1850.
    for (int i = 0; i < 12; ++i) LiftFinger(Swipe({0, -90}, {0, 90}));
    RunSeconds(3);
    EXPECT_EQ(filled.begin()->first, -19);
    EXPECT_EQ(filled.size(), 20u);
    EXPECT_NEAR(PlaceOf(view).y, 1850, 0.5);
    EXPECT_EQ(GetColorAt({0, -98}), 0xFF0000FF);

    // A destroyed row must not disturb the others. Equal limits mean no limits, so the list now
    // runs past -19 and the view is no longer held within its bounds.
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
    // The first pass resets the view with the rows still in their scrolled places, the second puts
    // them in order first. Just the second has to end at the first item, at 50.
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
    // Four items for six rows: the end lies at 50 + 400 - 200 = 250, and at 150 after one is
    // removed.
    wrap->minIndex = -3;
    wrap->onInitializeItem = [&](const Ref<GameObject>&, int, int index) { EXPECT_GE(index, wrap->minIndex); };
    // Runs inside the tap on the row that is being removed. The rows must be laid out for the new
    // limit before the view is pulled back to them.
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
    // The window is closed in two ways, by deactivation and by a scale of zero. In both, the rows
    // are refilled while it cannot be seen.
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
            // A single frame is allowed, so the right rows must be there as soon as the window
            // opens. Rank 7 gives 50 + 700 = 750.
            RunFrames(1);
            EXPECT_NEAR(PlaceOf(view).y, 50 + ownRank * 100, 0.01) << growsFromNothing;
            EXPECT_EQ(GetColorAt({0, 50}), 0xFFFFFFFF) << growsFromNothing;
        }
    }
}

TEST_F(Scrolling, RecycledRowsFillARegionThatIsOffCentreAlsoAfterAJump) {
    MakeList(UIScrollView::Movement::Vertical, 6);
    // The window now reaches from -200 to 0, so rows must be placed around its middle at -100.
    view->panel()->SetBaseClipRegion({0, -100, 200, 200});
    content->AddComponent<UIWrapContent>();
    RunFrames(2);
    // Six rows cover 600 pixels, so a jump of 2000 carries them past more than one whole round at
    // once.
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
    // Such anchors are applied whenever the row is enabled, which recycling does. The row must
    // match the region's width of 160 and its middle at 30.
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
    // The finger stays down, so the place comes from the dragging alone.
    Swipe({0, -90}, {0, 90});
    EXPECT_NEAR(PlaceOf(view).y, 170, 0.01);
}

TEST_F(Scrolling, RecycledItemsThatAreAnchoredOnAllSidesStandSideBySide) {
    MakeList(UIScrollView::Movement::Horizontal, 3);
    for (const Ref<GameObject>& item : items) {
        const Ref<UIWidget> widget = item->GetComponent<UIWidget>();
        widget->updateAnchors = UIRect::AnchorUpdate::OnEnable;
        // These anchors would put each item in the middle of the window, so the wrapping has to
        // place them afterwards.
        widget->SetAnchor(view->gameObject(), 50, 0, -50, 0);
    }
    content->AddComponent<UIWrapContent>();
    RunFrames(2);
    // Three items cover 300. The third, at 200, is more than half of that from the middle and
    // moves to 200 - 300 = -100.
    for (const int i : {0, 1, 2}) EXPECT_EQ(PlaceOf(items[i]).x, i == 2 ? -100 : i * 100);
}
