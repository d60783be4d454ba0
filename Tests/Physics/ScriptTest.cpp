// The script side of physics, in the real player.
#include "Packer/Animation/LegacyClipBuilder.h" // names engine classes, so it precedes the `using`

#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/Collision.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Physics/SphereCollider.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/PassADay.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

namespace {
std::vector<std::string> s_Heard;
std::vector<std::string> TakeHeard() { return std::exchange(s_Heard, {}); }

struct Ear : ScriptBehaviour {
    static void Describe(Description<Ear>& type) {
        type.Class<ScriptBehaviour>("Ear");
        type.Method("OnCollisionEnter", &Ear::OnCollisionEnter);
        type.Method("OnCollisionExit", &Ear::OnCollisionExit);
        type.Method("OnTriggerEnter", &Ear::OnTriggerEnter);
        type.Method("OnTriggerExit", &Ear::OnTriggerExit);
        type.Method("OnJointBreak", &Ear::OnJointBreak);
    }
    void Note(const char* what, const Ref<Collider>& other) {
        s_Heard.push_back(name().Utf8() + what + other->name().Utf8());
    }
    void OnCollisionEnter(Ref<Collision> collision) {
        Note(" hits ", collision->collider());
        last = collision;
    }
    void OnCollisionExit(Ref<Collision> collision) { Note(" leaves ", collision->collider()); }
    void OnTriggerEnter(Ref<Collider> other) { Note(" meets ", other); }
    void OnTriggerExit(Ref<Collider> other) { Note(" loses ", other); }
    void OnJointBreak(float load) { breakingLoad = load; }
    Ref<Collision> last;
    float breakingLoad = 0;
};

struct Counter : ScriptBehaviour {
    static void Describe(Description<Counter>& type) {
        type.Class<ScriptBehaviour>("Counter");
        type.Method("OnCollisionStay", &Counter::OnCollisionStay);
        type.Method("OnTriggerStay", &Counter::OnTriggerStay);
    }
    void OnCollisionStay() { ++collisions; }
    void OnTriggerStay() { ++triggers; }
    int collisions = 0, triggers = 0;
};

struct Bomb : ScriptBehaviour {
    static void Describe(Description<Bomb>& type) {
        type.Class<ScriptBehaviour>("Bomb");
        type.Method("OnCollisionEnter", &Bomb::OnCollisionEnter);
    }
    void OnCollisionEnter(Ref<Collision> collision) {
        DestroyImmediate(gameObject());
        collision->collider()->gameObject()->SetActive(false);
        Destroy(gameObject());
    }
};

/// Vanishes as it is taken.
struct Coin : ScriptBehaviour {
    static void Describe(Description<Coin>& type) {
        type.Class<ScriptBehaviour>("Coin");
        type.Method("OnTriggerEnter", &Coin::Take);
    }
    void Take() {
        ++taken;
        vanish(gameObject());
    }
    void (*vanish)(const Ref<GameObject>&) = nullptr;
    static inline int taken = 0;
};
constexpr PackedGame::Options kWithScripts = {.registerScripts = RegisterTypes<Ear, Counter, Bomb, Coin>};

Ref<Transform> PlaceBox(const Ref<Transform>& parent, const char* name, Vector3 position,
                        const StoredFields& box = {}) {
    Ref<Transform> object = Place(parent, name, position);
    AddComponent(object, "BoxCollider", box);
    return object;
}
Ref<Transform> PlaceCrate(const Ref<Transform>& parent, const char* name, Vector3 position,
                          const StoredFields& body = {}) {
    Ref<Transform> crate = PlaceBox(parent, name, position);
    AddComponent(crate, "Rigidbody", body);
    return crate;
}
void PlaceQuay(const Ref<Transform>& scene) { PlaceBox(scene, "Quay", {0, -0.5f, 0}, {{"m_Size", {20, 1, 20}}}); }
template <class T> Ref<T> Attach(const char* name) { return GameObject::Find(name)->AddComponent<T>(); }
Ref<Transform> Find(const char* name) { return GameObject::Find(name)->transform(); }
} // namespace

