/*
 * Runs grids and tables in small scenes and compares the local positions of their children with
 * places worked out by hand. Make() adds a layout with its widgets and notes their transforms in
 * children; GetPlaces() reads them in that order, however the layout sorts them. Reposition() lays
 * out at once, SetRepositionNow(true) leaves it to the frames that run next, so the RunFrames and
 * RunSeconds calls decide what has happened before a check.
 */
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Tweens/TweenScale.h"

struct Arranging : ControlsWorld {
    // The widgets start on top of each other at the origin, so other places come from the layout.
    // A further call appends to children, which is why some tests clear the list in between.
    template <class T> Ref<T> Make(std::initializer_list<Vector2> sizes) {
        const Ref<T> layout = Add<T>();
        for (const Vector2& size : sizes) children.Add(AddWidget({}, size, layout->gameObject())->transform());
        return layout;
    }
    std::vector<Vector2> GetPlaces() const {
        std::vector<Vector2> places;
        for (const Ref<Transform>& child : children) places.push_back(PlaceOf(child));
        return places;
    }
    using Places = std::vector<Vector2>;
    List<Ref<Transform>> children;
};

TEST_F(Arranging, AGridFillsLinesSortsAndAlignsToItsPivot) {
    const Ref<UIGrid> grid = Make<UIGrid>({{9, 9}, {9, 9}, {9, 9}, {9, 9}});
    grid->cellWidth = 100;
    grid->cellHeight = 50;
    grid->maxPerLine = 3;
    grid->animateSmoothly = true;
    grid->onReposition = Logger("layout");
    RunFrames();
    EXPECT_EQ(GetPlaces(), Places({{0, 0}, {100, 0}, {200, 0}, {0, -50}})) << "the first layout must not be animated";

    grid->pivot = UIWidget::Pivot::Center;
    grid->SetRepositionNow(true);
    grid->SetRepositionNow(true);
    RunSeconds(1);
    // The cells reach from (0, 0) to (200, -50), so centring moves them by (-100, 25). The two
    // requests above give one layout, the second in the log.
    EXPECT_EQ(GetPlaces(), Places({{-100, 25}, {0, 25}, {100, 25}, {-100, -25}}));
    EXPECT_THAT(log, ElementsAre("layout", "layout"));

    // The springs have come to rest and are disabled.
    grid->animateSmoothly = false;
    grid->arrangement = UIGrid::Arrangement::Vertical;
    grid->sorting = UIGrid::Sorting::Alphabetic;
    grid->hideInactive = true;
    // Names the children d, c, b and a, so the last one comes first. Three fit in a column, so
    // children[0] starts the second column at (100, 0), which centring turns into (50, 50).
    for (int i = 0; i < 4; ++i) children[i]->SetName(String(char16_t(u'd' - i)));
    grid->Reposition();
    EXPECT_EQ(GetPlaces(), Places({{50, 50}, {-50, -50}, {-50, 0}, {-50, 50}}));
    children[3]->gameObject()->SetActive(false);
    EXPECT_EQ(grid->GetChild(0), children[2]);
    EXPECT_FALSE(grid->GetChild(3));
}

TEST_F(Arranging, ACardIsInItsCellInTheFrameOfTheClickThatAddsIt) {
    const Ref<UIGrid> grid = Make<UIGrid>({{9, 9}});
    EventDelegate::Add(AddControl<UIButton>({0, 100})->onClick, [&] {
        // The new widget starts at the origin, on top of the first card, and would be seen there
        // if the layout came a frame late.
        children.Add(AddWidget({}, {9, 9}, grid->gameObject())->transform());
        grid->SetRepositionNow(true);
    });
    RunFrames(2);
    Tap({0, 100});
    EXPECT_EQ(GetPlaces(), Places({{0, 0}, {200, 0}}));
}

