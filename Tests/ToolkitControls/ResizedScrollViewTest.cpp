/*
 * Resizes the window of a scroll view and checks that what was in sight stays there. The tests
 * change the clip region or a frame it is anchored to, run frames so that view and layout react,
 * and compare places or corners. What has to survive is mostly the drag amount, the share of the
 * hidden height that lies above the window, even while the content fits and there is nothing to
 * scroll.
 */
#include "Tests/ToolkitControls/ScrollingTest.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Scrolling/SpringPanel.h"
#include "Toolkit/Scrolling/UIScrollView.h"

TEST_F(Scrolling, TheContentOfAnAnchoredWindowIsInPlaceWhenItOpensAndWhenTheDeviceIsTurned) {
    const Ref<UISprite> frame = AddSprite("White", {}, {200, 300});
    MakeList(UIScrollView::Movement::Vertical, 10);
    view->gameObject()->SetActive(false);
    view->panel()->SetAnchor(frame->gameObject());
    view->panel()->SetBaseClipRegion({0, 0, 200, 100}); // as it was stored for another screen
    view->gameObject()->SetActive(true);
    view->SetDragAmount(0, 0.5f, false);
    // The content's middle lies at -450, so 450 is right for whatever height the anchors give.
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(view).y, 450, 0.01) << "the middle of the content must be in the middle of the window";
    view->ResetPosition();
    EXPECT_NEAR(PlaceOf(view).y, 100, 0.01);
    for (const int height : {100, 300}) {
        frame->SetHeight(height);
        RunFrames(2);
        // The first row's upper edge is at 50 and the window's at height / 2, so the start is 0,
        // then 100.
        EXPECT_NEAR(PlaceOf(view).y, height / 2 - 50, 0.01);
    }

    view->SetDragAmount(0, 1, false);
    frame->SetHeight(320);
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(view).y, 950 - 160, 0.01) << "no gap may open below the last item";
}

TEST_F(Scrolling, TheContentIsBackInItsPlaceWhenADrawerHasOpenedAndSlowlyClosed) {
    MakeList(UIScrollView::Movement::Vertical, 3);
    // The window grows to the height of the three rows, which leaves y = 150 - 50. The missing
    // 0.0001 must count as rounding and not as something to scroll.
    const auto open = [&] {
        view->panel()->SetBaseClipRegion({0, 0, 200, 299.9999f}); // anchors are no more exact
        RunFrames();
        EXPECT_NEAR(PlaceOf(view).y, 100, 0.01);
    };
    const auto close = [&] {
        // A float holds steps of 0.5 exactly, so the last pass has a height of 200.
        for (float height = 300; height >= 200; height -= 0.5f) {
            view->panel()->SetBaseClipRegion({0, 0, 200, height});
            RunFrames();
        }
    };
    for (const float amount : {0.0f, 0.5f, 1.0f}) {
        view->SetDragAmount(0, amount, false);
        open();
        close();
        // At 200 there are 300 - 200 = 100 to scroll again, so the amounts give 50, 100 and 150.
        EXPECT_NEAR(PlaceOf(view).y, 50 + 100 * amount, 0.01);
    }
    open();
    // The last amount was 1; if it outlived the reset, closing would end at 150.
    view->ResetPosition();
    close();
    EXPECT_NEAR(PlaceOf(view).y, 50, 0.01) << "the place from before the reset must be forgotten";

    SpringPanel::Begin(view->gameObject(), {0, 90, 0}, 8);
    for (const float height : {210, 220}) {
        // A centre at 100 - height / 2 leaves the upper edge at 100. Resizing while the spring
        // runs must neither stop it nor shift its target.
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
        // Without a bar, the view has to keep the amount by itself.
        if (!hasBar) view->verticalScrollBar = nullptr;
        for (const float amount : {0.0f, 0.3f, 1.0f}) {
            view->SetDragAmount(0, amount, false);
            for (float height = 200; height <= 260; ++height) {
                view->panel()->SetBaseClipRegion({0, 0, 200, height});
                RunFrames();
            }
            // At 260 the start is 130 - 50 = 80 and 740 can be scrolled, so 0.3 gives 80 + 222 =
            // 302.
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
        // The rows end at -250, which meets the lower edge at y = 150 for 200 and at 50 for 400,
        // where 100 stay empty above them.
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
    // The sides are anchored and the height is left to the text, so a new width changes the page's
    // height.
    label->leftAnchor.target = label->rightAnchor.target = frame->transform();
    RunFrames(2);
    // Works out the amount from the corners, 0 at the bottom and 1 at the top. The page must be
    // taller than the window, or the divisor could be zero.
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
    // Scrolled to the end first, so that shorter rows would leave a gap if the view stayed where
    // it was.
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
    // The table had this row at y = -150 as well, so x = 30 is what a needless new layout would
    // undo.
    items[1]->transform()->SetLocalPosition({30, -150, 0});
    view->panel()->SetBaseClipRegion({0, 0, 200, 300});
    RunFrames();
    EXPECT_EQ(PlaceOf(items[1]), Vector3(30, -150, 0));
}
