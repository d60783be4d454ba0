// The script side of physics queries. A fake engine records each query and returns what the test has set.
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/Rigidbody2D.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;

namespace {
constexpr float kInfinity = std::numeric_limits<float>::infinity();

struct Asked {
    Vector3 origin, direction;
    float distance = 0, minDepth = 0, maxDepth = 0;
    int32_t layerMask = 0;
} s_Asked;
Collider* s_Found;
Rigidbody* s_Body;
Collider2D* s_Found2D;
Rigidbody2D* s_Body2D;
Ref<GameObject> s_Owner, s_OwnerOfBody;

void BindFakes(NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Physics::INTERNAL_CALL_Internal_Raycast",
        +[](const Vector3& origin, const Vector3& direction, RaycastHit& hit, float distance, int32_t layerMask) {
            s_Asked = {origin, direction, distance, 0, 0, layerMask};
            if (s_Found) hit.m_Collider = s_Found;
            return s_Found != nullptr;
        });
    binder.Bind(
        "UlmarEngine.Physics::INTERNAL_CALL_RaycastAll",
        +[](const Vector3& origin, const Vector3& direction, float distance, int32_t layerMask) {
            s_Asked = {origin, direction, distance, 0, 0, layerMask};
            return Array<RaycastHit>(2);
        });
    binder.Bind(
        "UlmarEngine.Collider::get_attachedRigidbody", +[](const Collider*) { return Ref<Rigidbody>(s_Body); });

    binder.Bind(
        "UlmarEngine.Physics2D::INTERNAL_CALL_Internal_Raycast",
        +[](const Vector2& origin, const Vector2& direction, float distance, int32_t layerMask, float minDepth,
            float maxDepth, RaycastHit2D& hit) {
            s_Asked = {origin, direction, distance, minDepth, maxDepth, layerMask};
            if (s_Found2D) hit.m_Collider = s_Found2D;
        });
    binder.Bind(
        "UlmarEngine.Physics2D::INTERNAL_CALL_OverlapPoint",
        +[](const Vector2& point, int32_t layerMask, float minDepth, float maxDepth) {
            s_Asked = {point, {}, 0, minDepth, maxDepth, layerMask};
            return Ref<Collider2D>(s_Found2D);
        });
    binder.Bind(
        "UlmarEngine.Collider2D::get_attachedRigidbody", +[](const Collider2D*) { return Ref<Rigidbody2D>(s_Body2D); });
    binder.Bind(
        "UlmarEngine.Component::InternalGetTransform",
        +[](const Component* self) { return (self == s_Body2D ? s_OwnerOfBody : s_Owner)->transform(); });
}

class ScriptPhysics : public testing::Test {
protected:
    ScriptPhysics() {
        s_Found = &collider;
        s_Found2D = &collider2D;
        s_Body = nullptr;
        s_Body2D = nullptr;
        s_Owner = New<GameObject>("Collider");
        s_OwnerOfBody = New<GameObject>("Body");
    }
    ScriptWorld world{{[] { BindNatives(BindFakes); }}};
    BoxCollider collider;
    Rigidbody body;
    Collider2D collider2D;
    Rigidbody2D body2D;
};
} // namespace

TEST_F(ScriptPhysics, RaysBecomeOriginAndDirection) {
    RaycastHit hit;
    EXPECT_TRUE(Physics::Raycast(Ray({1, 2, 3}, {0, 0, 2}), hit, 50, 1 << 5));
    EXPECT_EQ(s_Asked.origin, Vector3(1, 2, 3));
    EXPECT_EQ(s_Asked.direction, Vector3(0, 0, 1));
    EXPECT_EQ(s_Asked.distance, 50);
    EXPECT_EQ(s_Asked.layerMask, 1 << 5);
    EXPECT_EQ(hit.collider(), &collider);
    s_Found = nullptr;
    hit.m_Point = {4, 5, 6};
    EXPECT_FALSE(Physics::Raycast(hit.point(), {0, 0, 1}, hit, 50, -1)); // continues from the last hit
    EXPECT_EQ(s_Asked.origin, Vector3(4, 5, 6));
    EXPECT_EQ(hit.collider(), nullptr); // a miss clears the last hit's collider
    EXPECT_EQ(Physics::RaycastAll(Ray({1, 2, 3}, {0, 3, 0}), 5, -1).Count(), 2);
    EXPECT_EQ(s_Asked.direction, Vector3(0, 1, 0));
}

TEST_F(ScriptPhysics, AHitKnowsItsBody) {
    RaycastHit hit;
    EXPECT_EQ(hit.rigidbody(), nullptr);
    Physics::Raycast({}, {0, 0, 1}, hit, 1, -1);
    EXPECT_EQ(hit.rigidbody(), nullptr);
    s_Body = &body;
    EXPECT_EQ(hit.rigidbody(), &body);
    collider.Record().alive = false; // destroyed after the query
    EXPECT_EQ(hit.rigidbody(), nullptr);
}

TEST_F(ScriptPhysics, AMissIn2DHasNothing) {
    s_Found2D = nullptr;
    const RaycastHit2D miss = Physics2D::Raycast({1, 2}, {1, 0}, 10, 4);
    EXPECT_EQ(s_Asked.minDepth, -kInfinity);
    EXPECT_EQ(s_Asked.maxDepth, kInfinity);
    EXPECT_EQ(miss.collider(), nullptr);
    EXPECT_EQ(miss.rigidbody(), nullptr);
    EXPECT_EQ(miss.transform(), nullptr);
    EXPECT_EQ(miss.fraction(), 0);

    EXPECT_EQ(Physics2D::OverlapPoint({1, 2}, 4), nullptr);
    EXPECT_EQ(s_Asked.minDepth, -kInfinity);
    EXPECT_EQ(s_Asked.maxDepth, kInfinity);
}

TEST_F(ScriptPhysics, AHitIn2DMovesWithItsBody) {
    const RaycastHit2D hit = Physics2D::Raycast({}, {1, 0}, 10, 4, -1, 1);
    EXPECT_EQ(s_Asked.maxDepth, 1);
    EXPECT_EQ(hit.transform(), s_Owner->transform());
    s_Body2D = &body2D;
    EXPECT_EQ(hit.transform(), s_OwnerOfBody->transform());
}