TEST_F(Arranging, AGridAddsAndRemovesChildrenAndStaysInsideItsPanel) {
    const Ref<UIGrid> grid = Make<UIGrid>({{10, 10}, {10, 10}});
    grid->cellWidth = 50;
    grid->sorting = UIGrid::Sorting::Horizontal;
    RunFrames();
    children.Add(AddWidget({-200, 30}, {10, 10})->transform());
    grid->AddChild(children[2]);
    EXPECT_EQ(GetPlaces(), Places({{50, 0}, {100, 0}, {0, 0}}));
    EXPECT_TRUE(grid->RemoveChild(children[0]));
    EXPECT_FALSE(grid->RemoveChild(root->transform()));
    // The removed child stays at 50, and the one after it closes up to the same place.
    EXPECT_EQ(GetPlaces(), Places({{50, 0}, {50, 0}, {0, 0}}));

    const Ref<UIPanel> window = AddClipPanel({}, {200, 200});
    const Ref<UIGrid> cornered = Add<UIGrid>({170, 0}, window->gameObject());
    AddWidget({}, {10, 10}, cornered->gameObject());
    cornered->keepWithinPanel = true;
    cornered->onReposition = Logger("layout");
    window->transform()->SetLocalScale({}); // it grows from nothing
    RunFrames(5);
    EXPECT_THAT(log, ElementsAre("layout")) << "a closed window isn't laid out in every frame";
    window->transform()->SetLocalScale(Vector3::one());
    RunFrames(2);
    // The child's right edge is at 170 + 5 = 175 and the panel ends at 100, so the grid moves by
    // -75. This has to wait until the window has a size again.
    EXPECT_EQ(PlaceOf(cornered), Vector3(95, 0, 0)) << "the child must end at the panel's edge";
}

TEST_F(Arranging, RowsThatGlideTogetherLeaveNoGapAtTheEndOfTheirList) {
    const Ref<UIGrid> grid = Make<UIGrid>({{100, 100}, {100, 100}, {100, 100}});
    grid->arrangement = UIGrid::Arrangement::Vertical;
    grid->cellHeight = 100;
    grid->animateSmoothly = grid->keepWithinPanel = true;
    grid->transform()->SetParent(AddClipPanel({}, {100, 100})->transform());
    grid->transform()->SetLocalPosition({0, 200, 0}); // it is scrolled to its end
    RunFrames(2);
    Object::Destroy(children[1]->gameObject());
    grid->SetRepositionNow(true);
    RunSeconds(1);
    // The last row's cell rises from -200 to -100, so the grid has to come down to 100. When the
    // glide starts, that row is still in view at 200 - 200 = 0; measured there, nothing would move
    // and a gap would open later.
    EXPECT_EQ(PlaceOf(grid).y, 100);
    EXPECT_EQ(PlaceOf(children[2]).y, -100);
}

TEST_F(Arranging, ACardThatIsPlayedWhileItsHandClosesUpStaysOnTheTable) {
    const Ref<UIGrid> hand = Make<UIGrid>({{50, 50}, {50, 50}, {50, 50}, {50, 50}});
    hand->cellWidth = 60;
    hand->animateSmoothly = true;
    RunFrames(2);
    const Ref<Transform> table = AddObject({0, 100})->transform();
    // Card 3 is taken while it still glides to its new cell at 120. Its spring must stop then, or
    // it would pull the card along the table.
    for (const int card : {0, 3}) {
        children[card]->SetParent(table);
        children[card]->SetLocalPosition(Vector3{});
        hand->SetRepositionNow(true);
        RunSeconds(0.1);
    }
    RunSeconds(1);
    EXPECT_EQ(GetPlaces(), Places({{0, 0}, {0, 0}, {60, 0}, {0, 0}}));
}

TEST_F(Arranging, ATableMakesRoomForAGroupWhoseRowsStillGlideToTheirPlaces) {
    const Ref<UITable> table = Add<UITable>();
    table->columns = 1;
    const Ref<UIGrid> group = Add<UIGrid>({}, table->gameObject());
    group->arrangement = UIGrid::Arrangement::Vertical;
    group->cellHeight = 20;
    group->animateSmoothly = true;
    group->onReposition = [&] { table->Reposition(); };
    AddWidget({}, {100, 20}, group->gameObject());
    const Ref<UIWidget> below = AddWidget({}, {100, 20}, table->gameObject());
    RunFrames(2);
    AddWidget({0, 100}, {100, 20}, group->gameObject()); // dropped from above
    group->SetRepositionNow(true);
    RunSeconds(1);
    // The group's two cells reach from 10 to -30 around its origin, so the group is at -10 and the
    // next centre at -40 - 10. The new row is still far above when the callback lays out the
    // table, so its cell has to count, not its present place.
    EXPECT_EQ(PlaceOf(group).y, -10);
    EXPECT_EQ(PlaceOf(below).y, -50);
}