TEST(PhysicsScripts, EachSideHearsOfACollisionFromItsOwnPointOfView) {
    PackedGame game({{"Level",
                      [](auto& scene) {
                          PlaceQuay(scene);
                          PlaceBox(PlaceCrate(scene, "Crate", {0, 2.5f, 0}), "Handle", {1, 0, 0});
                      }}},
                    kWithScripts);
    Ref<Ear> crate = Attach<Ear>("Crate"), quay = Attach<Ear>("Quay");
    game.RunFrames(100);
    EXPECT_EQ(TakeHeard().size(), 2u); // one message for each side, although two shapes touch
    ASSERT_TRUE(crate->last && quay->last);
    EXPECT_NEAR(crate->last->relativeVelocity().y, std::sqrt(2 * 9.81f * 2), 0.2f);
    EXPECT_EQ(quay->last->relativeVelocity().y, -crate->last->relativeVelocity().y);
    EXPECT_FALSE(crate->last->rigidbody());
    EXPECT_EQ(quay->last->rigidbody(), crate->GetComponent<Rigidbody>());
    EXPECT_NEAR(crate->last->contacts()[0].normal().y, 1, 0.001f);
    EXPECT_NEAR(quay->last->contacts()[0].normal().y, -1, 0.001f);
    EXPECT_EQ(crate->last->contacts()[0].otherCollider(), quay->GetComponent<Collider>());
    EXPECT_EQ(quay->last->contacts()[0].thisCollider(), quay->GetComponent<Collider>());

    crate->GetComponent<Rigidbody>()->SetPosition({0, 50, 0});
    game.RunFrames(3);
    EXPECT_THAT(TakeHeard(), UnorderedElementsAre("Crate leaves Quay", HasSubstr("Quay leaves")));
}

TEST(PhysicsScripts, APlankThatLandsAslantIsToldOfWhereItTouches) {
    PackedGame game({{"Level",
                      [](auto& scene) {
                          PlaceQuay(scene);
                          Ref<Transform> plank = Place(scene, "Plank", {0, 1.5f, 0});
                          plank->SetLocalRotation(Quaternion::Euler(0, 0, 5));
                          AddComponent(plank, "BoxCollider", {{"m_Size", {2, 0.05f, 0.3f}}});
                          AddComponent(plank, "Rigidbody");
                      }}},
                    kWithScripts);
    Ref<Ear> plank = Attach<Ear>("Plank");
    for (int frame = 0; frame < 100 && !plank->last; ++frame) game.RunFrames(1);
    ASSERT_THAT(TakeHeard(), ElementsAre("Plank hits Quay"));
    for (const ContactPoint& contact : plank->last->contacts()) EXPECT_LT(contact.point().x, -0.9f);
}

TEST(PhysicsScripts, ACrateLandsOnceOnAPlatformThatBreathes) {
    const auto level = [](auto& scene) {
        PlaceQuay(scene);
        PlaceCrate(scene, "Crate", {0, 0.6f, 0});
    };
    PackedGame game({{"Level", level}}, kWithScripts);
    Attach<Ear>("Crate");
    for (int frame = 0; frame < 100; ++frame) {
        Find("Quay")->SetLocalScale({1, 1 + 0.1f * std::sin(0.12f * float(frame)), 1});
        game.RunFrames();
    }
    EXPECT_THAT(TakeHeard(), ElementsAre("Crate hits Quay"));
}

TEST(PhysicsScripts, WhoIsTakenAboardStillTouchesTheDeck) {
    const auto level = [](auto& scene) {
        PlaceCrate(scene, "Raft", {}, {{"m_UseGravity", false}});
        PlaceCrate(scene, "Hero", {0, 1, 0}, {{"m_IsKinematic", true}});
    };
    PackedGame game({{"Level", level}}, kWithScripts);
    Attach<Ear>("Raft");
    game.RunFrames(2);
    Find("Hero")->SetParent(Find("Raft"));
    game.RunFrames(3);
    EXPECT_THAT(TakeHeard(), ElementsAre("Raft hits Hero"));
}

