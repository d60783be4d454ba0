// Interpolated bodies whose speed or kind changes between two physics steps.
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/PackedGame.h"
#include <functional>
#include <gtest/gtest.h>
#include <map>

namespace Api = UlmarEngine;

static Script::Ref<Api::Transform> Find(const char* name) { return Api::GameObject::Find(name)->transform(); }
static Rigidbody& BodyOf(const char* name) {
    return *Unwrap<GameObject>(Api::GameObject::Find(name))->FindComponent<Rigidbody>();
}

namespace {
/// Holds its body upright and within a field in each fixed step, and leaves it its speed.
struct Fence : Api::ScriptBehaviour {
    static void Describe(Script::Description<Fence>& type) {
        type.Class<Api::ScriptBehaviour>("Fence");
        type.Method("FixedUpdate", &Fence::FixedUpdate);
    }
    void FixedUpdate() {
        const Api::Vector3 position = transform()->position();
        transform()->SetPosition({std::min(position.x, 1.0f), position.y, 0});
        transform()->SetRotation(Api::Quaternion::identity());
    }
};
struct Arrowhead : Api::ScriptBehaviour {
    static void Describe(Script::Description<Arrowhead>& type) {
        type.Class<Api::ScriptBehaviour>("Arrowhead");
        type.Method("OnTriggerEnter", &Arrowhead::OnTriggerEnter);
    }
    void OnTriggerEnter() { react(); }
    std::function<void()> react;
};
/// Notes after the steps of a frame how far the smooth fist is from the plain one, before an animation moves them on.
struct Referee : Api::ScriptBehaviour {
    static void Describe(Script::Description<Referee>& type) {
        type.Class<Api::ScriptBehaviour>("Referee");
        type.Method("Update", &Referee::Update);
    }
    void Update() {
        const Vector3f gap = BodyOf("Smooth/Arm/Fist").GetPosition() - BodyOf("Plain/Arm/Fist").GetPosition();
        farthest = std::max(farthest, Magnitude(gap));
    }
    float farthest = 0;
};
} // namespace

TEST(Interpolation, ABallFliesForwardsWheneverItIsKicked) {
    PackedGame game({{"Field", [](auto& scene) {
                          AddComponent(Place(scene, "Ball"), "Rigidbody", {{"m_Interpolate", 1}});
                      }}});
    for (int wait = 0; wait < 5; ++wait) {
        BodyOf("Ball").SetVelocity({});
        BodyOf("Ball").SetPosition({});
        game.RunFrames(1 + wait, 0.006);
        BodyOf("Ball").SetVelocity({30, 0, 0});
        for (int frame = 0; frame < 9; ++frame) {
            game.RunFrames(1, 0.006);
            EXPECT_GT(Find("Ball")->position().x, -1e-3f) << wait << ", " << frame;
        }
    }
}

TEST(Interpolation, ACrateThatFreezesInFlightIsCarriedFromWhereItIs) {
    PackedGame game({{"Yard", [](auto& scene) {
                          for (const int interpolate : {0, 1})
                              AddComponent(Place(Place(scene, interpolate ? "Smooth hook" : "Plain hook"),
                                                 interpolate ? "Smooth" : "Plain"),
                                           "Rigidbody", {{"m_Interpolate", interpolate}});
                      }}});
    game.RunFrames(72, 0.007);
    for (const char* name : {"Plain", "Smooth"}) BodyOf(name).SetIsKinematic(true);
    for (int frame = 0; frame < 9; ++frame) {
        for (const char* hook : {"Plain hook", "Smooth hook"}) Find(hook)->SetPosition({0.1f * float(frame), 0, 0});
        game.RunFrames(1, 0.007);
    }
    EXPECT_LT(Find("Plain")->position().y, -1);
    EXPECT_NEAR(Find("Smooth")->position().y, Find("Plain")->position().y, 0.1f); // at most a step behind
}