TEST_F(Arranging, CardsStayInTheirCellsWhenOneLeavesTheGridAndComesBackAtOnce) {
    const Ref<UIGrid> grid = Make<UIGrid>({{9, 9}, {9, 9}, {9, 9}});
    grid->animateSmoothly = true;
    RunFrames(2);
    // Sends the other cards off to 0 and 200. The next call has to turn them back, although they
    // haven't left their old places yet.
    grid->RemoveChild(children[0]);
    grid->AddChild(children[0]);
    RunSeconds(2);
    EXPECT_EQ(GetPlaces(), Places({{0, 0}, {200, 0}, {400, 0}}));
}

TEST_F(Arranging, RepeatedSnappingWithAPivotDoesNotDrift) {
    const Ref<UIGrid> grid = Make<UIGrid>({{9, 9}, {9, 9}});
    grid->arrangement = UIGrid::Arrangement::CellSnap;
    // A width of zero leaves x unsnapped, so 13 stays. y = -70 snaps to -50, and the bottom pivot
    // then lifts both children by 50. The next layout has to take that lift into account, or it
    // would add it again.
    grid->cellWidth = 0;
    grid->cellHeight = 50;
    grid->pivot = UIWidget::Pivot::Bottom;
    children[1]->SetLocalPosition({13, -70, 0});
    for (int layout = 0; layout < 3; ++layout) {
        grid->Reposition();
        EXPECT_EQ(GetPlaces(), Places({{0, 50}, {13, 0}}));
    }
}

TEST_F(Arranging, HiddenChildrenKeepTheirPlaceAmongTheOthers) {
    const auto hideAndShow = [this](const auto& layout) {
        layout->pivot = UIWidget::Pivot::Center;
        layout->hideInactive = true;
        layout->sorting = UIGrid::Sorting::Horizontal;
        for (int i = 0; i < 3; ++i) children[i]->SetLocalPosition({float(i), 0, 0});
        layout->Reposition();
        const Places whole = GetPlaces();
        children[2]->gameObject()->SetActive(false);
        // The two children left are centred anew on their own. The hidden one has to keep its turn
        // in the order all the same.
        for (int i = 0; i < 4; ++i) layout->Reposition();
        children[2]->gameObject()->SetActive(true);
        layout->Reposition();
        EXPECT_EQ(GetPlaces(), whole);

        RunFrames();
        layout->gameObject()->SetActive(false); // as in a closed window whose rows change
        // A shift of 1 doesn't change the order by x. The layout has to undo it once the object is
        // active again.
        children[1]->SetLocalPosition(children[1]->localPosition() + Vector3{1, 5, 0});
        layout->Reposition();
        layout->gameObject()->SetActive(true);
        RunFrames();
        EXPECT_EQ(GetPlaces(), whole);
        children.Clear();
    };
    hideAndShow(Make<UIGrid>({{9, 9}, {9, 9}, {9, 9}}));
    hideAndShow(Make<UITable>({{20, 20}, {20, 20}, {20, 20}}));
}

TEST_F(Arranging, AChildThatHasJustBeenDestroyedLeavesNoHole) {
    const auto destroyFirst = [this](const auto& layout) {
        layout->Reposition();
        const Places whole = GetPlaces();
        UlmarEngine::Object::Destroy(children[0]->gameObject());
        // No frame runs after the destruction, so the layout itself has to pass over the child.
        layout->Reposition();
        EXPECT_EQ(Vector2(PlaceOf(children[1])), whole[0]);
        children.Clear();
    };
    destroyFirst(Make<UIGrid>({{9, 9}, {9, 9}}));
    destroyFirst(Make<UITable>({{20, 20}, {20, 20}}));
}

TEST_F(Arranging, ATableMakesRoomForWhatIsAnchoredToARowThatHasJustGrown) {
    const Ref<UITable> table = Make<UITable>({{40, 40}, {40, 40}});
    table->columns = 1;
    const Ref<UIWidget> row = children[0]->GetComponent<UIWidget>();
    AddWidget({}, {10, 10}, row->gameObject())->SetAnchor(row->gameObject(), -10, -10, 10, 10);
    RunFrames();
    row->SetHeight(80);
    table->Reposition();
    // The anchored widget sticks out by 10 on each side, so the row takes 80 + 20 = 100 and the
    // next centre is at -120. With the widget still at its old height of 60, it would be at -100.
    EXPECT_EQ(PlaceOf(children[1]), Vector3(20, -120, 0));
}

