/*
 * Checks how a panel's clip region is placed, how it holds content inside, and how it decides
 * which widgets are shown, including those of panels nested below it. The tests move regions,
 * panels or content, run frames so that culling and drawing catch up, and then read visibility
 * flags or screen colours. Regions are centred on the panel plus its clip offset, so the edges in
 * the expectations follow from half the size.
 */
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"

TEST(PanelRegion, FollowsItsAnchorsAndFreeEdgesStay) {
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget({}, {400, 300});
    const Ref<UIPanel> panel = world.AddClipPanel({30, 40}, {100, 50});
    panel->SetClipOffset({5, 7});
    // Only the left and right edges get a target. The free ones keep centre 40 + 7 and half height
    // 25, which gives 22 to 72.
    panel->leftAnchor.target = panel->rightAnchor.target = target->transform();
    int moves = 0;
    // Set after the offset was changed, so that only the move caused by the anchors is counted.
    // Further frames with a settled target must not report another one.
    panel->onClipMove = [&](const Ref<UIPanel>&) { ++moves; };
    world.RunFrames(5);
    EXPECT_TRUE(Near(EdgesOf(panel), {-200, 22, 200, 72}));
    EXPECT_EQ(moves, 1);

    // The anchors have to go first, or they would determine the left and right edges again.
    panel->SetAnchor(Ref<Transform>());
    // The position is rounded to whole units and the size brought down to even numbers, so that
    // half of it is whole too.
    panel->SetRect(10.4f, 20.6f, 101, 3);
    EXPECT_TRUE(Near(panel->baseClipRegion(), {10, 21, 100, 2}));
}

TEST(PanelRegion, KeepsContentInside) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.AddClipPanel({}, {300, 200});
    // The soft border narrows the usable area to 146 by 96 from the centre. The content's left
    // edge at -148 would fit without it, but now has to move by 2.
    panel->SetClipSoftness({4, 4});
    const Ref<Transform> content = world.AddWidget({-98, 0}, {100, 100}, panel->gameObject())->transform();
    EXPECT_TRUE(panel->ConstrainTargetToBounds(content, true));
    EXPECT_TRUE(Near(content->localPosition(), {-96, 0}));

    content->SetLocalPosition({0, 300, 0});
    // Without the immediate flag the call returns true at once and the content travels over the
    // following frames, until its top edge is at 96 and its centre at 46.
    EXPECT_TRUE(panel->ConstrainTargetToBounds(content, false));
    world.RunFrames(50);
    EXPECT_TRUE(Near(content->localPosition(), {0, 46}));
    content->SetLocalPosition({});
    // False means that the content already fits and nothing had to be moved.
    EXPECT_FALSE(panel->ConstrainTargetToBounds(content, true));
}

TEST(Panel, EveryClippingPanelAboveCulls) {
    ToolkitWorld world;
    const Ref<UIPanel> outer = world.AddClipPanel({}, {100, 100});
    const Ref<UIPanel> inner = world.Add<UIPanel>({}, outer->gameObject());
    // This sprite spans 45 to 65 across the region's edge at 50, so it stays visible although its
    // centre is outside. The other one starts at 90.
    const Ref<UISprite> crossing = world.AddSprite("White", {55, 0}, {20, 20}, inner->gameObject());
    const Ref<UISprite> outside = world.AddSprite("Red", {100, 0}, {20, 20}, inner->gameObject());
    world.RunFrames();
    EXPECT_EQ(inner->clipCount(), 1);
    EXPECT_TRUE(crossing->isVisible());
    EXPECT_FALSE(outside->isVisible());
    EXPECT_FALSE(outer->IsVisible(crossing->transform()->position()));
    // Affects asks whether the widget belongs to the panel, not whether it can be seen.
    EXPECT_TRUE(inner->Affects(outside));

    // The region now spans 80 to 180, which swaps the two sprites' visibility.
    outer->SetClipOffset({130, 0});
    world.RunFrames();
    EXPECT_FALSE(crossing->isVisible());
    EXPECT_EQ(world.GetColorAt({100, 0}), kRed);
    // The region stays where it is but no longer hides anything, so white appears at 55.
    outer->SetClipping(UIPanel::Clipping::ConstrainButDontClip);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({55, 0}), kWhite);
}

TEST(Panel, ShowsItsWidgetsWhenItComesIntoTheRegionAboveIt) {
    ToolkitWorld world;
    const Ref<UIPanel> outer = world.AddClipPanel({}, {100, 100});
    const Ref<UIPanel> moved = world.Add<UIPanel>({200, 0}, outer->gameObject());
    const Ref<UIPanel> freed = world.Add<UIPanel>({-200, 0}, outer->gameObject());
    world.AddSprite("Red", {}, {20, 20}, moved->gameObject());
    world.AddSprite("Green", {}, {20, 20}, freed->gameObject());
    // The sprites must first be culled in their old places. Afterwards only their panels change,
    // not the sprites' own local positions.
    world.RunFrames(2);
    moved->transform()->SetLocalPosition({});
    freed->transform()->SetParent(world.root->transform());
    // The new parent takes the panel out of the outer region, and this call tells the widgets and
    // panels below it about the change.
    BrixTools::MarkParentAsChanged(freed->gameObject());
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);
    EXPECT_EQ(world.GetColorAt({-200, 0}), kGreen);
}

TEST(Panel, ARegionReachesPanelsBelowADisabledOne) {
    ToolkitWorld world;
    const Ref<UIPanel> outer = world.AddClipPanel({}, {100, 100});
    const Ref<UIPanel> between = world.Add<UIPanel>({}, outer->gameObject());
    const Ref<UIPanel> inner = world.Add<UIPanel>({}, between->gameObject());
    world.AddSprite("Red", {100, 0}, {20, 20}, inner->gameObject());
    world.RunFrames(2);
    between->SetEnabled(false);
    world.RunFrames(2);
    // Disabling the panel in between must not cut the link to the outer region: the sprite at 100
    // stays hidden until the region covers 50 to 150.
    EXPECT_EQ(world.GetColorAt({100, 0}), kBlack);
    outer->SetClipOffset({100, 0});
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({100, 0}), kRed);
}

TEST(Panel, MayStopCullingWhileItIsDragged) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.AddClipPanel({}, {100, 100});
    panel->cullWhileDragging = false;
    panel->gameObject()->AddComponent<UIScrollView>();
    const Ref<GameObject> handle = world.AddSprite("White", {}, {100, 100}, panel->gameObject())->gameObject();
    // The finger needs a collider to hit, and UIDragScrollView hands the drag on to the scroll
    // view of the panel.
    BrixTools::AddWidgetCollider(handle);
    handle->AddComponent<UIDragScrollView>();
    const Ref<UISprite> far = world.AddSprite("Red", {900, 0}, {20, 20}, panel->gameObject());
    world.RunFrames(2);
    EXPECT_FALSE(far->isVisible());

    const int finger = world.PressFinger({40, 0});
    // The finger travels 60 units in all, far too little to bring the sprite from 900 into the
    // region. It is visible only because culling is suspended, and lifting the finger hides it
    // again.
    for (float x : {-10.0f, -20.0f}) world.MoveFinger(finger, {x, 0});
    EXPECT_TRUE(far->isVisible());
    world.LiftFinger(finger);
    EXPECT_FALSE(far->isVisible());
}
