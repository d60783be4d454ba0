// Interpolated bodies whose speed or kind changes between two physics steps.
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Support/PackedGame.h"
#include <functional>
#include <gtest/gtest.h>

namespace Api = UlmarEngine;

static Script::Ref<Api::Transform> Find(const char* name) { return Api::GameObject::Find(name)->transform(); }
static Rigidbody& BodyOf(const char* name) {
    return *Unwrap<GameObject>(Api::GameObject::Find(name))->FindComponent<Rigidbody>();
}

namespace {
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
/// Keeps a ball on its own side of the field.
struct Keeper : Api::ScriptBehaviour {
    static void Describe(Script::Description<Keeper>& type) {
        type.Class<Api::ScriptBehaviour>("Keeper");
        type.Method("FixedUpdate", &Keeper::FixedUpdate);
    }
    void FixedUpdate() {
        Api::Vector3 position = transform()->position();
        position.x = std::min(position.x, 0.0f);
        transform()->SetPosition(position);
        farthest = std::max(farthest, BodyOf("Ball").GetPosition().x);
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
    for (const auto& [push, seconds, everyNth] : {std::tuple(0.004f, 0.007, 1), {0.004f, 0.007, 2}, {1.5f, 0.05, 1}}) {
        PackedGame game({{"Field", [](auto& scene) {
                              for (const int interpolate : {0, 1})
                                  AddComponent(Place(scene, interpolate ? "Smooth" : "Plain"), "Rigidbody",
                                               {{"m_Interpolate", interpolate}});
                          }}});
        for (const char* name : {"Plain", "Smooth"}) BodyOf(name).SetVelocity({2, 0, 0});
        for (int frame = 0; frame * seconds < 1.4; ++frame) {
            for (const char* name : {"Plain", "Smooth"})
                if (frame % everyNth == 0) Find(name)->SetPosition(Find(name)->position() + Api::Vector3(push, 0, 0));
            game.RunFrames(1, seconds);
        }
        EXPECT_GT(Find("Plain")->position().x, 3);
        EXPECT_NEAR(Find("Smooth")->position().x / Find("Plain")->position().x, 1, 0.03f);
        EXPECT_NEAR(Find("Smooth")->position().y, Find("Plain")->position().y, 0.3f);
    }
}

TEST(Interpolation, WhatIsPutElsewhereIsNotSeenOnItsWay) {
    const char* const kWays[] = {"By its body", "By its transform"};
    PackedGame game(
        {{"Hall", [&](auto& scene) {
              for (const char* way : kWays)
                  AddComponent(Place(scene, way), "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
          }}});
    for (float place = 9; place < 50; place += 9) { // at various times in a step
        game.RunFrames(9, 0.005);
        BodyOf(kWays[0]).SetPosition({place, 0, 0});
        Find(kWays[1])->SetPosition({place, 0, 0});
        for (int frame = 0; frame < 4; ++frame) {
            game.RunFrames(1, 0.005);
            for (const char* way : kWays) EXPECT_NEAR(std::remainder(Find(way)->position().x, 9), 0, 1e-3f) << way;
        }
    }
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

TEST(Interpolation, ALiftGoesAsFarAsAScriptMovesIt) {
    PackedGame game(
        {{"Yard", [](auto& scene) {
              AddComponent(Place(scene, "Lift"), "Rigidbody", {{"m_Interpolate", 1}, {"m_IsKinematic", true}});
          }}});
    for (int frame = 0; frame < 60; ++frame) {
        Find("Lift")->SetPosition(Find("Lift")->position() + Api::Vector3(0.1f, 0, 0));
        game.RunFrames(1, 0.007);
    }
    EXPECT_NEAR(Find("Lift")->position().x, 6, 1e-3f);
}

TEST(Interpolation, ABallThatIsHeldBackInEachStepStaysThere) {
    const auto level = [](auto& scene) {
        AddComponent(Place(scene, "Ball"), "Rigidbody", {{"m_Interpolate", 1}, {"m_UseGravity", false}});
    };
    PackedGame game({{"Field", level}}, {.registerScripts = [] { Script::RegisterTypes<Keeper>(); }});
    const auto keeper = Api::GameObject::Find("Ball")->AddComponent<Keeper>();
    BodyOf("Ball").SetVelocity({5, 0, 0});
    game.RunFrames(10, 0.02);
    EXPECT_EQ(keeper->farthest, 0);
    const float place = Find("Ball")->position().x;
    for (int frame = 0; frame < 9; ++frame) {
        game.RunFrames(1, 0.007);
        EXPECT_NEAR(Find("Ball")->position().x, place, 1e-4f) << "it trembles";
    }
}
