#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "Tests/Physics2D/Scene2D.h"
#include <gtest/gtest.h>

using UlmarEngine::Physics2D;

namespace {
constexpr int kAll = ~0;
constexpr float kEndless = Physics2D::kInfinity;

struct Queries2D : testing::Test, Scene2D {
    static Thing MakeBox(const Vector3f& position, bool isTrigger = false) {
        return Make(position, {{"BoxCollider2D", {{"m_IsTrigger", isTrigger}}}});
    }
    static bool Is(const Script::Ref<UlmarEngine::Collider2D>& found, const Thing& thing) {
        return Unwrap<Collider2D>(found) == &thing.Get<Collider2D>();
    }
};
} // namespace

TEST_F(Queries2D, RaysGiveOneSortedHitForEachCollider) {
    const Thing zigzag = Make({6, 0, 0}, {{"EdgeCollider2D", {{"m_Points", {{1, -1}, {1, 1}, {0, 1}, {0, -1}}}}}});
    const Thing start = MakeBox({}), near = MakeBox({3, 0, 0});
    const auto hits = Physics2D::RaycastAll({0, 0}, {5, 0}, 10, kAll);
    ASSERT_EQ(hits.Count(), 3);
    EXPECT_TRUE(Is(hits[0].collider(), start) && Is(hits[1].collider(), near) && Is(hits[2].collider(), zigzag));
    for (int i = 0; i < 3; ++i) {
        EXPECT_FLOAT_EQ(hits[i].fraction(), (std::array{0.f, 0.25f, 0.6f}[i]));
        EXPECT_FLOAT_EQ(hits[i].normal().x, -1);
    }
    EXPECT_EQ(Physics2D::RaycastAll({0, 0}, {0, 0}, 10, kAll).Count(), 1);
    EXPECT_EQ(Physics2D::RaycastAll({std::nanf(""), 0}, {1, 0}, 10, kAll).Count(), 0);
    GetPhysics2DSettings().m_RaycastsStartInColliders = false;
    EXPECT_NEAR(Physics2D::Raycast({0, 0}, {1, 0}, kEndless, kAll).fraction(), 2.5f, 1e-4);
}

TEST_F(Queries2D, NoRaySlipsThroughBetweenTwoEdges) {
    std::vector<FieldValue> hills;
    for (int x = 0; x < 100; ++x) hills.push_back({x, std::sin(float(x))});
    Make({}, {{"EdgeCollider2D", {{"m_Points", hills}}}});
    for (int x = 1; x < 99; ++x) EXPECT_TRUE(Physics2D::Raycast({float(x), 5}, {0, -1}, 10, kAll).collider()) << x;
}

TEST_F(Queries2D, FilterByLayerDepthAndTrigger) {
    const Thing trigger = MakeBox({2, 0, 1}, true), deep = MakeBox({4, 0, 9}), layered = MakeBox({6, 0, -1});
    layered.gameObject->SetLayer(31);
    auto cast = [](int mask, float from = -kEndless, float to = kEndless) {
        return Physics2D::Raycast({0, 0}, {1, 0}, 10, mask, from, to).collider();
    };
    EXPECT_TRUE(Is(cast(kAll), trigger));
    EXPECT_TRUE(Is(cast(1 << 31), layered));
    EXPECT_TRUE(Is(cast(kAll, 10, 5), deep));
    EXPECT_TRUE(cast(2) == nullptr);

    const Thing front = MakeBox({2, 0, -1});
    EXPECT_TRUE(Is(Physics2D::OverlapPoint({2, 0}, kAll), front));
    EXPECT_EQ(Physics2D::OverlapPointAll({2, 0}, kAll).Count(), 2);
    EXPECT_TRUE(Is(Physics2D::OverlapPoint({2, 0}, kAll, 0, 5), trigger));
    EXPECT_EQ(Physics2D::OverlapPointAll({2, 0}, kAll, 0, 5).Count(), 1);
    EXPECT_EQ(Physics2D::RaycastAll({0, 0}, {1, 0}, 10, kAll, 0, 5).Count(), 1);
    GetPhysics2DSettings().m_RaycastsHitTriggers = false;
    EXPECT_EQ(Physics2D::OverlapPointAll({2, 0}, kAll).Count(), 1);
    EXPECT_TRUE(Physics2D::OverlapPoint({2.55f, 0}, kAll) == nullptr);
}

TEST_F(Queries2D, ARayThroughSpaceMeetsEachColliderAtItsDepth) {
    const Thing far = MakeBox({0, 0, 5}), near = MakeBox({0, 0, 0}), aside = MakeBox({10, 0, 0});
    MakeBox({0, 0, -20});
    Script::Array<UlmarEngine::RaycastHit2D> hits(4);
    for (bool startsInside : {true, false}) {
        GetPhysics2DSettings().m_RaycastsStartInColliders = startsInside;
        ASSERT_EQ(Physics2D::GetRayIntersectionNonAlloc({{0, 0, -10}, {0, 0, 1}}, hits, 100, kAll), 2);
        EXPECT_TRUE(Is(hits[0].collider(), near) && Is(hits[1].collider(), far));
        EXPECT_FLOAT_EQ(hits[1].m_Distance, 0.15f);
    }
    ASSERT_EQ(Physics2D::GetRayIntersectionNonAlloc({{0, 0, -10}, {1, 0, 1}}, hits, kEndless, kAll), 1);
    EXPECT_TRUE(Is(hits[0].collider(), aside));
    EXPECT_NEAR(hits[0].point().x, 10, 1e-4);
    EXPECT_EQ(Physics2D::GetRayIntersectionNonAlloc({{-5, 0, 0}, {1, 0, 0}}, hits, 100, kAll), 0);
    hits.resize(1);
    ASSERT_EQ(Physics2D::GetRayIntersectionNonAlloc({{0, 0, 10}, {0, 0, -1}}, hits, 100, kAll), 1);
    EXPECT_TRUE(Is(hits[0].collider(), far));
}
