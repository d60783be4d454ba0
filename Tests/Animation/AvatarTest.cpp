// Animators with avatars: root motion, humanoids, and rigs without transforms.
#include "Runtime/Animator/Assets/Avatar.h"
#include "Packer/Animation/HumanMotion.h"
#include "Runtime/Animator/AnimatorRuntime.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/IAnimation.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/RegisterPhysics.h"
#include "Tests/Animation/Puppet.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/PhysicsWorld.h"
#include "Tests/Support/TestMeshes.h"
#include <numbers>

namespace {
class Mover : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Mover>& type) {
        type.Class<ScriptBehaviour>("Test.Mover");
        type.Method("OnAnimatorMove", &Mover::OnAnimatorMove);
        type.Method("OnAnimatorIK", &Mover::OnAnimatorIK);
    }
    int moves = 0;
    std::function<void(int layer)> onIK;

private:
    void OnAnimatorMove() { ++moves; }
    void OnAnimatorIK(int32_t layer) { onIK(layer); }
};

struct Avatars : testing::Test, AnimationWorld {
    Avatars() : AnimationWorld({RegisterPhysics}) {}

    /// Its clip moves the crane by a metre a second along x, while the boom slides out.
    Animator& AddCraneAnimator(Transform& to, StoredFields fields = {}) {
        MuscleClipBuilder curves;
        curves.Loop().Motion(Slide(0, 1), ConstantCurve(Quaternionf())).Position("Mast", Slide(0, 1));
        curves.Position("Mast/Boom", Slide(0, 2));
        fields.push_back({"m_Avatar", MakeAvatar("Crane", BuildGenericAvatar(crane, "Mast"))});
        return AddAnimator(to, MakeControllerOf(MakeAnimatorClip("Roll", curves)), fields);
    }

    /// A humanoid clip that glides along z at a metre a second, in a crouch that leans forward.
    static PackedObject MakeGlide() {
        const BuiltAvatar actor = BuildHumanoidAvatar(MakeHumanoidRig());
        MuscleClipBuilder curves;
        RecordHumanMotion(curves.Loop(), *actor.constant->m_Human, 1, [](float time) {
            return Stance{.hips = {.t = {0, 0.8f, time}, .q = kinetra::quatFromAxisAngle(kinetra::kAxisX, 0.2f)},
                          .soles = {kinetra::xform{.t = {-0.1f, 0, time}}, kinetra::xform{.t = {0.1f, 0, time}}}};
        });
        curves.options.m_LoopBlendPositionY = true;
        return MakeAnimatorClip("Glide", curves);
    }
    static Transform& FindBone(Transform& root, const Rig& rig, std::string_view name) {
        return *root.FindDescendantByPath(
            std::ranges::find_if(rig, [&](const RigBone& bone) { return bone.path.ends_with(name); })->path);
    }

    const Rig crane = {{"Mast", {}}, {"Mast/Boom", {}}, {"Mast/Boom/Hook", {.t = {0, -1, 0}}}};
};
} // namespace

TEST_F(Avatars, RootMotionGoesToAScriptElseToABodyElseToTheTransform) {
    Transform &free = PlaceRigged(crane), &scripted = PlaceRigged(crane), &blocked = PlaceRigged(crane);
    for (Transform* each : {&free, &scripted, &blocked}) AddCraneAnimator(*each);
    free.SetRotation(EulerToQuaternion({0, -std::numbers::pi_v<float> / 2, 0}));
    const Mover& mover = AddScript<Mover>(scripted);
    blocked.GetGameObject()->AddComponent<CharacterController>();
    PhysicsWorld::Add<BoxCollider>(PhysicsWorld::Place({2, 0, 0}), {{"m_Size", {1, 9, 9}}});

    Step(0.125f, 20);
    EXPECT_ABOUT(free.GetPosition().z, 2.5f)
        << "root motion continues across the loop, in the direction the animator faces";
    EXPECT_ABOUT(free.GetChild(0)->GetLocalPosition().x, 0) << "root motion is taken out of the bone";
    EXPECT_EQ(mover.moves, 20);
    EXPECT_EQ(scripted.GetPosition().x, 0);
    EXPECT_NEAR(blocked.GetPosition().x, 1, 0.15f);
}

