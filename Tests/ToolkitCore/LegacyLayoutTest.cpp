/*
 * Exercises the older layout components, UIAnchor for position and UIStretch for size, through
 * complete frames of a test world. A test builds objects and runs frames so that the components
 * can write their results, then compares positions, sizes or scales with figures worked out from
 * the screen or a container. Later steps change the screen or the root and run frames again,
 * because the components must react to that even after they have finished their work.
 */
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Layout/UIStretch.h"

TEST(LegacyLayout, FollowsAContainerThatIsAnchoredItself) {
    ToolkitWorld world;
    const Ref<GameObject> window = world.AddObject();
    const Ref<UIAnchor> corner = world.Add<UIAnchor>({}, window);
    const Ref<UIWidget> card = world.AddWidget({}, {100, 100}, window);
    // Anchored to the root, 480 by 320 units around the origin, the card spans -220 to 220 and
    // -140 to 140. Its top right corner is therefore (220, 140).
    card->SetAnchor(world.root->gameObject(), 20, 20, -20, -20);
    // If the corner were placed before the card's own anchors are applied, this stale size would
    // put it at (50, 50).
    card->SetDimensions(100, 100); // as it was stored, for another screen
    corner->container = card->gameObject();
    corner->side = UIAnchor::Side::TopRight;
    world.RunFrames();
    EXPECT_TRUE(Near(corner->transform()->localPosition(), {220, 140}));
}

TEST(LegacyLayout, RunsOnceAndAgainWhenTheScreenChanges) {
    ToolkitWorld world;
    // The limit lies above both screen heights used here, 320 and 600, so a unit stays one pixel.
    world.root->maximumHeight = 1000;
    const Ref<UIAnchor> onScreen = world.Add<UIAnchor>(), inWidget = world.Add<UIAnchor>();
    onScreen->side = UIAnchor::Side::TopRight;
    onScreen->pixelOffset = {-10, -10};
    inWidget->container = world.AddWidget({20, 0})->gameObject();
    inWidget->side = UIAnchor::Side::Left;
    // The relative offset is a share of the container's size: the left edge is 20 - 50 = -30, and
    // a quarter of the height of 100 raises the anchor by 25.
    inWidget->relativeOffset = {0, 0.25f};
    const Ref<UIWidget> bar = world.AddWidget({}, {10, 30});
    const Ref<UIStretch> stretch = bar->gameObject()->AddComponent<UIStretch>();
    stretch->container = world.panel->gameObject();
    stretch->style = UIStretch::Style::Horizontal;
    // The padding is taken off once in total, not once per side: 480 - 20 = 460. The height of 30
    // is not touched by the horizontal style.
    stretch->borderPadding = {20, 20};
    world.RunFrames();
    EXPECT_TRUE(Near(onScreen->transform()->localPosition(), {230, 150}));
    EXPECT_TRUE(Near(inWidget->transform()->localPosition(), {-30, 25}));
    EXPECT_TRUE(Near(bar->localSize(), {460, 30}));
    // Both components switch themselves off after their first run, so the next screen size has to
    // reach them while they are disabled.
    EXPECT_FALSE(onScreen->enabled() || stretch->enabled());

    UlmarEngine::Object::DestroyImmediate(inWidget);
    SetRenderingSize(400, 600);
    world.RunFrames();
    EXPECT_TRUE(Near(onScreen->transform()->localPosition(), {190, 290}));
    EXPECT_EQ(bar->width(), 380);

    // These objects carry no widget, so the result goes into the local scale. For 4:3 content in a
    // 16 by 9 container, filling takes the full width and overflows to 16 * 3 / 4 = 12 high, while
    // fitting takes the full height and is 9 * 4 / 3 = 12 wide.
    const Ref<UIStretch> fill = world.Add<UIStretch>(), fit = world.Add<UIStretch>();
    fill->container = fit->container = world.AddWidget({}, {16, 9})->gameObject();
    fill->initialSize = fit->initialSize = {4, 3};
    fill->style = UIStretch::Style::FillKeepingRatio;
    fit->style = UIStretch::Style::FitInternalKeepingRatio;
    world.RunFrames();
    EXPECT_TRUE(Near(fill->transform()->localScale(), {16, 12, 1}));
    EXPECT_TRUE(Near(fit->transform()->localScale(), {12, 9, 1}));
}

TEST(LegacyLayout, KeepsToTheScreenWhenTheRootIsGivenAnotherDesignSize) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget(), bar = world.AddWidget();
    const Ref<UIAnchor> shown = world.Add<UIAnchor>(), closed = world.Add<UIAnchor>({}, window->gameObject());
    shown->side = closed->side = UIAnchor::Side::TopRight;
    bar->gameObject()->AddComponent<UIStretch>()->style = UIStretch::Style::Horizontal;
    world.RunFrames();
    // The anchor below the closed window must still be moved, as its position is checked while the
    // window is inactive.
    window->gameObject()->SetActive(false);

    world.root->scalingStyle = UIRoot::Scaling::Constrained;
    // 640 units now cover 320 pixels, two units per pixel, so the screen is 960 units wide and its
    // corner lies at (480, 320).
    world.root->manualHeight = 640; // on a screen of 480 by 320
    world.RunFrames();
    for (const Ref<UIAnchor>& corner : {shown, closed})
        EXPECT_TRUE(Near(corner->transform()->localPosition(), {480, 320}));
    EXPECT_EQ(bar->width(), 960);
}