TEST(PhysicsScripts, TriggersTellBothCollidersAndTheirBodies) {
    PackedGame game({{"Level",
                      [](auto& scene) {
                          for (auto [body, zone, x] : {std::tuple("A", "a", 0.0f), {"B", "b", 9.0f}}) {
                              Ref<Transform> root = Place(scene, body, {x, 0, 0});
                              AddComponent(root, "Rigidbody", {{"m_IsKinematic", true}});
                              PlaceBox(root, zone, {}, {{"m_IsTrigger", x == 0}});
                          }
                      }}},
                    kWithScripts);
    for (const char* name : {"A", "a", "B", "b"}) Attach<Ear>(name);
    auto moveTo = [&](float x) {
        Find("B")->SetPosition({x, 0, 0});
        game.RunFrames(40);
        return TakeHeard();
    };
    EXPECT_THAT(moveTo(0.9f), ElementsAre("a meets b", "B meets a", "A meets b"));
    EXPECT_THAT(moveTo(1.1f), ElementsAre("a loses b", "B loses a", "A loses b"));
    Find("b")->GetComponent<Collider>()->SetIsTrigger(true);
    EXPECT_THAT(moveTo(0), UnorderedElementsAre("a meets b", "A meets b", "b meets a", "B meets a"));
}

TEST(PhysicsScripts, AHeroOnAGridMeetsAFruitDespiteRoundingErrors) {
    PackedGame game(
        {{"Maze",
          [](auto& scene) {
              PlaceCrate(scene, "Hero", {}, {{"m_IsKinematic", true}});
              AddComponent(Place(scene, "Fruit"), "SphereCollider", {{"m_IsTrigger", true}, {"m_Radius", 0.1}});
          }}},
        kWithScripts);
    Attach<Ear>("Hero");
    for (const float error : {-3e-6f, -1e-6f, 0.f, 1e-6f, 3e-6f}) {
        Find("Fruit")->SetPosition({0, 50, 0});
        game.RunFrames(2);
        TakeHeard();
        Find("Fruit")->SetPosition({error, 0, error});
        game.RunFrames(2);
        EXPECT_THAT(TakeHeard(), ElementsAre("Hero meets Fruit")) << error;
    }
}

TEST(PhysicsScripts, AHeroWhoWalksThroughACoinMeetsItsMeshOnce) {
    PackedGame game({{"Street",
                      [](auto& scene) {
                          PlaceCrate(scene, "Hero", {-2, 0, 0}, {{"m_IsKinematic", true}});
                          AddComponent(Place(scene, "Coin"), "MeshCollider",
                                       {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}, {"m_IsTrigger", true}});
                      }}},
                    kWithScripts);
    Attach<Ear>("Hero");
    Find("Coin")->SetLocalScale({0.3f, 0.3f, 0.3f});
    for (float x = -2; x < 2; x += 0.1f) {
        Find("Hero")->SetPosition({x, 0, 0});
        game.RunFrames(1);
    }
    EXPECT_THAT(TakeHeard(), ElementsAre("Hero meets Coin", "Hero loses Coin"));
}

TEST(PhysicsScripts, ABlastThatItsFirstFoeEndsHurtsAllFive) {
    static constexpr const char* kFoes[] = {"A", "B", "C", "D", "E"};
    PackedGame game({{"Level",
                      [](auto& scene) {
                          PlaceBox(scene, "Blast", {0, 50, 0}, {{"m_IsTrigger", true}, {"m_Size", {9, 9, 9}}});
                          for (const char* name : kFoes)
                              PlaceCrate(scene, name, {0, 0, 0.5f * float(name[0] - 'A')}, {{"m_IsKinematic", true}});
                      }}},
                    kWithScripts);
    for (const char* name : kFoes) Attach<Ear>(name);
    Attach<Coin>("Blast")->vanish = [](const Ref<GameObject>& blast) { UlmarEngine::Object::Destroy(blast); };
    game.RunFrames(2);
    Find("Blast")->SetPosition({});
    game.RunFrames(2);
    EXPECT_THAT(TakeHeard(), UnorderedElementsAre("A meets Blast", "B meets Blast", "C meets Blast", "D meets Blast",
                                                  "E meets Blast"));
    EXPECT_EQ(std::exchange(Coin::taken, 0), 5);
}