TEST_F(Arranging, ATableFollowsRowsThatGetAnotherHeightAsTheDeviceIsTurnedAlsoOnAHiddenPage) {
    const Ref<UITable> tables[] = {Make<UITable>({{480, 48}, {480, 48}}), Make<UITable>({{480, 48}, {480, 48}})};
    for (const Ref<Transform>& child : children) {
        const Ref<UIWidget> row = child->GetComponent<UIWidget>();
        row->keepAspectRatio = UIWidget::AspectRatioSource::BasedOnWidth;
        row->aspectRatio = 10;
        row->leftAnchor.target = row->rightAnchor.target = root->transform();
    }
    for (const Ref<UITable>& table : tables) table->columns = 1;
    RunFrames(2);
    tables[1]->gameObject()->SetActive(false);
    SetRenderingSize(400, 320);
    RunFrames(2);
    tables[1]->gameObject()->SetActive(true);
    RunFrames();
    // A width of 400 makes the rows 40 high, so the second centre is at -40 - 20. children[1] and
    // children[3] are the last rows of the two tables.
    for (const int last : {1, 3}) EXPECT_NEAR(PlaceOf(children[last]).y, -60, 0.001);
}

TEST_F(Arranging, ATableInATableFollowsAsTheDeviceIsTurned) {
    const Ref<UITable> outer = Make<UITable>({{480, 48}, {480, 48}});
    outer->columns = 1;
    const Ref<UITable> inner = Add<UITable>({}, outer->gameObject());
    inner->transform()->SetAsFirstSibling();
    const Ref<UIWidget> row = AddWidget({}, {480, 48}, inner->gameObject());
    row->keepAspectRatio = UIWidget::AspectRatioSource::BasedOnWidth;
    row->aspectRatio = 10;
    row->leftAnchor.target = row->rightAnchor.target = root->transform();
    RunFrames(2);
    SetRenderingSize(400, 320);
    RunFrames(2);
    // The inner table shrinks to 40, while children[0] has no anchors and keeps its height of 48,
    // half of which is 24.
    EXPECT_NEAR(PlaceOf(children[0]).y, -40 - 24, 0.001);
}

TEST_F(Arranging, ARowThatIsHiddenForAWhileKeepsItsPlaceWhenTheDeviceIsTurned) {
    Make<UITable>({{40, 40}, {40, 40}, {40, 40}})->columns = 1;
    RunFrames(2);
    const Places whole = GetPlaces();
    children[1]->gameObject()->SetActive(false);
    SetRenderingSize(400, 320);
    RunFrames(2);
    children[1]->gameObject()->SetActive(true);
    // Checked before another frame runs, so no later layout can put this right: the third row must
    // not have moved up while the second was hidden.
    EXPECT_EQ(GetPlaces(), whole);
}

TEST_F(Arranging, RowsThatAreStretchedOnEnableKeepToTheSidesOfTheirWindow) {
    Make<UITable>({{40, 40}, {40, 40}})->columns = 1;
    for (const Ref<Transform>& child : children) {
        const Ref<UIWidget> row = child->GetComponent<UIWidget>();
        row->updateAnchors = UIRect::AnchorUpdate::OnEnable;
        row->SetAnchor(root->gameObject(), 0, 140, 0, -140); // of a copied row: the table still decides the height
    }
    RunFrames(2);
    EXPECT_EQ(children[0]->GetComponent<UIWidget>()->width(), 480);
    // The rows have the same anchors and would lie on each other. The table decides y, while x
    // stays at the window's middle instead of the 240 that a left edge at 0 would give.
    EXPECT_EQ(GetPlaces(), Places({{0, -20}, {0, -60}}));
}

TEST_F(Arranging, AGridKeepsItsStretchedRowsAtTheSidesOfTheirWindow) {
    const Ref<UIGrid> grid = Make<UIGrid>({{40, 40}, {40, 40}});
    grid->arrangement = UIGrid::Arrangement::Vertical;
    for (const Ref<Transform>& child : children) {
        const Ref<UIWidget> row = child->GetComponent<UIWidget>();
        row->updateAnchors = UIRect::AnchorUpdate::OnEnable;
        row->leftAnchor.Set(root->transform(), 0, 20);
        row->rightAnchor.Set(root->transform(), 1, 0);
    }
    RunFrames(2);
    children[0]->SetLocalPosition({70, 0, 0}); // as after a drag
    grid->Reposition();
    // The rows reach from -240 + 20 to 240, so their middle is at 10. After the drag the grid has
    // to give back this x, not the 0 of its column.
    EXPECT_EQ(GetPlaces(), Places({{10, 0}, {10, -200}}));
}

