#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "Tests/Animation/PackedScene.h"

/// Adds an "Animation" that plays the clip, or an "Animator" with the controller, in step with the physics.
static void AnimateInStep(const Place3D& place, const std::string& mover, const PackedObject& clip,
                          const PackedObject& controller) {
    if (mover == "Animation")
        AddComponent(place, "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}, {"m_AnimatePhysics", true}});
    else
        AddComponent(place, "Animator", {{"m_Controller", controller}, {"m_UpdateMode", 1}});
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

TEST(PackedAnimation, InterpolatedPartsOfAMachineMoveEvenlyWhetherItStandsOrDrives) {
    const auto makeCrane = [](const Place3D& scene, float speed) {
        const Place3D crane = Place(scene, "Crane"), cabin = Place(crane, "Cabin");
        for (const Place3D& each : {cabin, Place(cabin, "Arm"), Place(cabin, "Driver")})
            AddComponent(each, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
        MuscleClipBuilder work;
        work.Position("", LinearCurve<Vector3f>({{0, {}}, {9, {0, 0, 9 * speed}}}));
        work.Position("Cabin", LinearCurve<Vector3f>({{0, {}}, {9, {9, 0, 0}}}));
        work.Position("Cabin/Arm", LinearCurve<Vector3f>({{0, {}}, {9, {0, 9, 0}}}));
        const ControllerPlan plan{.layers = {{.states = {{"Work", Play(MakeAnimatorClip("Work", work))}}}}};
        AddComponent(crane, "Animator", {{"m_Controller", MakeController("Crane", plan)}, {"m_UpdateMode", 1}});
    };
    for (const float speed : {0.f, 1.f}) {
        PackedGame game({{"Port", [&](const Place3D& scene) { makeCrane(scene, speed); }}});
        Api::Vector3 last;
        for (int frame = 0; frame < 60; ++frame) {
            Find("Driver")->GetComponent<Api::Rigidbody>()->MoveRotation(Api::Quaternion::Euler(0, float(frame), 0));
            game.RunFrames(1, 0.01);
            const Api::Vector3 arm = Find("Arm")->position(), way = arm - std::exchange(last, arm);
            if (frame < 10) continue;
            EXPECT_LT(Api::Vector3::Distance(way, {0.01f, 0.01f, 0.01f * speed}), 1e-3f) << speed << " " << frame;
            EXPECT_LT(Find("Driver")->localPosition().magnitude(), 1e-3f) << speed << " " << frame;
        }
    }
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