TEST(PhysicsScripts, ACoinThatAHeroReachesWithHandAndFootCountsOnce) {
    constexpr void (*kWays[])(const Ref<GameObject>&) = {
        [](const Ref<GameObject>& coin) { UlmarEngine::Object::Destroy(coin); },
        [](const Ref<GameObject>& coin) { coin->SetActive(false); },
        [](const Ref<GameObject>& coin) { coin->GetComponent<Collider>()->SetEnabled(false); }};
    for (const auto vanish : kWays) {
        PackedGame game({{"Level",
                          [](auto& scene) {
                              PlaceBox(scene, "Coin", {0, 50, 0}, {{"m_IsTrigger", true}});
                              Ref<Transform> hero = PlaceCrate(scene, "Hero", {}, {{"m_IsKinematic", true}});
                              PlaceBox(hero, "Hand", {0.2f, 0, 0});
                          }}},
                        kWithScripts);
        Attach<Coin>("Coin")->vanish = vanish;
        game.RunFrames(2);
        Find("Coin")->SetPosition({});
        game.RunFrames(2);
        EXPECT_EQ(std::exchange(Coin::taken, 0), 1) << std::ranges::find(kWays, vanish) - kWays;
    }
}

TEST(PhysicsScripts, TouchesAreReportedWhileTimeStandsStill) {
    PackedGame game({{"Level",
                      [](auto& scene) {
                          PlaceQuay(scene);
                          PlaceBox(scene, "Zone", {0, 1, 0}, {{"m_IsTrigger", true}});
                          PlaceCrate(scene, "Crate", {0, 50, 0});
                      }}},
                    kWithScripts);
    Ref<Counter> counter = Attach<Counter>("Crate");
    Time::SetTimeScale(0);
    game.RunFrames(2);
    counter->transform()->SetPosition({0, 0.4f, 0});
    game.RunFrames(6);
    EXPECT_EQ(counter->collisions, 5);
    EXPECT_EQ(counter->triggers, 5);
    EXPECT_EQ(counter->transform()->position().y, 0.4f);
}

TEST(PhysicsScripts, HandlersMayRemoveWhatCollidesAndJointsTellOfBreaking) {
    PackedGame game({{"Level",
                      [](auto& scene) {
                          PlaceQuay(scene);
                          PlaceCrate(scene, "Bomb", {0, 1, 0});
                          PlaceCrate(scene, "Other", {3, 1, 0});
                          AddComponent(PlaceCrate(scene, "Load", {50, 0, 0}), "HingeJoint", {{"m_BreakForce", 5}});
                      }}},
                    kWithScripts);
    Ref<Bomb> bomb = Attach<Bomb>("Bomb");
    Ref<Ear> other = Attach<Ear>("Other"), load = Attach<Ear>("Load");
    game.RunFrames(60);
    EXPECT_EQ(TakeReports().size(), 1u); // the immediate destruction is refused
    EXPECT_FALSE(bomb);
    EXPECT_THAT(TakeHeard(), ElementsAre("Other hits Quay")); // in the step in which that went
    EXPECT_LT(other->transform()->position().y, -1);
    EXPECT_NEAR(load->breakingLoad, 5, 0.1f);
}

TEST(PhysicsScripts, InterpolatedBodiesMoveEvenlyBetweenSteps) {
    PackedGame game({{"Level", [](auto& scene) {
                          PlaceCrate(scene, "Steps", {0, 0, 0});
                          Ref<Transform> parent = PlaceCrate(scene, "Behind", {5, 0, 0}, {{"m_Interpolate", 1}});
                          PlaceCrate(parent, "Ahead", {5, 0, 0}, {{"m_Interpolate", 2}});
                      }}});
    Find("Behind")->GetComponent<Rigidbody>()->SetIsKinematic(false); // must not end the interpolation
    PassADay();
    game.RunFrames(50);
    auto height = [](const char* name) { return Find(name)->position().y; };
    int standstills = 0;
    for (int frame = 0; frame < 20; ++frame) {
        const float steps = height("Steps"), behind = height("Behind"), ahead = height("Ahead");
        game.RunFrames(1, 0.005);
        standstills += height("Steps") == steps;
        EXPECT_NEAR(behind - height("Behind"), 0.05f, 0.015f);
        EXPECT_NEAR(ahead - height("Ahead"), 0.05f, 0.015f);
        EXPECT_GE(height("Behind"), height("Steps") - 1e-4f);
        EXPECT_LE(height("Ahead"), height("Steps") + 1e-4f);
    }
    EXPECT_NEAR(standstills, 15, 1);
}

