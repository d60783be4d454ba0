// What the Animation component binds, how it blends, and what its clips store.
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Animation/Puppet.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/EachDamage.h"
#include "Tests/Support/TestMeshes.h"

using enum AnimationWrapMode;

namespace {
struct LegacyBlending : PuppetTest {
    static LegacyClipBuilder Hold(const char* path, float x) {
        return LegacyClipBuilder(Loop).Position(path, Slide(x, x));
    }
    static Quaternionf TurnY(float radians) { return EulerToQuaternion({0, radians, 0}); }

    static AnimationState& Enable(Animation& animation, const std::string& name, int layer, float weight) {
        AnimationState& state = *animation.GetState(name);
        state.SetLayer(layer);
        state.SetWeight(weight);
        state.SetEnabled(true);
        return state;
    }
    Animation& PlayAlone(const LegacyClipBuilder& builder) {
        const PackedObject clip = builder.Build("A");
        return AddAnimation(body, {clip}, {{"m_Animation", clip}});
    }
    static SerializedBytes Store(AnimationClip& clip) {
        SerializedBytes bytes;
        WriteObjectToVector(clip, bytes);
        return bytes;
    }
    static AnimationClip& Load(std::span<const uint8_t> bytes,
                               AnimationClip& clip = *CreateObjectAsleep<AnimationClip>()) {
        ReadObjectFromVector(clip, bytes);
        clip.CheckConsistency();
        clip.AwakeAfterLoad(kAwakeFromFile);
        return clip;
    }
};
} // namespace

TEST_F(LegacyBlending, LayersShareWeightFromTheTopForEachCurve) {
    for (const int extras : {0, 40}) { // more active states than a mask has bits
        std::vector<PackedObject> clips = {Hold("Arm", 10).Build("Top"), Hold("Leg", 5).Build("Zebra"),
                                           Hold("Arm", 20).Position("Leg", Slide(1, 1)).Build("Base")};
        for (int i = 0; i < extras; ++i) clips.push_back(Hold("Nowhere", 0).Build(std::to_string(i).c_str()));
        Animation& animation = AddAnimation(body, clips);
        for (int i = 0; i < extras; ++i) Enable(animation, std::to_string(i), 2, 1);
        AnimationState& top = Enable(animation, "Top", 1, 0.6f);
        Enable(animation, "Zebra", 0, 1); // in the lower layer, but without a curve for the arm
        AnimationState& base = Enable(animation, "Base", 0, 1);
        animation.Sample();
        EXPECT_ABOUT(ArmX(), 14);
        EXPECT_ABOUT(LegX(), 3);

        base.SetEnabled(false);
        top.SetWeight(0.2f);
        animation.Sample();
        EXPECT_ABOUT(ArmX(), 10) << "weights are normalised";
        DestroyObjectChecked(&animation);
    }
}

TEST_F(LegacyBlending, RotationsBlendAlongTheShortArcAndAdditiveStatesAddTheirChange) {
    auto turn = [](Quaternionf from, Quaternionf to) {
        return LegacyClipBuilder(ClampForever).Rotation("Arm", LinearCurve<Quaternionf>({{0, from}, {1, to}}));
    };
    Animation& animation = AddAnimation(body, {turn(TurnY(1), TurnY(1)).Position("Leg", Slide(1, 1)).Build("A"),
                                               turn(-TurnY(1), -TurnY(1)).Build("B"),
                                               turn(TurnY(2), TurnY(2.5f)).Position("Leg", Slide(5, 7)).Build("Add")});
    Enable(animation, "A", 0, 1);
    Enable(animation, "B", 0, 1);
    Enable(animation, "Add", 1, 2).SetBlendMode(AnimationBlendMode::Additive);
    Step(1, 2);
    EXPECT_ABOUT(std::abs(Dot(arm.GetRotation(), TurnY(1.5f))), 1);
    EXPECT_ABOUT(LegX(), 3);
}

TEST_F(LegacyBlending, AStoppedStateIsForgottenWhileOnlyAnAdditiveOnePlays) {
    Animation& animation = AddAnimation(body, {Hold("Leg", 5).Build("Base"), Hold("Arm", 1).Build("Add")});
    AnimationState& base = Enable(animation, "Base", 0, 1);
    Enable(animation, "Add", 1, 1).SetBlendMode(AnimationBlendMode::Additive);
    animation.Sample();
    base.SetEnabled(false);
    base.SetLayer(2);
    leg.SetLocalPosition({});
    animation.Sample();
    EXPECT_EQ(LegX(), 0);
}

