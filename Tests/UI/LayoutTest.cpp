/*
 * Checks the rectangles that layout groups, fitters and the canvas scaler compute. A typical test
 * builds a small hierarchy, changes a property, and calls Settled, which runs the world before it
 * reads the rectangle, because groups place their children during an update. The aspect ratio
 * fitter is the exception: its size is read with no frame in between.
 */
#include "ScriptApi/UI/Layout/AspectRatioFitter.h"
#include "ScriptApi/UI/Layout/CanvasScaler.h"
#include "ScriptApi/UI/Layout/ContentSizeFitter.h"
#include "ScriptApi/UI/Layout/GridLayoutGroup.h"
#include "ScriptApi/UI/Layout/HorizontalLayoutGroup.h"
#include "ScriptApi/UI/Layout/LayoutElement.h"
#include "ScriptApi/UI/Layout/LayoutUtility.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

namespace {
/// A layout element whose height grows as its width shrinks, like wrapped text.
class Paragraph : public LayoutElement {
public:
    static void Describe(Description<Paragraph>& type) { type.Class<LayoutElement>("Paragraph"); }
    float preferredHeight() const override { return 6000 / GetComponent<RectTransform>()->rect().width; }
    int32_t layoutPriority() const override { return 0; }
};

struct Layout : testing::Test {
    CanvasWorld world;

    // A width of -1 asks for nothing, so a child given only a minimum of 100 is laid out 100 wide.
    Ref<LayoutElement> AddChild(const Ref<Component>& group, float minWidth = -1, float preferredWidth = -1) {
        const auto child = world.Add<LayoutElement>({0, 0, 1, 1}, group);
        child->SetMinWidth(minWidth);
        child->SetPreferredWidth(preferredWidth);
        return child;
    }
    Rect Settled(const Ref<Component>& element) {
        world.RunFrames();
        return GetWorldRect(element);
    }
};
} // namespace

TEST_F(Layout, HighestPriorityThenLargestValueWins) {
    const auto paragraph = world.Add<Paragraph>({0, 0, 100, 10});
    const auto one = AddTo<LayoutElement>(paragraph), other = AddTo<LayoutElement>(paragraph);
    const auto rect = RectOf(paragraph);
    // The added elements ask for no height yet, so the paragraph's 6000 / 100 = 60 counts. Once
    // they do, their higher priority beats its larger value, and the larger of the two wins.
    EXPECT_EQ(LayoutUtility::GetPreferredHeight(rect), 60);
    one->SetPreferredHeight(20);
    other->SetPreferredHeight(10);
    EXPECT_EQ(LayoutUtility::GetPreferredHeight(rect), 20);
    one->SetEnabled(false);
    EXPECT_EQ(LayoutUtility::GetPreferredHeight(rect), 10);
    paragraph->SetMinHeight(15);
    // The preferred height never falls below the minimum: the larger of 10 and 15 is taken.
    EXPECT_EQ(LayoutUtility::GetPreferredHeight(rect), 15);
    EXPECT_EQ(LayoutUtility::GetFlexibleWidth(rect), 0);
}

TEST_F(Layout, ARowDistributesItsWidth) {
    const auto row = world.Add<HorizontalLayoutGroup>({0, 0, 0, 0});
    row->SetPadding(New<RectOffset>(4, 6, 1, 2));
    row->SetSpacing(10);
    AddChild(row, 10, 50);
    AddChild(row, 500, 500)->SetIgnoreLayout(true);
    AddChild(row, 500, 500)->gameObject()->SetActive(false);
    const auto last = AddChild(row, 10, 50);
    last->SetPreferredHeight(7);
    RectOf(row)->SetPivot({0, 0});
    const struct {
        float width;
        bool expands;
        TextAnchor alignment;
        Rect last;
    } cases[] = {{20, false, TextAnchor::UpperLeft, {24, 22, 10, 7}},
                 {80, false, TextAnchor::LowerLeft, {44, 2, 30, 7}},
                 {220, false, TextAnchor::MiddleCenter, {114, 12, 50, 7}},
                 {220, false, TextAnchor::UpperRight, {164, 22, 50, 7}},
                 {220, true, TextAnchor::UpperRight, {114, 2, 100, 27}}};
    // The two children that count need 40 at least and 120 at best, with padding and spacing.
    // Width 80 is halfway, so each gets 30 and the last starts at 4 + 30 + 10 = 44. At 220 the
    // spare 100 shifts the block by alignment, or widens each child by 50 when they expand.
    for (const auto& each : cases) {
        RectOf(row)->SetSizeDelta({each.width, 30});
        row->SetChildForceExpandWidth(each.expands);
        row->SetChildForceExpandHeight(each.expands);
        row->SetChildAlignment(each.alignment);
        EXPECT_EQ(Settled(last), each.last);
    }
}

