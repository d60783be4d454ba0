#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Solver2D/Dynamics/Body.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "Tests/Animation/PackedScene.h"
#include <map>

/// Adds an "Animation" that plays the clip, or an "Animator" with the controller, in step with the physics.
static void AnimateInStep(const Place3D& place, const std::string& mover, const PackedObject& clip,
                          const PackedObject& controller) {
    if (mover == "Animation")
        AddComponent(place, "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}, {"m_AnimatePhysics", true}});
    else
        AddComponent(place, "Animator", {{"m_Controller", controller}, {"m_UpdateMode", 1}});
}

TEST(PackedAnimation, PlatformsThatAnimatePhysicsCarryWhatLiesOnThem) {
    static constexpr const char* kKinds[] = {"", "2D"};
    const auto makePlatforms = [](const Place3D& scene, const std::string& kind) {
        const auto curve = LinearCurve<Vector3f>({{0, {}}, {9, {9, 0, 0}}});
        const auto platform = [&](const char* name, float height) {
            const Place3D parent = Place(scene, (name + kind).c_str(), {0, height, 0});
            const Place3D placed = Place(parent, "Platform"), load = Place(parent, "Load", {0, 1, 0});
            AddComponent(placed, ("BoxCollider" + kind).c_str(), {{"m_Size.x", 4}});
            AddComponent(placed, ("Rigidbody" + kind).c_str(), {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
            AddComponent(load, ("BoxCollider" + kind).c_str());
            AddComponent(load, ("Rigidbody" + kind).c_str());
            return placed;
        };
        const PackedObject clip = LegacyClipBuilder().Position("", curve).Build("Ride");
        AddComponent(platform("Legacy", 0), "Animation",
                     {{"m_Animation", clip}, {"m_Animations", {clip}}, {"m_AnimatePhysics", true}});
        for (const std::string path : {"", "Platform"}) {
            MuscleClipBuilder clip;
            clip.Position(path, curve);
            if (!path.empty()) clip.Position("", LinearCurve<Vector3f>({{0, {0, 20, 0}}, {9, {0, 20, 1}}}));
            const PackedObject ride = MakeAnimatorClip("Ride", clip);
            const Place3D placed = platform(path.empty() ? "Animator" : "Above", path.empty() ? 10 : 20);
            AddComponent(path.empty() ? placed : placed->parent(), "Animator",
                         {{"m_Controller", MakeController("Rider", {.layers = {{.states = {{"Ride", Play(ride)}}}}})},
                          {"m_UpdateMode", 1}});
        }
    };
    PackedGame game({{"Platforms", [&](const Place3D& scene) {
                          for (const char* kind : kKinds) makePlatforms(scene, kind);
                      }}});
    game.RunFrames(100);
    for (const std::string kind : kKinds)
        for (const char* name : {"Legacy", "Animator", "Above"})
            EXPECT_NEAR(Find((name + kind).c_str())->GetChild(1)->position().x, 1.9f, 0.15f) << name << kind;
}

TEST(PackedAnimation, APlatformThatAnimatesPhysicsDoesntThrowOffItsLoadAsItsClipBegins) {
    static constexpr const char *kKinds[] = {"", "2D"}, *kMovers[] = {"Animation", "Animator"};
    const auto makeSeesaws = [](const Place3D& scene) {
        const Quaternionf left = EulerToQuaternion({0, 0, 0.2f}), right = EulerToQuaternion({0, 0, -0.2f});
        const PackedObject clip = LegacyClipBuilder(AnimationWrapMode::PingPong)
                                      .Rotation("", SmoothCurve<Quaternionf>({{0, left}, {2, right}}))
                                      .Build("Rock");
        const PackedObject ride = MakeAnimatorClip(
            "Rock", MuscleClipBuilder().Rotation("", LoopingCurve<Quaternionf>({{0, left}, {2, right}, {4, left}})));
        const PackedObject controller = MakeController("Rocker", {.layers = {{.states = {{"Rock", Play(ride)}}}}});
        for (const std::string kind : kKinds)
            for (const char* mover : kMovers) {
                const float x = (kind.empty() ? 0.f : 20.f) + (mover == kMovers[0] ? 0.f : 40.f);
                const Place3D seesaw = Place(scene, "Seesaw", {x, 0, 0});
                const Place3D load = Place(scene, (mover + kind).c_str(), {x + 1, 1, 0});
                AddComponent(seesaw, ("BoxCollider" + kind).c_str(), {{"m_Size.x", 6}});
                AddComponent(seesaw, ("Rigidbody" + kind).c_str(), {{"m_IsKinematic", true}});
                AnimateInStep(seesaw, mover, clip, controller);
                AddComponent(load, ("BoxCollider" + kind).c_str());
                AddComponent(load, ("Rigidbody" + kind).c_str());
            }
    };
    PackedGame game({{"Seesaws", makeSeesaws}});
    for (int frame = 0; frame < 50; ++frame) {
        game.RunFrames();
        for (const std::string kind : kKinds)
            for (const char* mover : kMovers)
                ASSERT_NEAR(Find((mover + kind).c_str())->position().y, 1, 0.4f) << frame << mover << kind;
    }
}

TEST(PackedAnimation, ALampAndARagdollBelowATrainThatAnimatesPhysicsStayThere) {
    static constexpr const char* kMovers[] = {"Animation", "Animator"};
    const auto makeTrains = [](const Place3D& scene) {
        const auto curve = LinearCurve<Vector3f>({{0, {}}, {9, {45, 0, 0}}});
        const PackedObject clip = LegacyClipBuilder().Position("Car", curve).Build("Ride");
        const PackedObject ride = MakeAnimatorClip("Ride", MuscleClipBuilder().Position("Car", curve));
        const PackedObject controller = MakeController("Rider", {.layers = {{.states = {{"Ride", Play(ride)}}}}});
        for (const char* mover : kMovers) {
            const Place3D train = Place(scene, mover), car = Place(train, "Car"), lamp = Place(car, "Lamp", {0, -1, 0});
            const PackedObject body = AddComponent(car, "Rigidbody", {{"m_IsKinematic", true}});
            AddComponent(lamp, "Rigidbody");
            AddComponent(lamp, "HingeJoint",
                         {{"m_ConnectedBody", body}, {"m_Anchor", {0, 1, 0}}, {"m_Axis", {0, 0, 1}}});
            const Place3D trunk = Place(car, "Trunk", {2, 0, 0}), arm = Place(trunk, "Arm", {0, 1, 0}); // of a ragdoll
            const PackedObject shoulder = AddComponent(trunk, "Rigidbody", {{"m_UseGravity", false}});
            AddComponent(arm, "Rigidbody", {{"m_UseGravity", false}});
            AddComponent(arm, "CharacterJoint", {{"m_ConnectedBody", shoulder}});
            AnimateInStep(train, mover, clip, controller);
        }
    };
    PackedGame game({{"Trains", makeTrains}});
    for (int frame = 0; frame < 100; ++frame) {
        game.RunFrames();
        for (const char* mover : kMovers) {
            const Place3D lamp = Find(mover)->GetChild(0)->GetChild(0);
            EXPECT_LT(lamp->parent()->InverseTransformPoint(lamp->TransformPoint({0, 1, 0})).magnitude(), 0.02f)
                << mover << frame;
            EXPECT_NEAR(lamp->parent()->GetChild(1)->localPosition().x, 2, 0.02f) << mover << frame;
        }
    }
}

/// What is a child of a lift that sails up and sideways at 2 m/s.
static void MakeFlyingLifts(const Place3D& scene, void (*board)(const Place3D& lift)) {
    const auto way = LinearCurve<Vector3f>({{0, {}}, {9, {18, 18, 0}}});
    const PackedObject clip = LegacyClipBuilder().Position("Lift", way).Build("Ride");
    const PackedObject ride = MakeAnimatorClip("Ride", MuscleClipBuilder().Position("Lift", way));
    const PackedObject controller = MakeController("Lift", {.layers = {{.states = {{"Ride", Play(ride)}}}}});
    for (const char* mover : {"Animation", "Animator"}) {
        const Place3D shaft = Place(scene, mover, {0, 0, mover == std::string("Animator") ? 9.f : 0.f});
        const Place3D lift = Place(shaft, "Lift");
        AddComponent(lift, "BoxCollider", {{"m_Size", {8, 1, 8}}, {"m_Center", {0, -0.5f, 0}}});
        AddComponent(lift, "Rigidbody", {{"m_IsKinematic", true}});
        AnimateInStep(shaft, mover, clip, controller);
        board(lift);
    }
}

TEST(PackedAnimation, CratesStayWhereTheyStandOnTheLiftWhoseChildrenTheyAre) {
    PackedGame game({{"Harbour", [](const Place3D& scene) {
                          MakeFlyingLifts(scene, [](const Place3D& lift) {
                              for (const float height : {0.5f, 1.5f}) {
                                  const Place3D crate = Place(lift, "Crate", {0, height, 0});
                                  AddComponent(crate, "BoxCollider");
                                  AddComponent(crate, "Rigidbody");
                              }
                          });
                      }}});
    game.RunFrames(150);
    for (const char* mover : {"Animation", "Animator"})
        for (const int crate : {0, 1})
            EXPECT_LT(Api::Vector3::Distance(Find(mover)->GetChild(0)->GetChild(crate)->localPosition(),
                                             {0, 0.5f + float(crate), 0}),
                      0.02f)
                << mover << crate;
}

TEST(PackedAnimation, CratesThatComeAboardALiftUnderWayOrLeaveItKeepTheirSpeed) {
    static constexpr const char* kCrates[] = {"Released", "Leaving", "Returning", "Picked up"};
    PackedGame game({{"Harbour", [](const Place3D& scene) {
                          MakeFlyingLifts(scene, [](const Place3D& lift) {
                              PackedObject body;
                              for (int i = 0; i < 4; ++i) {
                                  const Place3D crate = Place(lift, kCrates[i], {2 * float(i) - 3, 0.5f, 0});
                                  AddComponent(crate, "BoxCollider");
                                  body = AddComponent(crate, "Rigidbody", {{"m_IsKinematic", i == 0}});
                              }
                              const Place3D hand = Place(lift, "Hand", {3, 0.5f, 0});
                              AddComponent(hand, "Rigidbody", {{"m_IsKinematic", true}});
                              AddComponent(hand, "FixedJoint", {{"m_ConnectedBody", body}});
                              hand->gameObject()->SetActive(false);
                          });
                      }}});
    game.RunFrames(50);
    for (const char* mover : {"Animation", "Animator"}) {
        const Place3D lift = Find(mover)->GetChild(0), hand = lift->GetChild(4);
        std::vector<Place3D> crates;
        for (int i = 0; i < 4; ++i) crates.push_back(lift->GetChild(i));
        Unwrap<GameObject>(crates[0]->gameObject())->FindComponent<Rigidbody>()->SetIsKinematic(false);
        crates[1]->SetParent(nullptr);
        crates[2]->SetParent(nullptr);
        hand->gameObject()->SetActive(true);
        game.RunFrames(10);
        crates[2]->SetParent(lift);
        hand->gameObject()->SetActive(false);
        game.RunFrames(50);
        for (int i = 0; i < 4; ++i)
            EXPECT_LT(Api::Vector3::Distance(lift->InverseTransformPoint(crates[size_t(i)]->position()),
                                             {2 * float(i) - 3, 0.5f, 0}),
                      0.1f)
                << mover << ", " << kCrates[i];
    }
}

TEST(PackedAnimation, AHeroNeitherSinksIntoTheLiftWhoseChildHeIsNorHovers) {
    PackedGame game({{"Tower", [](const Place3D& scene) {
                          MakeFlyingLifts(scene, [](const Place3D& lift) {
                              AddComponent(Place(lift, "Hero", {0, 1.1f, 0}), "CharacterController");
                          });
                      }}});
    game.RunFrames(10);
    for (int frame = 0; frame < 40; ++frame) {
        game.RunFrames();
        for (const char* mover : {"Animation", "Animator"}) {
            const Place3D hero = Find(mover)->GetChild(0)->GetChild(0);
            Unwrap<GameObject>(hero->gameObject())->FindComponent<CharacterController>()->Move({0, -0.1f, 0});
            EXPECT_NEAR(hero->localPosition().y, 1.08f, 0.005f) << mover; // its skin's width above the lift
        }
    }
}

TEST(PackedAnimation, AnInterpolatedHeroWalksEvenlyOnTheLiftWhoseChildHeIs) {
    static constexpr const char *kBodies[] = {"Rigidbody", "Rigidbody2D"}, *kMovers[] = {"Animation", "Animator"};
    const auto makeLifts = [](const Place3D& scene) {
        const auto way = LinearCurve<Vector3f>({{0, {}}, {9, {0, 18, 0}}});
        const PackedObject clip = LegacyClipBuilder().Position("", way).Build("Rise");
        const PackedObject ride = MakeAnimatorClip("Rise", MuscleClipBuilder().Position("", way));
        const PackedObject controller = MakeController("Lift", {.layers = {{.states = {{"Rise", Play(ride)}}}}});
        for (const std::string body : kBodies)
            for (const std::string mover : kMovers)
                for (const int interpolate : {0, 1}) {
                    const Place3D lift = Place(scene, "Lift");
                    const Place3D hero = Place(lift, (mover + body + std::to_string(interpolate)).c_str());
                    AddComponent(lift, body.c_str(), {{"m_IsKinematic", true}, {"m_Interpolate", interpolate}});
                    AnimateInStep(lift, mover, clip, controller);
                    const char* gravity = body == kBodies[0] ? "m_UseGravity" : "m_GravityScale";
                    AddComponent(hero, body.c_str(), {{"m_Interpolate", 1}, {gravity, 0}});
                }
    };
    PackedGame game({{"Tower", makeLifts}});
    std::map<std::string, float> places;
    for (const std::string mover : kMovers)
        for (const char* interpolate : {"0", "1"}) {
            const std::string solid = mover + "Rigidbody" + interpolate, flat = mover + "Rigidbody2D" + interpolate;
            places[solid] = places[flat] = 0;
            Unwrap<GameObject>(Api::GameObject::Find(solid.c_str()))
                ->FindComponent<Rigidbody>()
                ->SetVelocity({1, 0, 0});
            Unwrap<GameObject>(Api::GameObject::Find(flat.c_str()))
                ->FindComponent<Rigidbody2D>()
                ->GetBody()
                ->SetLinearVelocity({1, 0});
        }
    for (int frame = 0; frame < 40; ++frame) {
        game.RunFrames(1, 0.015);
        for (auto& [hero, before] : places) {
            const Place3D walker = Find(hero.c_str());
            walker->SetPosition(walker->position() + Api::Vector3(0, 0, 0.001f)); // a script pushes him as well
            const Api::Vector3 place = walker->localPosition();
            const float way = place.x - std::exchange(before, place.x);
            if (frame < 10) continue;
            EXPECT_NEAR(way, 0.015f, 1e-3f) << hero;
            EXPECT_NEAR(place.y, 0, 1e-3f) << hero;
        }
    }
    for (const auto& [hero, place] : places) { // steps off
        const Place3D walker = Find(hero.c_str());
        const Api::Vector3 before = walker->position();
        walker->SetParent(nullptr);
        game.RunFrames(1, 0.001);
        EXPECT_LT(Api::Vector3::Distance(walker->position(), before), 0.1f) << hero;
    }
}

TEST(PackedAnimation, AHeroOnAShipIsWhereAScriptPutsHisBodyAndWhereHeWasSwitchedOff) {
    PackedGame game({{"Sea", [](const Place3D& scene) {
                          const PackedObject clip =
                              LegacyClipBuilder()
                                  .Position("", LinearCurve<Vector3f>({{0, {}}, {9, {36, 0, 0}}}))
                                  .Rotation("", LinearCurve<Quaternionf>({{0, {}}, {9, EulerToQuaternion({0, 1, 0})}}))
                                  .Build("Sail");
                          for (const int interpolate : {0, 1}) {
                              const Place3D ship = Place(scene, "Ship");
                              AddComponent(ship, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
                              AddComponent(
                                  ship, "Animation",
                                  {{"m_Animation", clip}, {"m_Animations", {clip}}, {"m_AnimatePhysics", true}});
                              AddComponent(Place(ship, interpolate ? "Smooth" : "Plain"), "Rigidbody",
                                           {{"m_Interpolate", interpolate}, {"m_UseGravity", false}});
                          }
                      }}});
    game.RunFrames(20, 0.013);
    const Place3D plain = Find("Plain"), smooth = Find("Smooth");
    Rigidbody& body = *Unwrap<GameObject>(plain->gameObject())->FindComponent<Rigidbody>();
    const Api::Vector3 goal = plain->parent()->TransformPoint(0, 0, 5);
    body.SetPosition({goal.x, goal.y, goal.z});
    body.MoveRotation(EulerToQuaternion({0, 2, 0}));
    for (const bool isOn : {false, true}) {
        smooth->gameObject()->SetActive(isOn);
        game.RunFrames(4, 0.013);
    }
    EXPECT_NEAR(plain->localPosition().z, 5, 0.01f);
    EXPECT_NEAR(plain->forward().x, std::sin(2.0f), 0.05f);
    EXPECT_NEAR(smooth->localPosition().magnitude(), 0, 0.01f);

    Unwrap<GameObject>(smooth->gameObject())->FindComponent<Rigidbody>()->MoveRotation(EulerToQuaternion({0, 2, 0}));
    smooth->SetPosition(smooth->position() + Api::Vector3(0, 1, 0));
    game.RunFrames(4, 0.013);
    EXPECT_NEAR(smooth->forward().x, std::sin(2.0f), 0.05f);
}

TEST(PackedAnimation, AHeroWhoGetsUpSweepsNothingAside) {
    static constexpr const char* kMovers[] = {"Animation", "Animator"};
    const auto makeHeroes = [](const Place3D& scene) {
        const auto curve = LinearCurve<Vector3f>({{0, {}}, {1, {0, 0, 0.1f}}});
        const PackedObject clip = LegacyClipBuilder(AnimationWrapMode::Loop).Position("Arm", curve).Build("Stand");
        const PackedObject stand = MakeAnimatorClip("Stand", MuscleClipBuilder().Position("Arm", curve));
        const PackedObject controller = MakeController("Hero", {.layers = {{.states = {{"Stand", Play(stand)}}}}});
        for (const char* mover : kMovers) {
            const Place3D hero = Place(scene, mover, {mover == kMovers[0] ? 0.f : 20.f, 0, 0});
            const Place3D arm = Place(hero, "Arm"), crate = Place(hero, "Crate", {1.1f, 0, 0});
            AddComponent(arm, "BoxCollider");
            AddComponent(arm, "Rigidbody", {{"m_IsKinematic", true}});
            AddComponent(crate, "BoxCollider");
            AddComponent(crate, "Rigidbody", {{"m_UseGravity", false}, {"m_Drag", 10}});
            AnimateInStep(hero, mover, clip, controller);
        }
    };
    PackedGame game({{"Heroes", makeHeroes}});
    game.RunFrames(5);
    for (const bool isUp : {false, true}) {
        for (const char* mover : kMovers) {
            const Place3D hero = Find(mover);
            for (const auto& part : hero->gameObject()->GetComponents<Api::Behaviour>()) part->SetEnabled(isUp);
            if (!isUp) hero->GetChild(0)->SetLocalPosition({2.08f, 0, 0}); // touches the crate
        }
        game.RunFrames(20);
    }
    for (const char* mover : kMovers) {
        EXPECT_NEAR(Find(mover)->GetChild(0)->localPosition().x, 0, 0.01f) << mover;
        EXPECT_NEAR(Find(mover)->GetChild(1)->localPosition().x, 1.1f, 0.1f) << mover;
    }
}

TEST(PackedAnimation, ABlowThatBeginsWithoutAFadeFlingsNothingAway) {
    static constexpr const char* kMovers[] = {"Animation", "Animator"};
    const auto makeHeroes = [](const Place3D& scene) {
        const auto low = LinearCurve<Vector3f>({{0, {}}, {1, {0, 0, 0.1f}}});
        const auto high = LinearCurve<Vector3f>({{0, {0.3f, 0, 0}}, {1, {0.3f, 0, 0.1f}}});
        const std::vector<PackedObject> clips{
            LegacyClipBuilder(AnimationWrapMode::Loop).Position("Arm", low).Build("Idle"),
            LegacyClipBuilder().Position("Arm", high).Build("Strike")};
        const PackedObject idle = MakeAnimatorClip("Idle", MuscleClipBuilder().Position("Arm", low));
        const PackedObject strike = MakeAnimatorClip("Strike", MuscleClipBuilder().Position("Arm", high));
        const ControllerPlan plan{
            .parameters = {TriggerParameter("Go")},
            .layers = {{.states = {{.name = "Idle", .motion = Play(idle), .transitions = {{"Strike", {If("Go")}}}},
                                   {.name = "Strike", .motion = Play(strike)}}}}};
        for (const char* mover : kMovers) {
            const Place3D hero = Place(scene, mover, {mover == kMovers[0] ? 0.f : 20.f, 0, 0});
            const Place3D arm = Place(hero, "Arm"), foe = Place(hero, "Foe", {0.99f, 0, 0});
            for (const Place3D& body : {arm, foe}) {
                AddComponent(body, "BoxCollider");
                AddComponent(body, "Rigidbody", {{"m_IsKinematic", body == arm}, {"m_UseGravity", false}});
            }
            if (mover == kMovers[0])
                AddComponent(hero, "Animation",
                             {{"m_Animation", clips[0]}, {"m_Animations", clips}, {"m_AnimatePhysics", true}});
            else
                AddComponent(hero, "Animator", {{"m_Controller", MakeController("Hero", plan)}, {"m_UpdateMode", 1}});
        }
    };
    PackedGame game({{"Heroes", makeHeroes}});
    game.RunFrames(5);
    Find("Animation")->gameObject()->GetComponent<Api::Animation>()->Play("Strike");
    Find("Animator")->gameObject()->GetComponent<Api::Animator>()->SetTrigger("Go");
    game.RunFrames(10);
    for (const char* mover : kMovers) {
        EXPECT_NEAR(Find(mover)->GetChild(0)->localPosition().x, 0.3f, 0.01f) << mover;
        EXPECT_NEAR(Find(mover)->GetChild(1)->localPosition().x, 1.3f, 0.1f) << mover;
    }
}
