#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Layout/UIStretch.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Tweens/TweenWidth.h"

TEST(Anchors, WaitUntilTheirWindowHasGrownFromNothing) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {200, 100});
    window->transform()->SetLocalScale(Vector3::zero());
    List<Ref<UIWidget>> contents;
    using enum UIRect::AnchorUpdate;
    for (const auto mode : {OnStart, OnEnable, OnUpdate}) {
        contents.Add(world.AddWidget({}, {100, 100}, window->gameObject()));
        contents.back()->updateAnchors = mode;
        contents.back()->SetAnchor(window->gameObject(), 10, 20, -10, -20);
    }
    const Ref<UIAnchor> corner = world.Add<UIAnchor>({}, window->gameObject());
    const Ref<UIWidget> line = world.AddWidget({}, {10, 10}, window->gameObject());
    const Ref<UIStretch> stretch = line->gameObject()->AddComponent<UIStretch>();
    corner->container = stretch->container = window->gameObject();
    corner->side = UIAnchor::Side::TopRight;
    stretch->style = UIStretch::Style::Both;
    world.RunFrames(2);
    window->transform()->SetLocalScale(Vector3::one());
    world.RunFrames();
    for (const Ref<UIWidget>& w : contents) EXPECT_TRUE(Near(EdgesOf(w), {-90, -30, 90, 30}));
    EXPECT_TRUE(Near(corner->transform()->localPosition(), {100, 50}));
    EXPECT_EQ(line->localSize(), Vector2(200, 100));

    for (const float scale : {1e-8f, 0.f}) { // as it closes: lists in it must keep their size and place
        window->transform()->SetLocalScale(Vector3::one() * scale);
        world.RunFrames();
        for (const Ref<UIWidget>& w : contents) EXPECT_EQ(w->localSize(), Vector2(180, 60)) << scale;
    }
}

TEST(Anchors, AreLaidOutOnceAlsoInAWindowThatIsScaled) {
    ToolkitWorld world;
    const Ref<GameObject> window = world.Add<UIPanel>()->gameObject();
    window->transform()->SetLocalScale(Vector3::one() * 0.8f);
    const Ref<UIWidget> card = world.AddWidget({}, {100, 100}, window);
    card->updateAnchors = UIRect::AnchorUpdate::OnStart;
    card->SetAnchor(world.root->gameObject());
    const Ref<UIAnchor> corner = world.Add<UIAnchor>({}, window);
    corner->side = UIAnchor::Side::TopRight;
    world.RunFrames();
    EXPECT_FALSE(corner->enabled());
    TweenScale::Begin(window, 0.1f, Vector3::one() * 0.5f);
    world.RunFrames(10);
    EXPECT_TRUE(Near(EdgesOf(card), {-300, -200, 300, 200}));
    EXPECT_TRUE(Near(corner->transform()->localPosition(), {300, 200}));
}

TEST(Anchors, ReachTheScreenFromAWindowOfAnotherScale) {
    ToolkitWorld world;
    const Ref<GameObject> window = world.AddObject();
    const Ref<UIWidget> dimmer = world.AddWidget({}, {100, 100}, window);
    dimmer->SetAnchor(world.root->gameObject());
    for (const float scale : {1.5f, 0.5f}) {
        TweenScale::Begin(window, 0.1f, Vector3::one() * scale);
        for (int frame = 0; frame < 8; ++frame) {
            world.RunFrames();
            EXPECT_NEAR(dimmer->localSize().x * window->transform()->localScale().x, 480, 3) << frame;
        }
    }
}

TEST(Anchors, KeepUpWithAWindowThatIsUnrolledAndSlidesIn) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {20, 100}), button = world.AddWidget();
    button->SetAnchor(window->gameObject());
    TweenWidth::Begin(window, 0.1f, 200);
    TweenPosition::Begin(window->gameObject(), 0.1f, {100, 0, 0});
    for (int i = 0; i < 7; ++i) {
        world.RunFrames();
        EXPECT_TRUE(Near(EdgesOf(button), EdgesOf(window))) << i;
    }
    EXPECT_EQ(button->width(), 200);
}

TEST(Anchors, AreLaidOutInOrderWhenTheirWindowGrowsWithinAFrame) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {200, 100});
    window->transform()->SetLocalScale(Vector3::zero());
    const Ref<UIWidget> outer = world.AddWidget({}, {20, 20}, window->gameObject());
    outer->SetAnchor(window->gameObject());
    world.RunFrames();
    // The tween runs after the outer widget and before the inner.
    const Ref<TweenScale> growth = window->gameObject()->AddComponent<TweenScale>();
    growth->from = Vector3::zero();
    growth->delay = 0.05f;
    const Ref<UIWidget> inner = world.AddWidget({}, {20, 20}, outer->gameObject());
    outer->updateAnchors = inner->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    inner->SetAnchor(outer->gameObject());
    world.RunFrames(20);
    EXPECT_EQ(inner->localSize(), Vector2(200, 100));
}