TEST_F(Layout, FollowsTheOrderOfItsChildren) {
    const auto column = world.Add<VerticalLayoutGroup>({0, 0, 100, 100});
    const auto first = world.AddRect({}, column), last = world.AddRect({}, column);
    EXPECT_EQ(Settled(last), (Rect{0, 0, 100, 50}));
    // Reordering siblings alone must trigger a new layout, with no size or property changed.
    last->SetAsFirstSibling();
    EXPECT_EQ(Settled(last), (Rect{0, 50, 100, 50}));
    EXPECT_EQ(Settled(first), (Rect{0, 0, 100, 50}));
}

TEST_F(Layout, LeavesNoRoomForChildrenThatAScriptHasDestroyed) {
    const auto grid = world.Add<GridLayoutGroup>({0, 0, 100, 100});
    const auto old = world.AddImage({}, Color::white(), grid);
    grid->SetCellSize({100, 10});
    world.RunFrames();
    Object::Destroy(old->gameObject());
    const auto row = world.AddImage({}, Color::white(), grid);
    // Destroy takes effect at the end of the frame, so the old image still exists during this
    // update. Counting it would make the height 20 and push the new one down to y = 80.
    Canvas::ForceUpdateCanvases();
    EXPECT_EQ(grid->preferredHeight(), 10);
    EXPECT_EQ(GetWorldRect(row), (Rect{0, 90, 100, 10}));
}

TEST_F(Layout, AllWidthsAreSettledBeforeAnyHeight) {
    const auto row = world.Add<HorizontalLayoutGroup>({0, 0, 300, 0});
    RectOf(row)->SetPivot({0.5f, 0});
    AddTo<ContentSizeFitter>(row)->SetVerticalFit(ContentSizeFitter::FitMode::PreferredSize);
    row->SetChildForceExpandWidth(false);
    const auto margin = AddChild(row, 100);
    const auto column = world.Add<VerticalLayoutGroup>({}, row);
    const auto first = world.Add<Paragraph>({}, column), second = world.Add<Paragraph>({}, column);
    // The column gets the 200 units that the margin leaves, so each paragraph is 6000 / 200 = 30
    // high. Heights worked out before this width was known would be wrong.
    EXPECT_EQ(Settled(first), (Rect{100, 30, 200, 30}));

    second->SetMinWidth(250); // affects the layout of the row above it too
    // The column now needs 250 and overflows the row; each paragraph is 6000 / 250 = 24 high.
    EXPECT_EQ(Settled(column), (Rect{100, 0, 250, 48}));
    margin->SetEnabled(false);
    EXPECT_EQ(Settled(column), (Rect{0, 0, 300, 40}));
    second->transform()->SetParent(world.root);
    EXPECT_EQ(Settled(column), (Rect{0, 0, 300, 20}));
    Object::Destroy(first->gameObject());
    EXPECT_EQ(Settled(row).height, 0);
}

TEST_F(Layout, AGridFillsItsBlockFromAnyCorner) {
    using Grid = GridLayoutGroup;
    const auto grid = world.Add<Grid>({0, 0, 250, 300});
    List<Ref<LayoutElement>> cells;
    for (int i = 0; i < 5; ++i) cells.Add(AddChild(grid));
    // Two columns of 100 fit into 250, so five cells take three rows. The preferred width is 300
    // because it aims at a near square block, 3 columns for 5 cells.
    EXPECT_EQ(Settled(cells[3]), (Rect{100, 100, 100, 100}));
    EXPECT_EQ(grid->preferredWidth(), 300);
    EXPECT_EQ(grid->minHeight(), 300);
    grid->SetStartCorner(Grid::Corner::LowerRight);
    EXPECT_EQ(Settled(cells[0]), (Rect{100, 0, 100, 100}));

    grid->SetStartCorner(Grid::Corner::UpperLeft);
    grid->SetStartAxis(Grid::Axis::Vertical);
    grid->SetConstraint(Grid::Constraint::FixedRowCount);
    grid->SetCellSize({20, 10});
    grid->SetSpacing({2, 4});
    grid->SetChildAlignment(TextAnchor::LowerRight);
    // Two rows filled column by column put the fifth cell on top of the third column. The block is
    // 3 * 20 + 2 * 2 = 64 wide, so the cell starts at 250 - 64 + 2 * 22 = 230.
    EXPECT_EQ(Settled(cells[4]), (Rect{230, 14, 20, 10}));
}

