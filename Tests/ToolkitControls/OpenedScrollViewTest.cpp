/*
 * Checks where a scrolled list stands after its window opens, when scripts, bars, layouts or
 * anchors acted on it before. A test changes the list while it is inactive, at scale zero or
 * before its first frame, opens it, runs frames and compares the view's y with a worked number.
 * With rows of 100, the first centred on the content's origin, and a window of height h around
 * zero, the start is at h / 2 - 50 and the end lies the content's height minus h further on. Ten
 * rows in a window of 200 run from 50 to 850.
 */
#include "Tests/ToolkitControls/ScrollingTest.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Scrolling/SpringPanel.h"
#include "Toolkit/Scrolling/UICenterOnChild.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Scrolling/UIWrapContent.h"

TEST_F(Scrolling, APageWhoseHeightFollowsFromItsAnchorsOpensAtItsEnd) {
    MakeList(UIScrollView::Movement::Vertical, 1);
    view->gameObject()->SetActive(false);
    const Ref<UIWidget> page = items[0]->GetComponent<UIWidget>();
    const Ref<Transform> window = AddWidget({}, {200, 200})->transform();
    page->topAnchor.Set(window, 1, 0);
    page->bottomAnchor.Set(window, 1, -900);
    RunFrames(2);
    view->gameObject()->SetActive(true);
    // Set before the active list has run a frame, so the view must already reckon with the height
    // that the anchors give: 900, which leaves 900 - 200 = 700 to scroll.
    view->SetDragAmount(0, 1, false);
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(view).y, 700, 0.01);
}

TEST_F(Scrolling, AListLooksTheSameInAWindowThatGrewFromScaleZero) {
    // The order matters: the comparison with kCentred below also has to cover kCentredByScript.
    enum Kind { kReset, kScrolledByItsBar, kScrolledByScript, kRecycled, kCentred, kCentredByScript };
    // Opens a new window at the given scale, brings it to scale one and returns the state it
    // settles in. The run from scale one serves as the expected result for the run from zero, so
    // no place is worked out by hand.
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
        // Recycling may switch rows off; -1 marks these, so a row hidden in just one of the two
        // runs shows up as a difference.
        for (const Ref<Transform>& row : *list->transform())
            state.push_back(row->gameObject()->activeSelf() ? PlaceOf(row).y : -1);
        window->gameObject()->SetActive(false);
        return state;
    };
    for (const Kind kind : {kReset, kScrolledByItsBar, kScrolledByScript, kRecycled, kCentred, kCentredByScript})
        EXPECT_THAT(open(0, kind), testing::Pointwise(testing::FloatNear(0.01f), open(1, kind))) << kind;
}

TEST_F(Scrolling, AWindowOpensWhereItsScriptsScrolledTheList) {
    // These values index expected[] below, so both must keep the same order.
    enum Kind { kToItsEnd, kByADistance, kBySpring, kToAChild };
    for (const Kind kind : {kToItsEnd, kByADistance, kBySpring, kToAChild}) {
        const Ref<GameObject> window = AddObject();
        window->SetActive(false);
        // The fixture's items outlive a round; left in, items[3] and items[6] could be rows of an
        // earlier window.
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
            // The reset lets the distance start from 50 at both openings: 350, then 650 rather
            // than 950. A spring's target is absolute, so its result lacks the 50.
            if (kind == kByADistance || kind == kBySpring) view->ResetPosition();
            if (kind == kByADistance) view->MoveRelative({0, 300 * opening, 0});
            if (kind == kBySpring) SpringPanel::Begin(view->gameObject(), {0, 300 * opening, 0}, 8);
            window->SetActive(true);
            RunSeconds(2);
            // At the first opening the added row lies at -1000 and ends at -1050; to meet the
            // window's lower edge at -100 the view goes to 950. Centring items[3], which lies at
            // -300, takes y = 300, and items[6] takes 600.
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
                // The grid centres the first row on the content's origin while the table puts its
                // upper edge there, hence 50 or 100 as the start.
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
        // The anchors stretch the window from 200 to 300, so its upper edge is at 150 and 1000 -
        // 300 = 700 can be scrolled. Amount 0 gives 100, where the stored height would give 50.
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
    // Half of 800 from 50 gives 450, and the move adds 10. A handler run with an outdated bar
    // value would undo one or both.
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
    // The list stood at 850. In the taller window the last row's lower edge, -950, has to meet
    // -150, hence 800.
    EXPECT_NEAR(PlaceOf(view).y, 800, 0.01) << "no gap may open below the last item";

    while (items.Count() > 5) {
        UlmarEngine::Object::DestroyImmediate(items[items.Count() - 1]);
        items.RemoveAt(items.Count() - 1);
    }
    view->RestrictWithinBounds(true);
    reopen();
    // Five rows end at -450, which meets the window's lower edge, -150, at y = 300; the bar shows
    // 300 / 500 = 0.6.
    EXPECT_NEAR(PlaceOf(view).y, 300, 0.01);
    EXPECT_NEAR(bar->barSize(), 0.6, 0.001);

    const Ref<UIGrid> grid = content->AddComponent<UIGrid>();
    grid->arrangement = UIGrid::Arrangement::Vertical;
    grid->cellHeight = 100;
    grid->keepWithinPanel = true;
    // Gives the grid a chance to start, so that the Reposition after it is a layout made while the
    // rows are hidden.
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
    // Four of ten rows are left in the layout, so the content shrinks from 1000 to 400 and the bar
    // grows to 200 / 400.
    EXPECT_NEAR(bar->barSize(), 0.5, 1e-4);
}