TEST_F(Avatars, RootMotionGoesOnWhereAStateChangesWithoutAFade) {
    Transform& root = PlaceRigged(crane);
    const MotionPlan roll = Play(MakeAnimatorClip(
        "Roll",
        MuscleClipBuilder().Loop().Motion(Slide(0, 1), ConstantCurve(Quaternionf())).Position("Mast", Slide(0, 1))));
    const ControllerPlan plan{
        .layers = {{.states = {{.name = "A", .motion = roll, .transitions = {{"B", {ExitAt(0.5f)}}}},
                               {.name = "B", .motion = roll, .transitions = {{"A", {ExitAt(0.5f)}}}}}}}};
    AddAnimator(root, MakeController("Roller", plan),
                {{"m_Avatar", MakeAvatar("Crane", BuildGenericAvatar(crane, "Mast"))}});
    Step(0.125f, 20);
    EXPECT_ABOUT(root.GetPosition().x, 2.5f);
}

TEST_F(Avatars, RootMotionGoesOnAboardAShipThatAnotherAnimatorMoves) {
    Transform &ship = Place("Ship"), &walker = PlaceRigged(crane, &ship);
    MuscleClipBuilder sail;
    sail.Position("", LinearCurve<Vector3f>({{0, {}}, {9, {0, 0, 9}}}));
    AddAnimator(ship, MakeControllerOf(MakeAnimatorClip("Sail", sail)));
    AddCraneAnimator(walker);
    Step(0.125f, 20);
    EXPECT_ABOUT(Magnitude(walker.GetPosition() - Vector3f{2.5f, 0, 2.5f}), 0);
}

TEST_F(Avatars, TheRigIsFoundBelowTheAnimator) {
    Transform& top = Place("Top");
    Place("Mast", &Place("Decoy", &top));
    const Transform& rig = PlaceRigged(crane, &top);
    Animator& animator = AddCraneAnimator(top);
    Step(0.25f);
    EXPECT_ABOUT(rig.FindDescendantByPath("Mast/Boom")->GetLocalPosition().x, 0.5f);

    DeleteSingleObject(animator.GetAvatar());
    EXPECT_EQ(animator.GetRuntime(), nullptr);
    Step(0.25f, 2);
}

TEST_F(Avatars, ARigWithoutTransformsPosesItsSkeletonAndWhatIsExposed) {
    Transform &root = Place("Crane"), &hook = Place("Hook", &root);
    root.SetPosition({0, 5, 0});
    Animator& animator = AddCraneAnimator(root, {{"m_HasTransformHierarchy", false}});
    IAnimation& module = *GetIAnimation();
    uint16_t node = 0;
    ASSERT_TRUE(module.GetBoneSkeletonIndices(animator, std::array{CRC32Name("Mast/Boom/Hook")}, &node));
    Matrix4x4f bone, bindPose, skin;
    ASSERT_TRUE(module.CalculateBoneWorldMatrices(animator, {&node, 1}, &bone));
    EXPECT_EQ(bone.GetPosition(), (Vector3f{0, 4, 0})) << "the default pose";

    Step(0.25f);
    EXPECT_ABOUT(Magnitude(hook.GetPosition() - Vector3f{0.75f, 4, 0}), 0);
    bindPose.SetTranslate({0, 1, 0});
    SkinMatricesJobData job{
        module.GetGlobalSpaceSkeletonPose(animator), &node, root.GetWorldToLocalMatrix(), 1, &bindPose, &skin};
    module.GetSkinMatricesJob()(&job);
    EXPECT_ABOUT(Magnitude(skin.GetPosition() - Vector3f{0.5f, 0, 0}), 0);

    EXPECT_FALSE(module.GetBoneSkeletonIndices(animator, std::array{CRC32Name("Cab")}, &node));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("do not match the skeleton of the Avatar(Crane)")));
}

