#include "Packer/Authoring.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>
#include <ranges>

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

/// Each link hangs from the one after it, which wakes later. The last is hinged to the world.
static void MakeChain(const Ref<Transform>& root) {
    const Ref<Transform> links[] = {Place(root, "End", {0, -2, 0}), Place(root, "Middle", {0, -1, 0}),
                                    Place(root, "Top")};
    PackedObject above;
    for (const Ref<Transform>& link : std::views::reverse(links)) {
        AddComponent(link, "CircleCollider2D");
        const PackedObject body = AddComponent(link, "Rigidbody2D");
        AddComponent(link, "HingeJoint2D", {{"m_Anchor", {0, 1}}, {"m_ConnectedRigidBody", above}});
        above = body;
    }
}

TEST(PackedLevel2D, AChainOfJointsHoldsHoweverItWasLoadedOrCopied) {
    auto makeEmpty = [](auto& scene) {
        const Ref<Transform> prefab = MakePrefab("Chain");
        MakeChain(prefab);
        AddResource("Chain", prefab->gameObject());
        Place(scene, "Nothing");
    };
    PackedGame game({{"Empty", makeEmpty}, {"Chain", [](auto& scene) { MakeChain(Place(scene, "Chain")); }}});
    auto expectItHangs = [&](const char* when) {
        game.RunFrames(50);
        EXPECT_NEAR(GameObject::Find("End")->transform()->position().y, -3, 0.02) << when;
        EXPECT_EQ(Physics2D::OverlapPointAll({0, -3}, ~0).Count(), 1) << when;
    };
    game.RunFrames();
    const Ref<GameObject> copy(Object::Instantiate(Resources::Load("Chain")));
    expectItHangs("copied from a prefab");
    copy->SetActive(false);
    copy->SetActive(true);
    expectItHangs("activated again");
    Object::DontDestroyOnLoad(copy);
    game.LoadLevel("Empty");
    expectItHangs("kept from the last level");
    Object::Instantiate(copy);
    Object::Destroy(copy);
    expectItHangs("copied from a live one");
    game.LoadLevel("Empty");
    EXPECT_EQ(Physics2D::OverlapPointAll({0, -3}, ~0).Count(), 0);
    game.LoadLevel("Chain", true);
    expectItHangs("added with a level");
}

TEST(PackedLevel2D, AFingerMeetsTheCardThatIsDrawnInFront) {
    PackedGame game({{"Cards", [](auto& scene) {
                          for (const auto& [name, order] : {std::pair("A", 3), {"B", 1}, {"C", 2}, {"D", 0}}) {
                              const Ref<Transform> card = Place(scene, name);
                              AddComponent(card, "SpriteRenderer", {{"m_SortingOrder", order}});
                              AddComponent(card, "BoxCollider2D");
                          }
                      }}});
    game.RunFrames();
    Array<RaycastHit2D> hits(4);
    ASSERT_EQ(Physics2D::GetRayIntersectionNonAlloc({{0, 0, -10}, {0, 0, 1}}, hits, 100, ~0), 4);
    std::string atPoint, alongRay;
    for (const auto& collider : Physics2D::OverlapPointAll({0, 0}, ~0)) atPoint += collider->name().Utf8();
    for (const RaycastHit2D& hit : hits) alongRay += hit.collider()->name().Utf8();
    EXPECT_EQ(atPoint, "ACBD");
    EXPECT_EQ(alongRay, "ACBD");
}

TEST(PackedLevel2D, AColliderWithoutASizeFitsTheSprite) {
    PackedGame game({{"Plank", [](auto& scene) {
                          const Ref<Transform> plank = Place(scene, "Plank");
                          const auto sprite = Sprite::Create(Script::New<Texture2D>(8, 4), {0, 0, 8, 4}, {0, 0}, 1);
                          AddComponent(plank, "SpriteRenderer", {{"m_Sprite", sprite}});
                          AddComponent(plank, "BoxCollider2D");
                      }}});
    game.RunFrames();
    EXPECT_TRUE(Physics2D::OverlapPoint({7.9f, 3.9f}, ~0));
    EXPECT_FALSE(Physics2D::OverlapPoint({-0.1f, -0.1f}, ~0));
}
