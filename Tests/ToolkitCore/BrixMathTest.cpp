#include "Toolkit/Utilities/BrixMath.h"
#include "ScriptApi/Graphics/Camera.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"

using Pivot = UIWidget::Pivot;

TEST(BrixMath, WrapsIndicesAndAngles) {
    EXPECT_EQ(BrixMath::RepeatIndex(-1, 4), 3);
    EXPECT_EQ(BrixMath::RepeatIndex(INT32_MIN, 4), 0);
    EXPECT_EQ(BrixMath::RepeatIndex(5, 0), 0);
    for (auto [angle, wrapped] : {std::pair(540.0f, 180.0f), {-540, -180}, {-190, 170}, {180, 180}, {INFINITY, 0}})
        EXPECT_EQ(BrixMath::WrapAngle(angle), wrapped);
    EXPECT_LE(std::abs(BrixMath::WrapAngle(1e30f)), 180);
    EXPECT_EQ(BrixMath::RotateTowards(350, 20, 5), 355);
}

TEST(BrixMath, PacksColoursAndDigits) {
    EXPECT_EQ(BrixMath::ColorToInt(Color::white()), -1);
    EXPECT_EQ(BrixMath::ColorToInt({0, 2, 0, 0}), 0x01FE0000); // a channel above 1 spills into the next one
    EXPECT_EQ(BrixMath::HexToColor(0xFF0000FF), Color::red());
    EXPECT_EQ(BrixMath::DecimalToHex8(0x10A).Utf8(), "0A");
    EXPECT_EQ(BrixMath::DecimalToHex24(-1).Utf8(), "FFFFFF");
    EXPECT_EQ(BrixMath::DecimalToHex32(-2).Utf8(), "FFFFFFFE");
    EXPECT_EQ(BrixMath::IntToBinary(0x205, 10).Utf8(), "10 00000101");
    EXPECT_EQ(BrixMath::HexToDecimal(u'g'), 15);
    EXPECT_EQ(BrixMath::DecimalToHexChar(20), u'F');
}

TEST(BrixMath, MeasuresRectangles) {
    for (int pivot = 0; pivot < 9; ++pivot)
        EXPECT_EQ(BrixMath::GetPivot(BrixMath::GetPivotOffset(Pivot(pivot))), Pivot(pivot));
    EXPECT_TRUE(Near(BrixMath::GetPivotOffset(Pivot::TopRight), {1, 1}));
    EXPECT_EQ(BrixMath::GetPivot({0.25f, 1}), Pivot::Top);

    const Rect uv = BrixMath::ConvertToTexCoords({10, 0, 20, 10}, 100, 50);
    EXPECT_TRUE(Near(uv, {0.1f, 0.8f, 0.2f, 0.2f}));
    EXPECT_EQ(BrixMath::ConvertToPixels(uv, 100, 50, true), (Rect{10, 0, 20, 10}));

    EXPECT_TRUE(Near(BrixMath::ConstrainRect({-3, 8}, {1, 12}, {0, 0}, {10, 10}), {3, -2}));
    // A rectangle that is larger than the area must cover it.
    EXPECT_TRUE(Near(BrixMath::ConstrainRect({2, -5}, {32, 25}, {0, 0}, {10, 10}), {-2, 0}));

    const std::array<Vector2, 4> diamond{{{0, -10}, {-10, 0}, {0, 10}, {10, 0}}};
    EXPECT_EQ(BrixMath::DistanceToRectangle(diamond, {2, 3}), 0);
    EXPECT_FLOAT_EQ(BrixMath::DistanceToRectangle(diamond, {10, 10}), std::sqrt(50.0f));
    EXPECT_FLOAT_EQ(BrixMath::DistanceToRectangle(diamond, {13, 0}), 3);
}

TEST(BrixMath, SpringsDoNotDependOnTheFrameRate) {
    const float twice = BrixMath::SpringLerp(BrixMath::SpringLerp(0, 100, 8, 0.02f), 100, 8, 0.03f);
    EXPECT_FLOAT_EQ(twice, BrixMath::SpringLerp(0, 100, 8, 0.05f));
    EXPECT_EQ(BrixMath::SpringLerp(3, 5), BrixMath::SpringLerp(3, 1));
    EXPECT_EQ(BrixMath::SpringLerp(3, 0.0004f), 0);

    struct Case {
        float strength, way, speed;
    };
    for (auto [strength, way, speed] : {Case{9, 10.978f, 8.346f}, {0, 12, 10}, {1000, 0, 0}, {5000, 0, 0}}) {
        Vector2 velocity{10, 0};
        EXPECT_TRUE(Near(BrixMath::SpringDampen(velocity, strength, 0.02f), {way})) << strength;
        EXPECT_TRUE(Near(velocity, {speed})) << strength;
    }
}

TEST(WidgetBounds, LeaveOutARowThatHasJustBeenDestroyed) {
    ToolkitWorld world;
    const Ref<GameObject> list = world.AddObject(), row = world.AddObject({0, -100}, list);
    world.AddWidget({}, {20, 20}, list);
    world.AddWidget({}, {20, 20}, world.AddObject({}, world.AddObject({}, row)));
    UlmarEngine::Object::Destroy(row);
    EXPECT_TRUE(Near(BrixMath::CalculateRelativeWidgetBounds(list->transform()).min(), {-10, -10}));
}

TEST(WidgetBounds, CountAClippingPanelInPlaceOfItsContent) {
    ToolkitWorld world;
    const Ref<GameObject> group = world.AddObject({10, 0});
    EXPECT_EQ(BrixMath::CalculateRelativeWidgetBounds(group->transform()), Bounds());
    world.AddWidget({}, {20, 20}, group);
    const Ref<UIPanel> window = world.AddClipPanel({100, 0}, {40, 60}, group);
    world.AddWidget({}, {500, 500}, window->gameObject());
    world.AddWidget({-200, 0}, {20, 20}, group)->gameObject()->SetActive(false);

    const Bounds bounds = BrixMath::CalculateRelativeWidgetBounds(group->transform());
    EXPECT_TRUE(Near(bounds.min(), {-10, -30}));
    EXPECT_TRUE(Near(bounds.max(), {120, 30}));
    EXPECT_TRUE(Near(BrixMath::CalculateRelativeWidgetBounds(group->transform(), true).min(), {-210, -30}));
    EXPECT_TRUE(Near(BrixMath::CalculateRelativeWidgetBounds(window->transform()).size(), {500, 500}));
    EXPECT_TRUE(Near(BrixMath::CalculateAbsoluteWidgetBounds(group->transform()).size() * 160, {500, 500}));
    EXPECT_TRUE(Near(BrixMath::ScreenToPixels({300, 200}, group->transform()), {50, 40}));
}

TEST(Overlays, AreVisibleOverADistantObjectButNotOverOneBehindTheCamera) {
    ToolkitWorld world;
    const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
    eye->SetEnabled(false); // it would draw over the UI
    const Ref<UISprite> mark = world.AddSprite("White", {100, 0}, {20, 20});
    for (const auto& [z, color] : {std::pair(50.0f, kWhite), {-50, kBlack}, {50, kWhite}}) {
        BrixMath::OverlayPosition(mark->transform(), {0, 0, z}, eye, world.camera);
        world.RunFrames();
        EXPECT_EQ(world.GetColorAt({0, 0}), color) << z;
    }
}