TEST_F(Layout, AGridHandlesCellsAndConstraintsOfZero) {
    using Grid = GridLayoutGroup;
    const auto grid = world.Add<Grid>({0, 0, 250, 300});
    const auto cell = AddChild(grid);
    grid->SetCellSize({0, 0});
    EXPECT_EQ(Settled(cell), (Rect{0, 300, 0, 0}));
    EXPECT_EQ(grid->minHeight(), 0);
    grid->SetCellSize({10, 10});
    grid->SetConstraint(Grid::Constraint::FixedRowCount);
    for (int count : {5000, 0}) {
        // Writes the field directly instead of calling a setter, so the layout itself has to cope
        // with 0 and with far more rows than cells.
        WriteFields(grid, {{"m_ConstraintCount", count}});
        grid->SetEnabled(false);
        grid->SetEnabled(true);
        EXPECT_EQ(Settled(cell), (Rect{0, 290, 10, 10}));
    }
}

TEST_F(Layout, AnAspectRatioIsKeptAtOnce) {
    using Mode = AspectRatioFitter::AspectMode;
    const auto parent = world.AddRect({0, 0, 400, 100});
    const auto fitter = world.Add<AspectRatioFitter>({0, 0, 60, 10}, parent);
    auto size = [&] { return RectOf(fitter)->rect().size(); };
    fitter->SetAspectRatio(2);
    fitter->SetAspectMode(Mode::WidthControlsHeight);
    EXPECT_THAT(size(), IsAt(60, 30));
    fitter->SetAspectMode(Mode::EnvelopeParent);
    // Covering a parent of 400 by 100 at ratio 2 takes the full width and overflows in height.
    // Fitting inside it takes the full height instead, 200 by 100.
    EXPECT_THAT(size(), IsAt(400, 200));
    fitter->SetAspectMode(Mode::FitInParent);
    EXPECT_THAT(size(), IsAt(200, 100));
    parent->SetSizeDelta({100, 400});
    EXPECT_THAT(size(), IsAt(100, 50));
    fitter->SetAspectRatio(0);
    // A ratio of 0 can't be fitted, and the size stays as it was.
    EXPECT_THAT(size(), IsAt(100, 50));
}

TEST_F(Layout, TheCanvasScalerAppliesItsScaleMode) {
    using Match = CanvasScaler::ScreenMatchMode;
    const auto scaler = AddTo<CanvasScaler>(world.canvas);
    auto factor = [&] { return world.RunFrames(), world.canvas->scaleFactor(); };
    scaler->SetUiScaleMode(CanvasScaler::ScaleMode::ScaleWithScreenSize);
    scaler->SetReferenceResolution({200, 300});
    // The screen is twice the reference width and exactly its height. Matching halfway averages
    // the factors 2 and 1 on a logarithmic scale, giving the root of 2; Expand takes the smaller
    // factor, Shrink the larger.
    EXPECT_FLOAT_EQ(factor(), 2);
    scaler->SetMatchWidthOrHeight(0.5f);
    EXPECT_FLOAT_EQ(factor(), std::sqrt(2.f));
    scaler->SetScreenMatchMode(Match::Expand);
    EXPECT_EQ(factor(), 1);
    scaler->SetScreenMatchMode(Match::Shrink);
    EXPECT_EQ(factor(), 2);
    scaler->SetReferenceResolution({0, 0});
    EXPECT_EQ(factor(), 2);

    scaler->SetUiScaleMode(CanvasScaler::ScaleMode::ConstantPhysicalSize);
    world.RunFrames();
    // Sprites are scaled against the same 96 DPI: 100 * 72 / 96 = 75.
    EXPECT_EQ(world.canvas->referencePixelsPerUnit(), 75);
    EXPECT_FLOAT_EQ(world.canvas->scaleFactor(), 96 / 72.f) << "the fallback, as this machine doesn't know its DPI";
    scaler->SetEnabled(false);
    // Switching the scaler off must restore both canvas values.
    EXPECT_EQ(factor(), 1);
    EXPECT_EQ(world.canvas->referencePixelsPerUnit(), 100);
}

} // namespace UlmarEngine::UI