TEST(Interpolation, ABallRollsOnWhileAScriptPushesItHoweverFast) {
    for (const auto& [push, seconds] : {std::pair(0.004f, 0.007), {1.5f, 0.05}}) {
        PackedGame game({{"Field", [](auto& scene) {
                              for (const int interpolate : {0, 1})
                                  AddComponent(Place(scene, interpolate ? "Smooth" : "Plain"), "Rigidbody",
                                               {{"m_Interpolate", interpolate}});
                          }}});
        for (const char* name : {"Plain", "Smooth"}) BodyOf(name).SetVelocity({2, 0, 0});
        for (double time = 0; time < 1.4; time += seconds) {
            for (const char* name : {"Plain", "Smooth"})
                Find(name)->SetPosition(Find(name)->position() + Api::Vector3(push, 0, 0));
            game.RunFrames(1, seconds);
        }
        EXPECT_GT(Find("Plain")->position().x, 3);
        EXPECT_NEAR(Find("Smooth")->position().x / Find("Plain")->position().x, 1, 0.03f);
        EXPECT_NEAR(Find("Smooth")->position().y, Find("Plain")->position().y, 0.3f);
    }
}

TEST(Interpolation, ABallBouncesNoHigherWhileAScriptPushesItAsideOrTurnsIt) {
    PackedGame game({{"Yard", [](auto& scene) {
                          const auto rubber = MakeAsset("PhysicMaterial", "Rubber", {{"bounciness", 0.9f}});
                          AddComponent(Place(scene, "Floor", {0, -0.5f, 0}), "BoxCollider",
                                       {{"m_Size", {99, 1, 99}}, {"m_Material", rubber}});
                          const auto tilted = Place(scene, "Tilted");
                          tilted->SetRotation(Api::Quaternion::Euler(10, 20, 30));
                          for (const char* name : {"Plain", "Pushed", "Turned"}) {
                              const auto ball = Place(tilted, name);
                              ball->SetPosition({0, 3, 3.f * float(*name % 8)});
                              AddComponent(ball, "SphereCollider", {{"m_Material", rubber}});
                              AddComponent(ball, "Rigidbody", {{"m_Interpolate", name != std::string("Plain")}});
                          }
                      }}});
    std::map<std::string, float> heights;
    for (int frame = 0; frame < 420; ++frame) {
        Find("Pushed")->SetPosition(Find("Pushed")->position() + Api::Vector3(0.01f, 0, 0));
        Find("Turned")->SetRotation(Api::Quaternion::Euler(0, float(frame), 0));
        game.RunFrames(1, 0.016);
        if (frame < 300) continue; // the fifth bounce follows
        for (const char* name : {"Plain", "Pushed", "Turned"})
            heights[name] = std::max(heights[name], Find(name)->position().y);
    }
    EXPECT_GT(heights["Plain"], 0.8f);
    for (const char* name : {"Pushed", "Turned"}) EXPECT_NEAR(heights[name], heights["Plain"], 0.05f) << name;
}