TEST_F(Arranging, StretchedRowsGlideAllTheWayToTheirCells) {
    const Ref<UIGrid> grid = Make<UIGrid>({{40, 40}, {40, 40}});
    grid->arrangement = UIGrid::Arrangement::Vertical;
    grid->animateSmoothly = true;
    for (const Ref<Transform>& row : children) row->GetComponent<UIWidget>()->leftAnchor.Set(root->transform(), 0, 20);
    RunFrames(2);
    children[1]->SetAsFirstSibling();
    grid->Reposition();
    RunSeconds(2);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(PlaceOf(children[i]).y, i ? 0 : -200);
        // The anchor holds x. A spring that aimed at the column's x as well would not arrive and
        // would stay enabled.
        EXPECT_FALSE(children[i]->GetComponent<SpringPosition>()->enabled());
    }
}

TEST_F(Arranging, RowsThatPopUpOneAfterAnotherHaveTheirPlacesFromTheStart) {
    const Ref<UIPanel> list = AddClipPanel({}, {100, 100});
    const Ref<UIScrollView> view = list->gameObject()->AddComponent<UIScrollView>();
    view->movement = UIScrollView::Movement::Vertical;
    const Ref<UITable> table = Make<UITable>({{40, 40}, {40, 40}, {40, 40}});
    table->columns = 1;
    table->transform()->SetParent(list->transform(), false);
    for (const Ref<Transform>& row : children) {
        row->SetLocalScale(Vector3::zero());
        // The delay keeps the rows at scale zero at first, when they have no height to measure.
        // They have to count with the size they will grow to.
        TweenScale::Begin(row->gameObject(), 0.1f, Vector3::one())->delay = 0.1f;
    }
    RunFrames(2);
    view->ResetPosition();
    EXPECT_EQ(GetPlaces(), Places({{20, -20}, {20, -60}, {20, -100}}));
    // The content begins at 0 and the panel's upper edge is at 50, so showing the top moves the
    // panel up by 50.
    EXPECT_EQ(list->transform()->localPosition().y, 50);
}

TEST_F(Arranging, ATableKeepsTheSameRoomForARowThatPulses) {
    const Ref<UITable> table = Make<UITable>({{40, 40}, {40, 40}});
    table->columns = 1;
    TweenScale::Begin(children[0]->gameObject(), 0.5f, {1.5f, 1.5f, 1})->style = UITweener::Style::PingPong;
    for (int layout = 0; layout < 5; ++layout) {
        RunFrames(7);
        table->Reposition();
        // The row gets the room of its largest scale, 40 * 1.5 = 60, and half of the next row is
        // 20. The layouts meet the pulse at different points and must agree.
        EXPECT_EQ(PlaceOf(children[1]).y, -80);
    }
}

TEST_F(Arranging, ATableMakesNoRoomForAButtonThatGrowsUnderTheHand) {
    const Ref<UITable> table = Make<UITable>({{40, 40}, {40, 40}});
    children[0]->gameObject()->AddComponent<UIButtonScale>();
    RunFrames(2);
    UICamera::Notify(children[0]->gameObject(), "OnPress", true);
    RunSeconds(0.3);
    table->Reposition();
    // The pressed button counts with its normal size of 40, unlike the pulsing row above, which
    // counts with its largest.
    EXPECT_EQ(GetPlaces(), Places({{20, -20}, {60, -20}}));
    table->pivot = UIWidget::Pivot::Center;
    table->Reposition();
    EXPECT_EQ(GetPlaces(), Places({{-20, 0}, {20, 0}}));
}

