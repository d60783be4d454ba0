#include "Packer/Authoring.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

static void MakeYard(const Ref<Transform>& scene) {
    SetFields(GetManager("Physics2DSettings"), {{"m_Gravity", {0, 5}}});
    AddComponent(Place(scene, "Ceiling", {0, 2, 0}), "EdgeCollider2D", {{"m_Points", {{-9, 0}, {9, 0}}}});

    const Ref<Transform> raft = Place(scene, "Raft");
    AddComponent(Place(raft, "Plank"), "PolygonCollider2D",
                 {{"m_Poly.m_Paths", std::vector{FieldValue{{-1, -1}, {1, -1}, {1, 0}, {-1, 0}}}}});
    AddComponent(raft, "Rigidbody2D", {{"m_Interpolate", 1}});

    const Ref<Transform> balloon = Place(scene, "Balloon", {20, 0, 0});
    AddComponent(balloon, "CircleCollider2D");
    AddComponent(balloon, "DistanceJoint2D",
                 {{"m_ConnectedAnchor", {20, 0}}, {"m_Distance", 3}, {"m_MaxDistanceOnly", true}});
}

TEST(PackedLevel2D, PlaysTheSameAfterEachLoad) {
    PackedGame game({{"Yard", [](auto& scene) { MakeYard(scene); }}});
    for (int load = 0; load < 2; ++load) {
        game.RunFrames(120);
        EXPECT_NEAR(GameObject::Find("Raft")->transform()->position().y, 1.985f, 0.01);
        EXPECT_NEAR(GameObject::Find("Balloon")->transform()->position().y, 3, 0.01);
        EXPECT_EQ(Physics2D::OverlapPointAll({20, 3}, ~0).Count(), 1);
        game.LoadLevel("Yard");
    }
}