TEST(Interpolation, ABallStaysInTheHoleThatAScriptPutsItInto) {
    PackedGame game(
        {{"Green", [](auto& scene) {
              for (const char* name : {"Stopped", "Kinematic"})
                  AddComponent(Place(scene, name), "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
          }}});
    for (const char* name : {"Stopped", "Kinematic"}) BodyOf(name).SetVelocity({5, 0, 0});
    game.RunFrames(30, 0.007);
    for (const char* name : {"Stopped", "Kinematic"}) Find(name)->SetPosition({1, 0, 0});
    BodyOf("Stopped").SetVelocity({});
    BodyOf("Kinematic").SetIsKinematic(true);
    game.RunFrames(9, 0.007);
    for (const char* name : {"Stopped", "Kinematic"}) EXPECT_NEAR(Find(name)->position().x, 1, 1e-4f) << name;
}

TEST(Interpolation, ABallThatFellBesideItsThinFloorIsPutBackOntoIt) {
    for (int wait = 0; wait < 5; ++wait) {
        PackedGame game({{"Pitch", [](auto& scene) {
                              AddComponent(Place(scene, "Floor"), "MeshCollider",
                                           {{"m_Mesh", GetBuiltin("Mesh", "New-Plane.fbx")}});
                              const auto ball = Place(scene, "Ball", {7, 0.05f, 0});
                              AddComponent(ball, "SphereCollider", {{"m_Radius", 0.05f}});
                              AddComponent(ball, "Rigidbody", {{"m_Interpolate", 1}});
                          }}});
        game.RunFrames(85 + wait, 0.007);
        ASSERT_LT(Find("Ball")->position().y, -1.3f);
        Find("Ball")->SetPosition({4, 0.05f, 0});
        game.RunFrames(30, 0.007);
        EXPECT_NEAR(Find("Ball")->position().y, 0.05f, 0.01f) << wait;
    }
}

TEST(Interpolation, ACarStandsStraightWhenAScriptPutsItOnItsWheels) {
    PackedGame game(
        {{"Track", [](auto& scene) {
              AddComponent(Place(scene, "Car"), "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
          }}});
    BodyOf("Car").SetAngularVelocity({1, 3, 5});
    game.RunFrames(30, 0.007);
    Find("Car")->SetRotation(Api::Quaternion::identity());
    BodyOf("Car").SetAngularVelocity({});
    for (int frame = 0; frame < 9; ++frame) {
        game.RunFrames(1, 0.007);
        EXPECT_NEAR(Find("Car")->forward().x, 0, 1e-3f);
    }
}

TEST(Interpolation, AShipSpinsOnWhileAScriptSteersIt) {
    PackedGame game({{"Space", [](auto& scene) {
                          for (const int interpolate : {0, 1, 2})
                              AddComponent(Place(scene, std::to_string(interpolate).c_str()), "Rigidbody",
                                           {{"m_Interpolate", interpolate}, {"m_UseGravity", false}});
                      }}});
    for (const char* name : {"0", "1", "2"}) BodyOf(name).SetAngularVelocity({0, 1, 0});
    for (int frame = 0; frame < 150; ++frame) {
        for (const char* name : {"0", "1", "2"}) Find(name)->Rotate({0, 1, 0}, 0.1f);
        game.RunFrames(1, 0.007);
    }
    EXPECT_GT(Find("0")->eulerAngles().y, 60);
    for (const char* name : {"1", "2"}) EXPECT_NEAR(Find(name)->eulerAngles().y, Find("0")->eulerAngles().y, 2);
}

TEST(Interpolation, AThrownAxeSpinsEvenlyAboutItsHeadInTheWind) {
    PackedGame game(
        {{"Forest", [](auto& scene) {
              for (const int interpolate : {1, 2}) {
                  const auto axe = Place(scene, std::to_string(interpolate).c_str(), {0, 9.f * float(interpolate), 0});
                  AddComponent(axe, "BoxCollider", {{"m_Center", {1, 0, 0}}});
                  AddComponent(axe, "Rigidbody", {{"m_Interpolate", interpolate}, {"m_UseGravity", false}});
              }
          }}});
    for (const char* name : {"1", "2"}) {
        BodyOf(name).SetAngularVelocity({0, 0, 6});
        for (int frame = 0; frame < 60; ++frame) {
            const Api::Vector3 before = Find(name)->position();
            game.RunFrames(1, 0.007);
            Find(name)->SetPosition(Find(name)->position() + Api::Vector3(0.007f, 0, 0));
            if (frame < 9) continue;
            ASSERT_NEAR((Find(name)->position() - before).magnitude() / 0.007f, 6, 1.2f) << name;
        }
    }
}

TEST(Interpolation, ABallFliesOnEvenlyWhenItsParentChanges) {
    PackedGame game(
        {{"Harbour", [](auto& scene) {
              AddComponent(Place(scene, "Ball"), "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
              Place(scene, "Ship", {3, 0, 0});
          }}});
    BodyOf("Ball").SetVelocity({5, 0, 0});
    game.RunFrames(20, 0.006);
    for (const auto& parent : {Find("Ship"), Script::Ref<Api::Transform>(), Find("Ship")}) {
        const float before = Find("Ball")->position().x;
        Find("Ball")->SetParent(parent);
        game.RunFrames(1, 0.006);
        EXPECT_NEAR(Find("Ball")->position().x - before, 0.03f, 1e-4f);
    }
}

TEST(Interpolation, ABallThatAHeroDropsAsHeIsTeleportedAppearsWithHim) {
    PackedGame game({{"Hall", [](auto& scene) {
                          AddComponent(Place(Place(scene, "Hero"), "Ball"), "Rigidbody", {{"m_Interpolate", 1}});
                      }}});
    for (float place = 1; place < 6; ++place) {
        BodyOf("Ball").SetIsKinematic(true);
        game.RunFrames(9, 0.006);
        Find("Hero")->SetPosition({place, 0, 0});
        BodyOf("Ball").SetIsKinematic(false);
        game.RunFrames(1, 0.006);
        EXPECT_NEAR(Find("Ball")->position().x, place, 1e-4f);
    }
}

TEST(Interpolation, AMagnetThatIsDroppedAndSticksAtOnceStaysThere) {
    PackedGame game({{"Workshop", [](auto& scene) {
                          AddComponent(Place(Place(scene, "Hand", {5, 0, 0}), "Magnet"), "Rigidbody",
                                       {{"m_Interpolate", 1}, {"m_IsKinematic", true}});
                          Place(scene, "Fridge", {9, 0, 0});
                      }}});
    game.RunFrames(9);
    BodyOf("Magnet").SetIsKinematic(false);
    Find("Magnet")->SetParent(Find("Fridge"));
    BodyOf("Magnet").SetIsKinematic(true);
    for (int frame = 0; frame < 4; ++frame) {
        game.RunFrames(1, 0.006);
        EXPECT_NEAR(Find("Magnet")->position().x, 5, 1e-4f) << frame;
    }
}

namespace {
/// An arrow flies at a foe, who steps aside.
struct Shot : testing::Test, PackedGame {
    Shot()
        : PackedGame({{"Range",
                       [](auto& scene) {
                           for (const bool isFoe : {false, true}) {
                               const auto body = Place(scene, isFoe ? "Foe" : "Arrow", {isFoe ? 5.0f : 0, 0, 0});
                               AddComponent(body, "BoxCollider", {{"m_IsTrigger", isFoe}});
                               AddComponent(body, "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
                           }
                       }}},
                     {.registerScripts = [] { Script::RegisterTypes<Arrowhead>(); }}) {
        BodyOf("Arrow").SetVelocity({20, 0, 0});
        BodyOf("Foe").SetVelocity({0, 0, 1});
    }
    const Script::Ref<Api::Transform> arrow = Find("Arrow");
    const Script::Ref<Arrowhead> head = arrow->gameObject()->AddComponent<Arrowhead>();
};
} // namespace

TEST_F(Shot, SticksWhereItHits) {
    head->react = [&] {
        arrow->SetParent(Find("Foe"));
        BodyOf("Arrow").SetIsKinematic(true);
    };
    RunFrames(40, 0.013);
    EXPECT_NEAR(arrow->localPosition().x, -0.8f, 0.4f);
}

TEST_F(Shot, IsNotSeenOnItsWayBackToTheStart) {
    head->react = [&] {
        BodyOf("Arrow").SetIsKinematic(true); // halts it
        arrow->SetPosition({});
        BodyOf("Arrow").SetIsKinematic(false);
        head->react = [] {};
    };
    for (int frame = 0; frame < 40; ++frame) {
        const float before = arrow->position().x;
        RunFrames(1, 0.013);
        EXPECT_TRUE(arrow->position().x >= before || arrow->position().x == 0) << arrow->position().x;
    }
    EXPECT_EQ(arrow->position().x, 0);
}

TEST(Interpolation, APaddleRestsWhereAScriptHoldsItBackInEachStep) {
    PackedGame game(
        {{"Field",
          [](auto& scene) {
              for (const int interpolate : {0, 1}) {
                  const auto paddle = Place(scene, interpolate ? "Smooth" : "Plain");
                  AddComponent(paddle, "Rigidbody", {{"m_Interpolate", interpolate}, {"m_UseGravity", false}});
                  paddle->gameObject()->template AddComponent<Fence>();
              }
          }}},
        {.registerScripts = [] { Script::RegisterTypes<Fence>(); }});
    for (const char* name : {"Plain", "Smooth"}) {
        BodyOf(name).SetVelocity({5, 0, 1});
        BodyOf(name).SetAngularVelocity({0, 3, 0});
    }
    game.RunFrames(50, 0.007);
    for (int frame = 0; frame < 9; ++frame) {
        game.RunFrames(1, 0.007);
        EXPECT_LT((Find("Smooth")->position() - Find("Plain")->position()).magnitude(), 1e-3f);
        EXPECT_NEAR(Find("Smooth")->forward().x, Find("Plain")->forward().x, 1e-3f);
    }
}

TEST(Interpolation, AHeroFliesOnEvenlyWheneverHisGrapplingHookCatches) {
    PackedGame game(
        {{"Canyon", [](auto& scene) {
              const PackedObject hero =
                  AddComponent(Place(scene, "Hero"), "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
              const auto hook = Place(scene, "Hook", {0, 30, 0});
              AddComponent(hook, "Rigidbody", {{"m_IsKinematic", true}});
              AddComponent(hook, "ConfigurableJoint", {{"m_ConnectedBody", hero}}); // all free: the rope is slack
          }}});
    const auto hook = Api::GameObject::Find("Hook");
    BodyOf("Hero").SetVelocity({15, 0, 0});
    game.RunFrames(9, 0.006);
    for (int frame = 0; frame < 20; ++frame) {
        const float before = Find("Hero")->position().x;
        hook->SetActive(frame % 2);
        game.RunFrames(1, 0.006);
        EXPECT_NEAR(Find("Hero")->position().x - before, 0.09f, 1e-3f) << frame;
    }
}

TEST(Interpolation, AHeroStandsStillInACabinOfAShipThatHeaves) {
    PackedGame game({{"Sea", [](auto& scene) {
                          const auto ship = Place(scene, "Ship");
                          AddComponent(ship, "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
                          AddComponent(ship, "BoxCollider", {{"m_Size", {9, 1, 9}}});
                          for (const float wall : {-1.f, 1.f})
                              AddComponent(Place(ship, "Wall", {wall, 1, 0}), "BoxCollider");
                          AddComponent(Place(ship, "Hero", {0, 1.6f, 0}), "CharacterController", {{"m_Radius", 0.4f}});
                      }}});
    auto& hero = *Unwrap<GameObject>(Api::GameObject::Find("Hero"))->FindComponent<CharacterController>();
    for (int frame = 0; frame < 40; ++frame) {
        BodyOf("Ship").SetVelocity({6, frame < 20 ? -3.f : 3.f, 0});
        game.RunFrames(1, 0.033);
        hero.Move({0, -0.05f, 0});
        const Api::Vector3 place = Find("Hero")->localPosition();
        EXPECT_NEAR(place.x, 0, 2e-3f) << frame;
        EXPECT_NEAR(place.y, 1.58f, 2e-3f) << frame;
    }
}

TEST(Interpolation, ACarThatComesNearHidesWhatIsBehindItAsItIsDrawn) { // and not the lens flares of its headlights
    PackedGame game({{"Road", [](auto& scene) {
                          const auto car = Place(scene, "Car", {0, 0, 30});
                          AddComponent(car, "BoxCollider");
                          AddComponent(car, "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
                      }}});
    BodyOf("Car").SetVelocity({0, 0, -20});
    for (int frame = 0; frame < 9; ++frame) {
        game.RunFrames(1, 0.033);
        RaycastInstanceHit hit;
        ASSERT_TRUE(GetIRaycast()->Raycast({{}, {0, 0, 1}}, ~0u, hit, 99));
        const float nose = Find("Car")->position().z - 0.5f;
        EXPECT_NEAR(hit.shownDistance, nose, 1e-3f);
        const Ray fromTheSide{{-9, 0, nose - 0.05f}, {1, 0, 0}};
        EXPECT_TRUE(!GetIRaycast()->Raycast(fromTheSide, ~0u, hit, 9) || hit.shownDistance > 9);
    }
}

TEST(Interpolation, AHeroStaysAboardATrainThatAClipMoves) {
    PackedGame game({{"Line", [](auto& scene) {
                          const auto train = Place(scene, "Train");
                          const auto way = LinearCurve<Vector3f>({{0, {}}, {9, {36, 0, 0}}});
                          const PackedObject ride = LegacyClipBuilder().Position("", way).Build("Ride");
                          AddComponent(train, "Animation",
                                       {{"m_Animation", ride}, {"m_Animations", {ride}}, {"m_AnimatePhysics", true}});
                          AddComponent(train, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
                          AddComponent(Place(train, "Hero"), "CharacterController");
                      }}});
    auto& hero = *Unwrap<GameObject>(Api::GameObject::Find("Hero"))->FindComponent<CharacterController>();
    for (int frame = 0; frame < 30; ++frame) {
        game.RunFrames(1, 0.033);
        hero.Move({0, 0, 0.01f});
    }
    EXPECT_GT(Find("Train")->position().x, 3);
    EXPECT_LT(Api::Vector3::Distance(Find("Hero")->localPosition(), {0, 0, 0.3f}), 2e-3f);
}

TEST(Interpolation, ACrateOnAConveyorIsNotSeenOnItsWayBackToTheStart) {
    PackedGame game(
        {{"Factory", [](auto& scene) {
              const PackedObject ride =
                  LegacyClipBuilder().Position("", LinearCurve<Vector3f>({{0, {}}, {1, {10, 0, 0}}})).Build("Ride");
              for (const int interpolate : {1, 2}) {
                  const auto crate = Place(scene, std::to_string(interpolate).c_str());
                  AddComponent(
                      crate, "Animation",
                      {{"m_Animation", ride}, {"m_Animations", {ride}}, {"m_WrapMode", 2}, {"m_AnimatePhysics", true}});
                  AddComponent(crate, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", interpolate}});
              }
          }}});
    std::map<std::string, float> places;
    for (int frame = 0; frame < 300; ++frame) {
        game.RunFrames(1, 0.007);
        for (const char* name : {"1", "2"}) {
            const float way = Find(name)->position().x - std::exchange(places[name], Find(name)->position().x);
            EXPECT_TRUE(way > -1e-3f || way < -9) << name << ", " << frame << ": " << way;
        }
    }
}

TEST(Interpolation, AFistStrikesWhereItsAnimationHasIt) {
    const auto level = [](auto& scene) {
        const PackedObject punch = LegacyClipBuilder()
                                       .Position("Arm", LinearCurve<Vector3f>({{0, {}}, {1, {5, 0, 0}}}))
                                       .Position("Arm/Fist", LinearCurve<Vector3f>({{0, {}}, {1, {5, 0, 0}}}))
                                       .Build("Punch");
        for (const int interpolate : {0, 1}) {
            const auto boxer = Place(scene, interpolate ? "Smooth" : "Plain"), arm = Place(boxer, "Arm");
            for (const auto& limb : {arm, Place(arm, "Fist")})
                AddComponent(limb, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", interpolate}});
            AddComponent(boxer, "Animation", {{"m_Animation", punch}, {"m_Animations", {punch}}});
        }
    };
    PackedGame game({{"Ring", level}}, {.registerScripts = [] { Script::RegisterTypes<Referee>(); }});
    const auto referee = Api::GameObject::Find("Smooth")->AddComponent<Referee>();
    game.RunFrames(25, 0.033);
    EXPECT_GT(BodyOf("Plain/Arm/Fist").GetPosition().x, 7);
    EXPECT_LT(referee->farthest, 1e-3f);
}

TEST(Interpolation, AFistStaysInItsFoeWhileTimeStandsStillAtTheBlow) { // or it would hit him twice
    const auto level = [](auto& scene) {
        const PackedObject punch =
            LegacyClipBuilder().Position("Fist", LinearCurve<Vector3f>({{0, {}}, {1, {5, 0, 0}}})).Build("Punch");
        const auto boxer = Place(scene, "Boxer");
        AddComponent(Place(boxer, "Fist"), "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
        AddComponent(boxer, "Animation",
                     {{"m_Animation", punch}, {"m_Animations", {punch}}, {"m_AnimatePhysics", true}});
    };
    PackedGame game({{"Ring", level}});
    game.RunFrames(20, 0.015);
    const float place = BodyOf("Fist").GetPosition().x;
    Api::Time::SetTimeScale(0);
    for (int frame = 1; frame < 4; ++frame) {
        Find("Boxer")->SetPosition({0, 0, 0.001f * float(frame)});
        game.RunFrames();
        EXPECT_NEAR(BodyOf("Fist").GetPosition().x, place, 1e-3f);
    }
}
