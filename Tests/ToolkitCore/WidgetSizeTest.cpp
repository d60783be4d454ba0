#include "ScriptApi/Graphics/Camera.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Utilities/BrixMath.h"

using Pivot = UIWidget::Pivot;

TEST(WidgetSize, GrowsThroughItsAnchors) {
    struct Case {
        Pivot pivot;
        bool isLeftAnchored, isRightAnchored;
        int width;
        float newLeft, newRight;
    };
    const Case cases[] = {{Pivot::Left, true, true, 121, -50, 71},    {Pivot::Right, true, true, 121, -71, 50},
                          {Pivot::Center, true, true, 101, -50, 50},  {Pivot::Center, true, true, 99, -49, 49},
                          {Pivot::Center, true, false, 120, -50, 70}, {Pivot::Left, false, true, 120, -70, 50},
                          {Pivot::Left, true, true, 1, -50, -48}};
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget();
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Ref<UIWidget> w = world.AddWidget();
        w->SetPivot(c.pivot);
        if (c.isLeftAnchored) w->leftAnchor.target = target->transform();
        if (c.isRightAnchored) w->rightAnchor.target = target->transform();
        world.RunFrames();
        w->SetWidth(c.width);
        world.RunFrames(2); // the anchors must keep the new size
        EXPECT_TRUE(Near(EdgesOf(w), {c.newLeft, -50, c.newRight, 50}));
    }
}

TEST(WidgetSize, KeepsItsPlaceAtACameraOrBeyondTheEdgeOfItsTarget) {
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget(), health = world.AddWidget(), sign = world.AddWidget();
    health->leftAnchor.Set(world.camera->transform(), 0, 10);
    sign->leftAnchor.Set(target->transform(), 1.5f, 10);
    for (const auto& w : {health, sign}) {
        w->SetPivot(Pivot::Left);
        world.RunFrames();
        const Vector4 before = EdgesOf(w);
        w->SetWidth(60);
        world.RunFrames(2);
        EXPECT_TRUE(Near(EdgesOf(w), {before.x, before.y, before.x + 60, before.w}));
    }
}

TEST(WidgetSize, KeepsItsAspectRatioAndEvenSizes) {
    ToolkitWorld world;
    const Ref<UIWidget> w = world.AddWidget({}, {200, 100});
    w->keepAspectRatio = UIWidget::AspectRatioSource::BasedOnWidth;
    w->SetDimensions(300, 40);
    w->SetHeight(10);
    EXPECT_EQ(w->height(), 150);
    w->aspectRatio = 0;
    w->SetDimensions(50, 40);
    EXPECT_EQ(w->height(), 40);

    w->keepAspectRatio = UIWidget::AspectRatioSource::Free;
    w->SetRect(0, 0, 101, 51);
    EXPECT_TRUE(Near(EdgesOf(w), {1, 1, 101, 51}));
    world.root->transform()->SetLocalScale({}); // as in a window that grows from nothing
    w->SetPivot(Pivot::TopLeft);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(w), {1, 1, 101, 51}));
    w->SetRawPivot(Pivot::BottomLeft);
    EXPECT_TRUE(Near(EdgesOf(w), {1, 51, 101, 101}));

    const Ref<UIWidget> legacy = world.AddWidget();
    legacy->transform()->SetLocalScale({30, -20, 1});
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(legacy), {-15, -10, 15, 10}));
}

TEST(WidgetSize, HandlesStopAtTheLimitsAndLeaveTheOtherEdge) {
    struct Case {
        Pivot pivot, handle;
        Vector2 drag;
        Vector4 edges;
    };
    const Case cases[] = {{Pivot::Center, Pivot::Left, {-3, 9}, {-54, -50, 50, 50}},
                          {Pivot::Left, Pivot::Left, {500, 0}, {30, -50, 50, 50}},
                          {Pivot::Left, Pivot::Right, {-500, 0}, {-50, -50, -30, 50}},
                          {Pivot::TopRight, Pivot::TopRight, {500, 7}, {-50, -50, 100, 57}},
                          {Pivot::Bottom, Pivot::Center, {101, 101}, {-50, -50, 50, 50}},
                          {Pivot::Bottom, Pivot::Center, {120, 60}, {-60, -30, 60, 30}}};
    ToolkitWorld world;
    for (const Case& c : cases) {
        const Ref<UIWidget> w = world.AddWidget();
        w->SetPivot(c.pivot);
        BrixMath::ResizeWidget(w, c.handle, c.drag.x, c.drag.y, 20, 20, 150, 150);
        EXPECT_TRUE(Near(EdgesOf(w), c.edges)) << &c - cases;
    }

    const Ref<UIWidget> turned = world.AddWidget();
    turned->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 90));
    BrixMath::ResizeWidget(turned, Pivot::Right, 0, 20, 2, 2);
    EXPECT_EQ(turned->width(), 120);
    EXPECT_TRUE(Near(turned->transform()->localPosition(), {0, 10}));

    const Ref<UIWidget> anchored = world.AddWidget();
    anchored->SetAnchor(world.AddWidget()->gameObject());
    BrixMath::MoveRect(anchored, 2.5f, -2.5f);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(anchored), {-47, -52, 53, 48}));
}
