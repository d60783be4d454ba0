#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Tests/Animation/PackedScene.h"

TEST(PackedAnimation, AnInterpolatedBatKeepsItsSpeedWhileAScriptMovesItsHero) {
    const auto makeHero = [](const Place3D& scene) {
        const Place3D hero = Place(scene, "Hero"), bat = Place(hero, "Bat");
        const auto curve = LinearCurve<Vector3f>({{0, {}}, {1, {0, 0, 5}}});
        const PackedObject swing = MakeAnimatorClip("Swing", MuscleClipBuilder().Position("Bat", curve));
        const PackedObject controller = MakeController("Hero", {.layers = {{.states = {{"Swing", Play(swing)}}}}});
        AddComponent(hero, "Animator", {{"m_Controller", controller}, {"m_UpdateMode", 1}});
        AddComponent(hero, "Rigidbody", {{"m_UseGravity", false}, {"m_Interpolate", 1}});
        AddComponent(bat, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
    };
    PackedGame game({{"Pitch", makeHero}});
    auto& bat = *Unwrap<::GameObject>(Find("Bat")->gameObject())->FindComponent<::Rigidbody>();
    for (int frame = 0; frame < 25; ++frame) {
        Find("Hero")->SetPosition({0.01f * float(frame), 0, 0});
        game.RunFrames(1, 1 / 30.);
        if (frame < 3) continue;
        ASSERT_NEAR(bat.GetVelocity().z, 5, 0.1f) << frame;
    }
}

TEST(PackedAnimation, ABatInAnInterpolatedArmHitsWhileAScriptMovesItsHero) {
    const auto makeHero = [](const Place3D& scene, bool isBatInterpolated) {
        const Place3D hero = Place(scene, "Hero"), arm = Place(hero, "Arm"), bat = Place(arm, "Bat");
        const auto curve = LinearCurve<Vector3f>({{0, {}}, {1, {0, 0, 5}}});
        const PackedObject swing = MakeAnimatorClip("Swing", MuscleClipBuilder().Position("Arm", curve));
        const PackedObject controller = MakeController("Hero", {.layers = {{.states = {{"Swing", Play(swing)}}}}});
        AddComponent(hero, "Animator", {{"m_Controller", controller}, {"m_UpdateMode", 1}});
        AddComponent(arm, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
        AddComponent(bat, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", int(isBatInterpolated)}});
        const Place3D ball = Place(scene, "Ball", {0, 0, 3});
        AddComponent(ball, "Rigidbody", {{"m_UseGravity", false}});
        for (const Place3D& part : {bat, ball}) AddComponent(part, "BoxCollider");
    };
    for (const bool isBatInterpolated : {true, false}) {
        PackedGame game({{"Pitch", [&](const Place3D& scene) { makeHero(scene, isBatInterpolated); }}});
        for (int frame = 0; frame < 25; ++frame) {
            Find("Hero")->SetPosition({0.01f * float(frame), 0, 0});
            game.RunFrames(1, 1 / 30.);
        }
        const auto& ball = *Unwrap<::GameObject>(Find("Ball")->gameObject())->FindComponent<::Rigidbody>();
        EXPECT_NEAR(ball.GetVelocity().z, 5, 0.2f) << isBatInterpolated;
    }
}

TEST(PackedAnimation, InterpolatedBodiesAreAnimatedWhileAScriptMovesTheirCharacter) {
    const auto makeWalkers = [](const Place3D& scene) {
        const auto curve = LinearCurve<Vector3f>({{0, {}}, {9, {9, 0, 0}}});
        const PackedObject reach = MakeAnimatorClip("Reach", MuscleClipBuilder().Position("Hand", curve));
        for (const bool isPhysics : {false, true}) {
            const Place3D walker = Place(scene, isPhysics ? "Physics" : "Normal"), hand = Place(walker, "Hand");
            for (const Place3D& body : {hand, Place(hand, "Sword", {0, 0, 1})}) {
                AddComponent(body, "BoxCollider");
                AddComponent(body, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
            }
            AddComponent(
                walker, "Animator",
                {{"m_Controller", MakeController("Walker", {.layers = {{.states = {{"Reach", Play(reach)}}}}})},
                 {"m_UpdateMode", int(isPhysics)}});
        }
    };
    PackedGame game({{"Walk", makeWalkers}});
    for (int frame = 0; frame < 100; ++frame) {
        game.RunFrames(1, 0.015);
        for (const char* name : {"Normal", "Physics"}) {
            Find(name)->SetPosition({0, 0, 0.01f * float(frame)});
            Find(name)->SetEulerAngles({0, 4 * float(frame), 0});
        }
    }
    for (const char* name : {"Normal", "Physics"}) {
        const Place3D hand = Find(name)->GetChild(0);
        EXPECT_NEAR(hand->localPosition().x, 1.5f, 0.1f) << name;
        EXPECT_LT(Api::Vector3::Distance(hand->GetChild(0)->localPosition(), {0, 0, 1}), 0.01f) << name;
    }
}

TEST(PackedAnimation, InterpolatedLimbsStayAtTheirJoints) {
    PackedGame game({{"Dance", [](const Place3D& scene) {
                          const Place3D dancer = Place(scene, "Dancer"), hips = Place(dancer, "Hips");
                          const Place3D spine = Place(hips, "Spine"), arm = Place(spine, "Arm", {1, 0, 0});
                          for (const Place3D& body : {hips, spine, arm})
                              AddComponent(body, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
                          const auto bob = LinearCurve<Vector3f>({{0, {}}, {0.5f, {0, 0.2f, 1}}, {1, {}}});
                          const auto twist = LinearCurve<Quaternionf>({{0, {}}, {0.5f, {0, 0.6f, 0, 0.8f}}, {1, {}}});
                          const auto lift = LinearCurve<Quaternionf>({{0, {}}, {0.4f, {0, 0, 0.6f, 0.8f}}, {1, {}}});
                          MuscleClipBuilder curves;
                          curves.Loop().Position("Hips", bob).Rotation("Hips/Spine", twist);
                          curves.Rotation("Hips/Spine/Arm", lift);
                          const PackedObject clip = MakeAnimatorClip("Dance", curves);
                          const ControllerPlan plan{.layers = {{.states = {{"Dance", Play(clip)}}}}};
                          AddComponent(dancer, "Animator", {{"m_Controller", MakeController("Dancer", plan)}});
                      }}});
    for (int frame = 0; frame < 300; ++frame) {
        game.RunFrames(1, 1 / 75.0);
        ASSERT_LT(Api::Vector3::Distance(Find("Arm")->localPosition(), {1, 0, 0}), 1e-3f) << frame;
    }
}

TEST(PackedAnimation, AnInterpolatedLimbThatRestedStrikesEvenly) {
    PackedGame game(
        {{"Boss", [](const Place3D& scene) {
              const Place3D boss = Place(scene, "Boss");
              AddComponent(Place(boss, "Fist"), "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
              MuscleClipBuilder strike;
              strike.Position("Fist", LinearCurve<Vector3f>({{0, {}}, {0.2f, {}}, {0.4f, {1, 0, 0}}}));
              const ControllerPlan plan{.layers = {{.states = {{"Strike", Play(MakeAnimatorClip("Strike", strike))}}}}};
              AddComponent(boss, "Animator", {{"m_Controller", MakeController("Boss", plan)}, {"m_UpdateMode", 1}});
          }}});
    for (int frame = 0; frame < 120; ++frame) {
        const float before = Find("Fist")->position().x;
        game.RunFrames(1, 0.005);
        Find("Boss")->SetPosition({0, 0, 0.01f * float(frame)});
        const float way = Find("Fist")->position().x - before;
        EXPECT_TRUE(way > -1e-4f && way < 0.026f) << way; // 5 m/s
    }
    EXPECT_NEAR(Find("Fist")->position().x, 1, 1e-3f);
}

TEST(PackedAnimation, AnInterpolatedArmStaysWholeWhileAScriptAimsIt) {
    PackedGame game(
        {{"Guard", [](const Place3D& scene) {
              const Place3D guard = Place(scene, "Guard"), arm = Place(guard, "Arm");
              for (const Place3D& limb : {arm, Place(arm, "Hand", {1, 0, 0})})
                  AddComponent(limb, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
              const auto wave = LinearCurve<Quaternionf>({{0, {}}, {1, {0, 0, 0.6f, 0.8f}}});
              MuscleClipBuilder clip;
              clip.Rotation("Arm", wave).Rotation("Arm/Hand", wave);
              const ControllerPlan plan{.layers = {{.states = {{"Wave", Play(MakeAnimatorClip("Wave", clip))}}}}};
              AddComponent(guard, "Animator", {{"m_Controller", MakeController("Guard", plan)}, {"m_UpdateMode", 1}});
          }}});
    for (int frame = 0; frame < 40; ++frame) {
        game.RunFrames(1, 0.03);
        Find("Arm")->SetEulerAngles({0, 3 * float(frame), 0});
        EXPECT_LT(Api::Vector3::Distance(Find("Hand")->localPosition(), {1, 0, 0}), 1e-4f) << frame;
    }
}

TEST(PackedAnimation, InterpolatedLimbsOfACharacterThatAScriptMovesHitAsHardAsOthers) {
    static constexpr float kLane = 9;
    PackedGame game(
        {{"Batters", [](const Place3D& scene) {
              const auto swing = LinearCurve<Vector3f>({{0, {}}, {0.5f, {3, 0, 0}}, {1, {3, 0, 0}}});
              const PackedObject clip = LegacyClipBuilder().Position("Arm", swing).Build("Swing");
              for (const int interpolate : {0, 1}) {
                  const Place3D batter =
                      Place(scene, interpolate ? "Smooth" : "Plain", {0, 0, kLane * float(interpolate)});
                  const Place3D arm = Place(batter, "Arm"), bat = Place(arm, "Bat");
                  const Place3D ball =
                      Place(scene, interpolate ? "Smooth ball" : "Plain ball", {2, 0, kLane * float(interpolate)});
                  for (const Place3D& body : {arm, bat, ball})
                      AddComponent(
                          body, "Rigidbody",
                          {{"m_IsKinematic", body != ball}, {"m_UseGravity", false}, {"m_Interpolate", interpolate}});
                  for (const Place3D& solid : {bat, ball}) AddComponent(solid, "BoxCollider");
                  AddComponent(batter, "Animation",
                               {{"m_Animation", clip}, {"m_Animations", {clip}}, {"m_AnimatePhysics", true}});
              }
          }}});
    for (int frame = 0; frame < 60; ++frame) {
        for (const char* name : {"Plain", "Smooth"})
            Find(name)->SetPosition({0, 0.001f * float(frame), Find(name)->position().z});
        game.RunFrames(1, 0.015);
    }
    EXPECT_GT(Find("Plain ball")->position().x, 4);
    EXPECT_NEAR(Find("Smooth ball")->position().x, Find("Plain ball")->position().x, 0.2f);
}