TEST(PhysicsScripts, AWallStopsAnInterpolatedBodyThatAScriptMoves) {
    PackedGame game({{"Level", [](auto& scene) {
                          PlaceBox(scene, "Wall", {3, 0, 0}, {{"m_Size", {1, 9, 9}}});
                          PlaceCrate(scene, "Hero", {0, 0, 0}, {{"m_Interpolate", 1}, {"m_UseGravity", false}});
                      }}});
    for (int frame = 0; frame < 300; ++frame) {
        Find("Hero")->SetPosition(Find("Hero")->position() + Vector3(0.05f, 0, 0));
        game.RunFrames(1, 0.01);
        ASSERT_LT(Find("Hero")->position().x, 2.15f); // it may be some frames ahead of the step that pushes it out
    }
}

TEST(PhysicsScripts, AnInterpolatedKinematicBodyStaysInTheHandThatCarriesIt) {
    PackedGame game({{"Level", [](auto& scene) {
                          const Ref<Transform> jumper = PlaceCrate(scene, "Jumper", {0, 0, 9}, {{"m_Interpolate", 1}});
                          for (const Ref<Transform>& hand : {Place(scene, "Hand"), Place(jumper, "Jumper's hand")})
                              PlaceCrate(hand, "Torch", {1, 0, 0}, {{"m_Interpolate", 1}, {"m_IsKinematic", true}});
                      }}});
    for (int frame = 0; frame < 20; ++frame) {
        for (const char* name : {"Hand", "Jumper's hand"})
            Find(name)->SetPosition(Find(name)->position() + Vector3(0.1f, 0, 0));
        game.RunFrames(1, 0.01);
        for (const char* name : {"Hand", "Jumper's hand"})
            EXPECT_LT(Vector3::Distance(Find(name)->GetChild(0)->localPosition(), {1, 0, 0}), 1e-4f) << name;
    }
}

TEST(PhysicsScripts, AnInterpolatedWindmillTurnsEvenlyAndATurretStaysOnItsTank) {
    PackedGame game({{"Level", [](auto& scene) {
                          for (const Ref<Transform>& parent : {scene, Place(scene, "Tank", {9, 0, 0})})
                              PlaceCrate(parent, parent == scene ? "Mill" : "Turret", {},
                                         {{"m_Interpolate", 1}, {"m_IsKinematic", true}});
                      }}});
    float last = 0;
    for (int frame = 0; frame < 40; ++frame) {
        Find("Tank")->SetPosition({9, 0, 0.1f * float(frame)});
        for (const char* name : {"Mill", "Turret"})
            Find(name)->GetComponent<Rigidbody>()->MoveRotation(Quaternion::Euler(0, float(frame), 0));
        game.RunFrames(1, 0.01);
        const float angle = Find("Mill")->eulerAngles().y;
        if (frame > 5) { EXPECT_NEAR(angle - last, 1, 0.01f); }
        last = angle;
    }
    EXPECT_LT(Vector3::Distance(Find("Turret")->localPosition(), {}), 1e-3f);
    EXPECT_NEAR(Find("Turret")->eulerAngles().y, last, 2.1f); // it turns in each step
}

