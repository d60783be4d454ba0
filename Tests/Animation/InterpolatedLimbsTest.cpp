#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Tests/Animation/PackedScene.h"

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