TEST_F(Arranging, ARowThatIsFilledAfterTheLayoutStillFitsItsBackground) {
    const Ref<UITable> table = Make<UITable>({});
    const Ref<UIWidget> pattern = AddWidget({}, {40, 40});
    const Ref<UIWidget> background = AddWidget({}, {10, 10}, pattern->gameObject());
    background->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    background->SetAnchor(pattern->gameObject());
    RunFrames();
    const Ref<GameObject> row = BrixTools::AddChild(table->gameObject(), pattern->gameObject());
    table->Reposition();
    row->GetComponent<UIWidget>()->SetHeight(80);
    RunFrames();
    const Ref<UIWidget> shown = row->transform()->GetChild(0)->GetComponent<UIWidget>();
    EXPECT_EQ(shown->height(), 80);

    for (const bool isArranged : {false, true}) { // the row is used again
        row->SetActive(false);
        RunFrames();
        row->SetActive(true);
        const int height = isArranged ? 60 : 100;
        row->GetComponent<UIWidget>()->SetHeight(height);
        if (isArranged) table->Reposition();
        // Without a layout the background keeps its old height until a frame runs; a layout
        // updates it at once. The 80 is left from before the loop, so false has to come first.
        EXPECT_EQ(shown->height(), isArranged ? 60 : 80);
        RunFrames();
        EXPECT_EQ(shown->height(), height);
    }
}

TEST_F(Arranging, ATableMakesRoomForAnchoredChildrenAlsoInAWindowThatGrowsFromNothing) {
    // Returns the place of the second row once the window has its full size. With its anchored
    // child the first row takes 70 + 20 = 90, whatever the scale was during the layout.
    const auto layOut = [this](float scale) {
        const Ref<GameObject> window = AddObject();
        const Ref<UITable> table = Add<UITable>({}, window);
        table->columns = 1;
        for (int i = 0; i < 2; ++i) {
            const Ref<GameObject> row = AddWidget({}, {40, 40}, table->gameObject())->gameObject();
            AddWidget({}, {10, 10}, row)->SetAnchor(row, -10, -10, 10, 10);
        }
        window->transform()->SetLocalScale(Vector3::one() * scale);
        RunFrames(2);
        table->GetComponentInChildren<UIWidget>()->SetHeight(70);
        table->SetRepositionNow(true);
        RunFrames(2);
        TweenScale::Begin(window, 0.1f, Vector3::one());
        RunSeconds(0.3);
        return PlaceOf(table->transform()->GetChild(1));
    };
    EXPECT_EQ(layOut(0), layOut(1));
}

TEST_F(Arranging, ATableMeasuresColumnsAndRows) {
    const Ref<UITable> table = Make<UITable>({{20, 10}, {40, 30}, {60, 20}});
    table->columns = 2;
    table->padding = {1, 2};
    table->onReposition = Logger("layout");
    RunFrames(3);
    // With padding the columns are 62 and 42 wide and the rows 34 and 24 high. So the second
    // widget is at x = 62 + 1 + 20 = 83 and the third at y = -(34 + 2 + 10) = -46.
    EXPECT_EQ(GetPlaces(), Places({{11, -7}, {83, -17}, {31, -46}}));
    EXPECT_THAT(log, ElementsAre("layout"));
    table->cellAlignment = UIWidget::Pivot::BottomRight;
    table->Reposition();
    EXPECT_EQ(GetPlaces(), Places({{51, -27}, {83, -17}, {31, -46}}));
    table->direction = UITable::Direction::Up;
    table->Reposition();
    // The rows now go up, but the alignment still means the lower edge: the first widget is at 2 +
    // 5 = 7, not at 27.
    EXPECT_EQ(GetPlaces(), Places({{51, 7}, {83, 17}, {31, 46}}));

    table->direction = UITable::Direction::Down;
    table->columns = 0;
    table->padding = {};
    table->pivot = table->cellAlignment = UIWidget::Pivot::Center;
    table->SetRepositionNow(true);
    RunFrames();
    // With 0 columns the widgets form one row, 20 + 40 + 60 = 120 wide, which starts at -60.
    EXPECT_EQ(GetPlaces(), Places({{-50, 0}, {-20, 0}, {30, 0}}));
}

TEST_F(Arranging, ATableLeavesNoGapsBetweenLabelsAndIconsThatHaveOtherPivots) {
    const Ref<UITable> table = Make<UITable>({{40, 20}, {40, 20}, {40, 20}, {40, 20}});
    table->columns = 2;
    for (const int i : {1, 2}) children[i]->GetComponent<UIWidget>()->SetRawPivot(UIWidget::Pivot::TopLeft);
    RunFrames();
    // A place is that of the pivot: children[1] has its upper left corner at (40, 0), where its
    // cell begins, and children[3] its centre at (60, -30).
    EXPECT_EQ(GetPlaces(), Places({{20, -10}, {40, 0}, {0, -20}, {60, -30}}));
}