TEST_F(Avatars, ASkinnedMeshFollowsARigWithoutTransformsThroughItsRebinding) {
    Transform &root = Place("Crane"), &skin = Place("Skin", &root);
    Mesh& mesh = MakeGridMesh();
    AddSkin(mesh, 1);
    mesh.SetBoneNameHashes(std::array{CRC32Name("Mast/Boom/Hook")}, CRC32Name("Mast/Boom"));
    auto& renderer = *skin.GetGameObject()->AddComponent<SkinnedMeshRenderer>();
    renderer.SetMesh(&mesh);
    Animator& animator = AddCraneAnimator(root, {{"m_HasTransformHierarchy", false}});
    skin.GetGameObject()->SendMessage(kOnBecameVisible());

    VertexChannelBindings positions;
    positions.Bind(ShaderChannel(0), kVertexInputAttribute0);
    device.isRecording = true;
    for (const float boom : {0.75f, 1.f}) {
        Step(0.25f);
        gPlayerLoopCallbacks.updateSkinnedMeshes();
        renderer.Render(0, positions);
        EXPECT_ABOUT(skin.GetPosition().x, boom) << "the renderer follows its root bone";
        EXPECT_ABOUT(Magnitude(device.draws.back().GetPosition(0) - Vector3f{0, -1, 0}), 0);
        animator.GetAvatar()->AwakeAfterLoad(kAwakeFromFile);
    }

    // The mesh also follows a rig that is moved after its update, or while its animator is disabled.
    Step(0.25f);
    animator.SetEnabled(false);
    for (const bool isSkinnedWithTheFrame : {true, false}) {
        root.SetPosition(root.GetPosition() + Vector3f{0, 0, 7});
        if (isSkinnedWithTheFrame)
            gPlayerLoopCallbacks.updateSkinnedMeshes();
        else
            renderer.OnDidModifyMesh();
        renderer.Render(0, positions);
        EXPECT_ABOUT(Magnitude(device.draws.back().GetPosition(0) - Vector3f{0, -1, 0}), 0);
    }
}

TEST_F(Avatars, OneClipMovesHumansOfAnySizeWithTheirFeetOnTheGround) {
    const PackedObject controller = MakeController(
        "Glider", {.layers = {{.states = {{.name = "Glide", .motion = Play(MakeGlide()), .footIK = true}}}}});
    enum { Ordinary, Short, Flipped };
    float distances[3];
    Vector3f feet[3]; // relative to the human
    for (const int kind : {Ordinary, Short, Flipped}) {
        const HumanProportions shortLegs{.shin = 0.25f, .thigh = 0.25f};
        const Rig rig = MakeHumanoidRig(kind == Short ? shortLegs : HumanProportions());
        Transform& human = PlaceRigged(rig);
        if (kind == Flipped) human.SetLocalScale({1, 1, -1});
        AddAnimator(human, controller, {{"m_Avatar", MakeAvatar("Human", BuildHumanoidAvatar(rig))}});
        Step(0.125f, 2);
        const long before = CountAllocations();
        Step(0.125f, 10);
        EXPECT_EQ(CountAllocations(), before);
        distances[kind] = human.GetPosition().z;
        feet[kind] = human.InverseTransformPoint(FindBone(human, rig, "LeftFoot").GetPosition());
        EXPECT_NEAR(feet[kind].y, HumanProportions().ankleHeight, 0.02f);
    }
    EXPECT_NEAR(distances[Ordinary], 1.5f, 0.01f);
    EXPECT_LT(distances[Short], 1.2f);
    EXPECT_NEAR(distances[Flipped], -1.5f, 0.01f);
    EXPECT_ABOUT(Magnitude(feet[Flipped] - feet[Ordinary]), 0);
}

TEST_F(Avatars, EachLayerWithAnIKPassAsksTheScriptsAndSolvesAgain) {
    const Rig rig = MakeHumanoidRig();
    Transform& human = PlaceRigged(rig);
    const Transform& hand = FindBone(human, rig, "RightHand");
    const PackedObject controller =
        MakeController("Reacher", {.layers = {{.states = {{"Glide", Play(MakeGlide())}}},
                                              {.name = "Reach", .states = {{"Idle"}}, .ikPass = true}}});
    Animator& animator = AddAnimator(human, controller, {{"m_Avatar", MakeAvatar("Human", BuildHumanoidAvatar(rig))}});

    std::vector<int> layers;
    Mover& mover = AddScript<Mover>(human);
    mover.onIK = [&](int layer) {
        layers.push_back(layer);
        EXPECT_NEAR(human.GetChild(0)->GetPosition().y, 0.8f, 0.1f) << "the script sees the result of the first solve";
        animator.GetRuntime()->output->humanPose->m_GoalArray[kinetra::kRightHandGoal] = {
            {.t = {0.2f, 1.3f, 0.4f}}, 1, 0};
    };
    Step(0.25f);
    EXPECT_THAT(layers, ElementsAre(1));
    EXPECT_NEAR(Magnitude(hand.GetPosition() - Vector3f{0.2f, 1.3f, 0.4f}), 0, 0.03f);

    mover.onIK = [&](int) { DestroyObjectChecked(human.GetGameObject()); };
    Step(0.25f, 2);
}