TEST_F(LegacyBlending, MixingTransformsAndSynchronisedLayers) {
    Animation& animation = AddAnimation(
        body, {LegacyClipBuilder(Loop).Position("Arm", Slide(0, 1)).Position("Leg", Slide(9, 9)).Build("Run"),
               LegacyClipBuilder(Loop).Position("Leg", Slide(0, 1, 2)).Build("Walk")});
    Enable(animation, "Run", 0, 1).AddMixingTransform(arm, true);
    Enable(animation, "Walk", 0, 1);
    animation.SyncLayer(0);
    Step(0.25f, 2);
    EXPECT_ABOUT(ArmX(), 0.375f);
    EXPECT_ABOUT(LegX(), 0.375f);
}

TEST_F(LegacyBlending, BindsFieldsBlendShapesAndTheActiveFlag) {
    Mesh& mesh = MakeGridMesh();
    AddBlendShapes(mesh);
    auto& skin = *arm.GetGameObject()->AddComponent<SkinnedMeshRenderer>();
    skin.SetMesh(&mesh);
    const Light& light = *arm.GetGameObject()->AddComponent<Light>();
    const Script::Type& script = Script::TypeOf<Puppet>();
    PlayAlone(LegacyClipBuilder(Loop)
                  .Float("", script, "strength", Ramp(0, 8))
                  .Float("", script, "limits.high", Ramp(0, 4))
                  .Float("", script, "isLit", Ramp(-1, -1))
                  .Float("", script, "count", Ramp(3, 3))
                  .Float("Arm", "Behaviour", "m_Enabled", Ramp(0, 0))
                  .Float("Arm", "SkinnedMeshRenderer", "blendShape.Push", Ramp(0, 100))
                  .Float("Arm", "Transform", "m_LocalPosition", Ramp(5, 5))
                  .Float("Arm", "Transform", "m_LocalPosition.x", Ramp(0, 2))
                  .Float("Leg", "GameObject", "m_IsActive", Ramp(0, 0))
                  .Position("Leg", ConstantCurve(Vector3f{3, 0, 0})));
    Step(0.5f);
    EXPECT_ABOUT(puppet.strength, 4);
    EXPECT_ABOUT(puppet.limits.high, 2);
    EXPECT_TRUE(puppet.isLit);
    EXPECT_EQ(puppet.count, 0);
    EXPECT_EQ(puppet.timesApplied, 1);
    EXPECT_FALSE(light.IsActiveAndEnabled());
    EXPECT_ABOUT(skin.GetBlendShapeWeight(1), 50);
    EXPECT_ABOUT(ArmX(), 1);
    EXPECT_FALSE(leg.GetGameObject()->IsActiveSelf());
    EXPECT_EQ(LegX(), 0) << "one key animates nothing";

    BlendShapeData shapes;
    shapes.AddFrame("Push", 100, {});
    Mesh& other = MakeGridMesh();
    other.SetBlendShapeData(shapes);
    skin.SetMesh(&other);
    Step(0.25f);
    EXPECT_ABOUT(skin.GetBlendShapeWeight(0), 75);

    const long before = CountAllocations();
    Step(0.125f, 10);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(LegacyBlending, ACurveThatIsToSwitchAScriptIsReported) {
    LegacyClipBuilder().Float("", Script::TypeOf<Puppet>(), "m_Enabled", Ramp(0, 0));
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::HasSubstr("m_IsActive")));
}

TEST_F(LegacyBlending, AScriptRunByACurveMayDestroyTheComponent) {
    Puppet& onLeg = AddScript<Puppet>(leg);
    PlayAlone(Hold("Arm", 2)
                  .Float("Leg", "GameObject", "m_IsActive", Ramp(0, 0))
                  .Float("", Script::TypeOf<Puppet>(), "strength", Ramp(1, 1)));
    EXPECT_EQ(ArmX(), 0);
    onLeg.onDisable = [&] { DestroyObjectChecked(body.GetGameObject()->FindComponent<Animation>()); };
    Step(0.5f);
    EXPECT_EQ(puppet.strength, 0);
    EXPECT_EQ(ArmX(), 2) << "what was written before the destruction is shown";
}

TEST_F(LegacyBlending, FollowsTargetsAndClipsThatChange) {
    Animation& animation = PlayAlone(Hold("Arm", 1).Position("Leg", Slide(2, 2)));
    AnimationState& state = *animation.GetState("A");
    Step(0.5f);
    DestroyObjectChecked(arm.GetGameObject());
    Step(0.5f, 2);

    Load(Store(Get<AnimationClip>(LegacyClipBuilder().Position("Leg", Slide(6, 6, 3)).Build("B"))), *state.GetClip());
    EXPECT_EQ(state.GetLength(), 3);
    EXPECT_EQ((Step(0.5f), LegX()), 6);
    DeleteSingleObject(state.GetClip());
    Step(0.5f, 2);
    EXPECT_EQ(state.GetClip(), nullptr);

    Transform& other = Place("Other");
    EXPECT_THAT(AddAnimation(other, {MakeAnimatorClip("New", MuscleClipBuilder())}).GetStates(), IsEmpty());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("must be marked as Legacy")));
}