TEST(PhysicsScripts, InterpolatedBodiesFallOnWhileTheyAreSteeredCarriedOrAnimated) {
    PackedGame game({{"Level", [](auto& scene) {
                          PlaceCrate(scene, "Free", {0, 0, 0});
                          PlaceCrate(scene, "Steered", {5, 0, 0}, {{"m_Interpolate", 1}});
                          PlaceCrate(Place(scene, "Raft", {0, 0, 9}), "Carried", {}, {{"m_Interpolate", 1}});
                          const auto curve = LinearCurve<float>({{0, 0}, {9, 0.01f}});
                          const PackedObject clip = LegacyClipBuilder()
                                                        .Float("", "Rigidbody", "m_Drag", curve)
                                                        .Float("", "SpringJoint", "m_Spring", curve)
                                                        .Build("Slow down");
                          Ref<Transform> animated = PlaceCrate(scene, "Animated", {0, 0, 18}, {{"m_Interpolate", 1}});
                          AddComponent(animated, "SpringJoint", {{"m_Spring", 0}, {"m_Damper", 0}});
                          AddComponent(animated, "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}});
                      }}});
    for (int frame = 0; frame < 100; ++frame) {
        game.RunFrames(1, 0.01);
        for (const char* name : {"Steered", "Raft"})
            Find(name)->SetPosition(Find(name)->position() + Vector3(0.1f, 0, 0));
    }
    const float fallen = Find("Free")->position().y;
    for (const char* name : {"Steered", "Carried", "Animated"})
        EXPECT_NEAR(Find(name)->position().y, fallen, 0.25f) << name; // at most a step behind
}

TEST(PhysicsScripts, AnInterpolatedKinematicHeroTurnsWhileAScriptMovesHim) {
    PackedGame game({{"Level", [](auto& scene) {
                          PlaceCrate(scene, "Hero", {}, {{"m_Interpolate", 1}, {"m_IsKinematic", true}});
                      }}});
    const Ref<Rigidbody> hero = Find("Hero")->GetComponent<Rigidbody>();
    for (int frame = 0; frame < 30; ++frame) {
        hero->MoveRotation(Quaternion::Euler(0, 5 * float(frame), 0));
        hero->transform()->SetPosition({0, 0, 0.1f * float(frame)});
        game.RunFrames(1, 0.03);
        EXPECT_NEAR(hero->rotation().eulerAngles().y, 5 * float(frame), 0.1f);
    }
}

TEST(PhysicsScripts, AddedCollidersFitTheMeshOfTheirGameObject) {
    PackedGame game({{"Level", [](auto& scene) {
                          AddComponent(Place(scene, "Pill", {0, 0, 5}), "MeshFilter",
                                       {{"m_Mesh", GetBuiltin("Mesh", "Capsule.fbx")}});
                      }}});
    const Ref<GameObject> pill = GameObject::Find("Pill");
    EXPECT_FLOAT_EQ(pill->AddComponent<BoxCollider>()->size().y, 2);
    EXPECT_FLOAT_EQ(pill->AddComponent<SphereCollider>()->radius(), 1);
    EXPECT_FLOAT_EQ(pill->AddComponent<CapsuleCollider>()->height(), 2);
    EXPECT_TRUE(pill->AddComponent<MeshCollider>()->sharedMesh());
    EXPECT_EQ(Physics::RaycastAll({0, 0.1f, 0}, {0, 0, 1}, 10, -1).size(), 4u);
}

TEST(PhysicsScripts, RaysFindTheCollidersOfEachLevel) {
    PackedGame game({{"First",
                      [](auto& scene) {
                          PlaceBox(scene, "Button", {0, 0, 5}, {{"m_Size", {2, 1, 0}}});
                      }},
                     {"Second", [](auto& scene) {
                          PackedObject rubber = MakeAsset("PhysicMaterial", "Rubber", {{"bounciness", 1}});
                          AddComponent(Place(scene, "Floor", {0, -3, 0}), "MeshCollider",
                                       {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}, {"m_Material", rubber}});
                      }}});
    RaycastHit hit;
    ASSERT_TRUE(Physics::Raycast({}, {0, 0, 7}, hit, INFINITY, -1));
    EXPECT_EQ(hit.distance(), 5);
    EXPECT_FALSE(Physics::Raycast({}, {}, hit, INFINITY, -1));
    Find("Button")->GetComponent<BoxCollider>()->SetCenter({3, 0, 0});
    EXPECT_FALSE(Physics::Raycast({}, {0, 0, 1}, hit, INFINITY, -1));

    game.LoadLevel("Second");
    EXPECT_FALSE(Physics::Raycast({3, 0, 0}, {0, 0, 1}, hit, INFINITY, -1));
    for (bool convex : {false, true}) {
        Find("Floor")->GetComponent<MeshCollider>()->SetConvex(convex);
        const Array<RaycastHit> hits = Physics::RaycastAll({}, {0, -1, 0}, 10, -1);
        ASSERT_EQ(hits.size(), 1u);
        EXPECT_EQ(hits[0].distance(), 2.5f);
    }
}