TEST_F(LegacyBlending, AClipsRangeAndEventWindows) {
    EXPECT_EQ(CreateObject<AnimationClip>()->GetLength(), 1);
    auto& clip = Get<AnimationClip>(
        LegacyClipBuilder().Event(Say(0, "a")).Event(Say(0, "A")).Event(Say(0.5f, "b")).Event(Say(2, "c")).Build("A"));
    EXPECT_EQ(clip.GetLength(), 2);
    const std::tuple<float, float, const char*> steps[] = {{0, 0.5f, "aAb"},  {0.5f, 1, ""}, {0.5f, 0.5f, ""},
                                                           {1, 0.5f, "caAb"}, {1, 0, "c"},   {-1, 0, ""}};
    for (auto [from, to, heard] : steps) {
        clip.FireAnimationEvents(from, to, body);
        EXPECT_EQ(puppet.TakeHeard(), heard) << from << " to " << to;
    }
}

TEST_F(LegacyBlending, CompressedRotationsComeBack) {
    static std::vector<std::string> logged;
    logged.clear();
    SetReportObserver([](const char* message, int, int32_t) { logged.push_back(message); });
    const auto turn = SmoothCurve<Quaternionf>({{-0.5f, {}}, {0.625f, TurnY(1)}});
    const SerializedBytes bytes = Store(
        Get<AnimationClip>(LegacyClipBuilder().Rotation("Arm", turn).Rotation("Leg", turn).Compress().Build("A")));
    EXPECT_THAT(logged, ElementsAre(HasSubstr("contains negative time keys")));
    const auto& loaded = Load(bytes).curves.rotations;
    ASSERT_EQ(loaded.size(), 2u);
    EXPECT_EQ(loaded[1].path, "Leg");
    EXPECT_EQ(loaded[1].curve.GetRange(), std::pair(0.f, 1.12f));
    EXPECT_ABOUT(Dot(loaded[1].curve.GetKeys()[1].value, TurnY(1)), 1);

    const auto ticks = SteppedCurve<Quaternionf>({{0, TurnY(1)}, {1, TurnY(2)}});
    auto& clock = Get<AnimationClip>(LegacyClipBuilder().Rotation("Arm", ticks).Compress().Build("A"));
    EXPECT_ABOUT(Dot(Load(Store(clock)).curves.rotations[0].curve.EvaluateClamp(0.9f), TurnY(1)), 1)
        << "a clip with stepped rotations is not compressed";
}

TEST_F(LegacyBlending, MuscleClipsAreStoredBitForBitAndDamagedOnesStillPlay) {
    MuscleClipBuilder curves;
    curves.Position("Arm", Slide(0, 1)).Position("Leg", Slide(2, 2));
    auto& original = Get<AnimationClip>(MakeAnimatorClip("A", curves, {Say(0.25f, "a")}));
    original.isCompressed = true;
    original.curves.rotations.push_back({"Arm", LinearCurve<Quaternionf>({{0, {}}, {1, TurnY(1)}})});
    const SerializedBytes good = Store(original);
    original.isCompressed = false;
    EXPECT_EQ(Store(Load(Store(original))), Store(original));

    AnimationClip& clip = Load(good);
    Animator& animator = AddAnimator(body, MakeControllerOf(&clip));
    ForEachDamage(good, [&](const uint8_t* data, size_t size) {
        Load({data, size}, clip);
        Step(0.375f, 2);
        TakeReports();
    });
    Load(good, clip).bindingConstant.genericBindings.push_back({});
    clip.CheckConsistency();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("binds more curves than it has")));
    EXPECT_TRUE(animator.IsInitialized());
    Step(0.5f);
}

TEST_F(LegacyBlending, ABoneMovedOutOfTheHierarchyKeepsItsWorldMatrixUpToDate) {
    Transform& hand = Place("Hand", &arm);
    AddAnimation(body, {LegacyClipBuilder().Position("Arm", Slide(0, 0)).Position("Arm/Hand", Slide(0, 1)).Build("A")})
        .Play("A");
    Step(0.125f);
    float expected = 0.125f;
    for (Transform* parent : {&leg, (Transform*)nullptr, &arm}) {
        hand.SetParent(parent, SetParentMode::KeepLocalPose);
        hand.GetPosition(); // caches a world matrix, which the next step must invalidate
        Step(0.125f);
        expected += 0.125f;
        EXPECT_ABOUT(hand.GetPosition().x, expected);
    }
}
