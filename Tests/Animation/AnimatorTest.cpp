// An animator on a generic rig: bindings, parameters, events, and assets that change under it.
#include "ScriptApi/Media/Animator.h"
#include "Runtime/Animator/AnimatorRuntime.h"
#include "Runtime/Animator/Assets/AnimatorController.h"
#include "Runtime/Animator/Assets/AnimatorOverrideController.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/Animation/Puppet.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/TestMeshes.h"

namespace {
struct GenericAnimator : PuppetTest {
    GenericAnimator() { CreateJobScheduler(); }
    ~GenericAnimator() override { DestroyJobScheduler(); }

    static PackedObject MakeSlide(const char* path, float from, float to, std::vector<AnimationEvent> events = {}) {
        return MakeAnimatorClip("Slide", MuscleClipBuilder().Loop().Position(path, Slide(from, to)), events);
    }
    static GenericBinding BindPuppet(const char* path, const char* field, bool isReference = false) {
        const PPtr<Object> script = &GetScriptingManager().GetScriptAssetOfClass(Script::TypeOf<Puppet>());
        return MakeGenericBinding(path, ScriptBehaviour::kClassID, script, field, isReference);
    }
    Animator& PlayAlone(const MuscleClipBuilder& curves, StoredFields fields = {}) {
        return AddAnimator(body, MakeControllerOf(MakeAnimatorClip("Clip", curves)), fields);
    }
};
} // namespace

TEST_F(GenericAnimator, ScriptsControlStatesAndParameters) {
    const PackedObject idle = MakeAnimatorClip(
        "Idle", MuscleClipBuilder().Loop().Position("Arm", Slide(0, 1)).Parameter("Driven", Ramp(0, 1)));
    const PackedObject controller = MakeController(
        "Jumper", {.parameters = {TriggerParameter("Go"), FloatParameter("Speed"), FloatParameter("Driven")},
                   .layers = {{.states = {{.name = "Idle", .motion = Play(idle), .transitions = {{"Jump", {If("Go")}}}},
                                          {.name = "Jump", .motion = Play(MakeSlide("Arm", 10, 11)), .tag = "Air"}}}}});
    const auto animator = Wrap<UlmarEngine::Animator>(&AddAnimator(body, controller));
    EXPECT_EQ(animator->runtimeAnimatorController()->name(), "Jumper");
    animator->SetTrigger("Go");
    animator->ResetTrigger("Go");
    EXPECT_ABOUT((Step(0.25f, 2), ArmX()), 0.5f);
    EXPECT_ABOUT(animator->GetCurrentAnimatorStateInfo(0).normalizedTime(), 0.5f);
    animator->SetTrigger("Go");
    Step(0.125f, 3);
    EXPECT_TRUE(animator->GetCurrentAnimatorStateInfo(0).IsTag("Air"));
    EXPECT_GT(ArmX(), 10);

    animator->Play("Base Layer.Idle", -1, 0.75f);
    animator->Update(0);
    EXPECT_ABOUT(ArmX(), 0.75f);
    animator->Play("Idle", 0, -INFINITY);
    animator->Update(0.125f);
    EXPECT_ABOUT(ArmX(), 0.875f);
    for (float time : {NAN, INFINITY}) {
        animator->Play("Idle", 0, time);
        animator->Update(time);
    }

    for (const char* name : {"Speed", "Nothing", "Driven"}) animator->SetTrigger(name);
    for (int layer : {-1, 0}) animator->Play("Fly", layer, 0);
    EXPECT_EQ(animator->GetCurrentAnimatorStateInfo(5).nameHash(), 0);
    EXPECT_THAT(TakeReports(),
                ElementsAre("Parameter type 'Speed' does not match.", "Parameter 'Nothing' does not exist.",
                            "Parameter 'Driven' is controlled by a curve.",
                            "Animator.GotoState: State could not be found", "Invalid Layer Index",
                            "Animator.GotoState: State could not be found", "Invalid Layer Index"));
}

TEST_F(GenericAnimator, ConstantValuesThatTheSceneHasAreSkipped) {
    MuscleClipBuilder curves;
    curves.Position("Leg", Slide(3, 3)).Position("Arm", Slide(0, 1)).Scale("Arm", ConstantCurve(Vector3f{1, 1, 1}));
    Animator& animator = PlayAlone(curves);
    auto countValues = [&] {
        return animator.GetRuntime()->genericBindings.GetValueSet().valuesConstant->m_ValueArray.size();
    };
    EXPECT_EQ(countValues(), 2u);
    EXPECT_ABOUT((Step(0.5f), LegX()), 3);

    animator.Rebind();
    EXPECT_EQ(countValues(), 1u);
    EXPECT_TRUE(animator.GetRuntime()->genericBindings.AreConstantsSkipped());
    leg.SetLocalPosition({8, 0, 0});
    EXPECT_ABOUT((Step(0.25f), ArmX()), 0.25f);
    EXPECT_EQ(LegX(), 8);
}

TEST_F(GenericAnimator, AMaskedLayerWritesOnlyItsOwnTransforms) {
    auto both = [](float x) {
        return Play(
            MakeAnimatorClip("Both", MuscleClipBuilder().Position("Arm", Slide(x, x)).Position("Leg", Slide(x, x))));
    };
    AddAnimator(
        body,
        MakeController(
            "Layers",
            {.layers = {{.states = {{"Low", both(2)}}},
                        {.name = "Top", .states = {{"High", both(4)}}, .weight = 0.5f, .transformMask = {"Arm"}}}}));
    Step(0.25f);
    EXPECT_ABOUT(ArmX(), 3);
    EXPECT_ABOUT(LegX(), 2);
}

TEST_F(GenericAnimator, AMaskedLayerChangesThePicturesOfItsOwnParts) {
    Mesh& mesh = MakeGridMesh();
    const Puppet &onArm = AddScript<Puppet>(arm), &onLeg = AddScript<Puppet>(leg);
    MuscleClipBuilder curves;
    for (const char* path : {"Arm", "Leg"})
        curves.References(BindPuppet(path, "mesh", true), {{0, mesh.GetInstanceID()}});
    AddAnimator(body,
                MakeController("Layers", {.layers = {{.states = {{"None"}}},
                                                     {.name = "Top",
                                                      .states = {{"Wink", Play(MakeAnimatorClip("Wink", curves))}},
                                                      .transformMask = {"Arm"}}}}));
    Step(0.25f);
    EXPECT_EQ(Unwrap<Mesh>(onArm.mesh), &mesh);
    EXPECT_EQ(onLeg.mesh, nullptr);
}

TEST_F(GenericAnimator, WritesPropertiesAndTellsTheirOwnersOnce) {
    Mesh& mesh = MakeGridMesh();
    const Puppet& onLeg = AddScript<Puppet>(leg);
    const Renderer& renderer = *leg.GetGameObject()->AddComponent<MeshRenderer>();
    PlayAlone(MuscleClipBuilder()
                  .Float(BindPuppet("", "strength"), Ramp(0, 8))
                  .Float(BindPuppet("", "limits.high"), Ramp(2, 2))
                  .Float(BindPuppet("", "mesh"), Ramp(2, 2))
                  .Float(BindPuppet("Leg", "m_Enabled"), Ramp(0, 0))
                  .Float("Leg", Renderer::kClassID, "m_Enabled", Ramp(0, 0))
                  .Float("Arm", GameObject::kClassID, "m_IsActive", Ramp(0, 0))
                  .Float("", GameObject::kClassID, "m_IsActive", Ramp(0, 0))
                  .Float({0, 0, {}, 60000, 200, 0}, Ramp(0, 0))
                  .References(BindPuppet("", "mesh", true), {{0, mesh.GetInstanceID()}, {0.75f, arm.GetInstanceID()}}));
    Step(0.5f);
    EXPECT_ABOUT(puppet.strength, 4);
    EXPECT_EQ(puppet.limits.high, 2);
    EXPECT_EQ(Unwrap<Mesh>(puppet.mesh), &mesh);
    EXPECT_EQ(puppet.timesApplied, 2) << "once for the floats, and once for the references";
    EXPECT_FALSE(onLeg.enabled());
    EXPECT_FALSE(renderer.IsEnabled());
    EXPECT_FALSE(arm.GetGameObject()->IsActiveSelf());
    EXPECT_TRUE(body.GetGameObject()->IsActiveSelf());

    Step(1);
    EXPECT_EQ(puppet.mesh, nullptr) << "a transform is no mesh";
    puppet.timesApplied = 0;
    DestroyObjectChecked(leg.GetGameObject());
    Step(1);
    EXPECT_EQ(puppet.timesApplied, 0);
}

TEST_F(GenericAnimator, ScriptsMayUnbindAnyAnimatorDuringAFrame) {
    const PackedObject controller = MakeControllerOf(MakeSlide("Arm", 0, 1, {Say(0.25f, "a"), Say(0.75f, "b")}));
    AddAnimator(body, controller);
    Transform& other = Place("Other");
    Place("Arm", &other);
    AddAnimator(other, controller);
    puppet.onEvent = [&] {
        for (bool active : {false, true}) other.GetGameObject()->SetActive(active);
    };
    Step(0.5f);
    EXPECT_EQ(puppet.TakeHeard(), "a");

    puppet.onEvent = [&] { DeleteSingleObject(&Get<Object>(controller)); };
    Step(0.375f, 2);
    EXPECT_ABOUT(ArmX(), 0.5f);
}

TEST_F(GenericAnimator, AScriptRunByACurveMayDestroyTheAnimator) {
    Animator& animator = PlayAlone(MuscleClipBuilder()
                                       .Float("Leg", GameObject::kClassID, "m_IsActive", Ramp(0, 0))
                                       .Float(BindPuppet("", "strength"), Ramp(1, 1)));
    AddScript<Puppet>(leg).onDisable = [&] { DestroyObjectChecked(&animator); };
    Step(0.5f, 2);
    EXPECT_EQ(puppet.strength, 0);
}

TEST_F(GenericAnimator, OverridesFollowTheirBaseAndItsClips) {
    const PackedObject original = MakeSlide("Arm", 1, 1), other = MakeSlide("Arm", 2, 2);
    const PackedObject base = MakeControllerOf(original);
    const PackedObject overriding =
        MakeAsset("AnimatorOverrideController", "Override",
                  {{"m_Controller", base}, {"m_Clips", {{original, other}, {original, original}}}});
    Animator& animator = AddAnimator(body, overriding);
    EXPECT_EQ((Step(0.25f), ArmX()), 2);
    DeleteSingleObject(&Get<Object>(other));
    EXPECT_EQ(animator.GetRuntime(), nullptr);
    EXPECT_EQ((Step(0.25f), ArmX()), 1);
    DeleteSingleObject(&Get<Object>(original));
    Step(0.25f, 2);
    EXPECT_TRUE(animator.IsInitialized());
    DeleteSingleObject(&Get<Object>(base));
    EXPECT_FALSE(animator.IsInitialized());

    const PackedObject ring = MakeAsset("AnimatorOverrideController", "Ring", {{"m_Controller", overriding}});
    SetFields(overriding, {{"m_Controller", ring}});
    Get<Object>(overriding).AwakeAfterLoad(kAwakeCreated);
    Step(0.25f);
    EXPECT_EQ(Get<RuntimeAnimatorController>(ring).GetAsset(), nullptr);
}

TEST_F(GenericAnimator, ACulledAnimatorPlaysOnButWritesOnlyWhenVisible) {
    Renderer& renderer = *arm.GetGameObject()->AddComponent<MeshRenderer>();
    Animator& animator =
        AddAnimator(body, MakeControllerOf(MakeSlide("Arm", 0, 1, {Say(0.25f, "a")})), {{"m_CullingMode", 1}});
    Step(0.25f, 2);
    EXPECT_EQ(puppet.heard, "a");
    EXPECT_EQ(ArmX(), 0);
    renderer.RendererBecameVisible();
    EXPECT_ABOUT(ArmX(), 0.5f);

    for (bool active : {false, true}) animator.SetEnabled(active);
    Transform& outer = Place("Outer");
    body.SetParent(&outer, SetParentMode::KeepLocalPose);
    EXPECT_TRUE(AddAnimator(outer, {}, {{"m_CullingMode", 1}}).IsVisible()) << "a renderer below it is already visible";
}

TEST_F(GenericAnimator, NestedAnimatorsRunOnWorkersWithoutAllocating) {
    const PackedObject outer = MakeControllerOf(MakeSlide("Inner/Arm", 5, 6));
    const PackedObject inner = MakeControllerOf(MakeSlide("Arm", 0, 1));
    std::vector<Transform*> arms;
    for (int i = 0; i < 50; ++i) {
        Transform& root = PlaceRigged({{"Inner", {}}, {"Inner/Arm", {}}});
        AddAnimator(*root.GetChild(0), inner);
        AddAnimator(root, outer);
        arms.push_back(root.FindDescendantByPath("Inner/Arm"));
    }
    std::array<int, 16> groups; // each job group allocates when it is first used, so all are used before counting
    for (int& group : groups) group = GetJobScheduler()->BeginGroup(100);
    for (int group : groups) GetJobScheduler()->WaitForGroup(group);
    Step(0.125f, 2);
    const long before = CountAllocations();
    Step(0.125f, 4);
    EXPECT_EQ(CountAllocations(), before);
    for (const Transform* each : arms) EXPECT_ABOUT(each->GetPosition().x, 0.75f);
}

TEST_F(GenericAnimator, ABoneMovedOutOfTheHierarchyKeepsItsWorldMatrixUpToDate) {
    Transform& other = PlaceRigged({{"Arm", {}}});
    AddAnimator(body, MakeControllerOf(MakeSlide("Arm", 0, 1)));
    AddAnimator(other, MakeControllerOf(MakeSlide("Arm", 10, 11)));
    Transform& hand = Place("Hand", &arm);
    float expected = 0;
    for (Transform* parent : {&leg, (Transform*)nullptr, other.GetChild(0), &body, (Transform*)nullptr}) {
        arm.SetParent(parent, SetParentMode::KeepLocalPose);
        hand.GetPosition(); // caches a world matrix, which the next step must invalidate
        Step(0.125f);
        expected += 0.125f;
        EXPECT_ABOUT(hand.GetPosition().x, expected + (parent ? parent->GetPosition().x : 0));
    }
    DestroyObjectChecked(arm.GetGameObject());
    Step(0.125f, 2);
}

TEST_F(GenericAnimator, AnEventAtTheStartOfALoopFiresOnceOnEnteringIt) {
    const PackedObject loop = MakeSlide("Arm", 0, 1, {Say(0, "start ")});
    const ControllerPlan plan{.parameters = {TriggerParameter("Go")},
                              .layers = {{.states = {{.name = "Wait", .transitions = {{"Loop", {If("Go")}}}},
                                                     {.name = "Loop", .motion = Play(loop)}}}}};
    Wrap<UlmarEngine::Animator>(&AddAnimator(body, MakeController("Looper", plan)))->SetTrigger("Go");
    Step(0.25f, 4);
    EXPECT_EQ(puppet.TakeHeard(), "start ");
    Step(0.25f, 4);
    EXPECT_EQ(puppet.TakeHeard(), "start ");
}

TEST_F(GenericAnimator, AScriptThatPlaysTheStateThatIsJustBeginningHearsItsFirstEventOnce) {
    const PackedObject bang = MakeSlide("Arm", 0, 1, {Say(0, "bang ")});
    Wrap<UlmarEngine::Animator>(&AddAnimator(body, MakeControllerOf(bang)))->Play("Only", 0, 0);
    Step(0.25f, 2);
    EXPECT_EQ(puppet.TakeHeard(), "bang ");
}

TEST_F(GenericAnimator, ALoopThatIsLeftAtItsEndFiresItsFirstEventOnce) {
    const PackedObject shoot = MakeSlide("Arm", 0, 1, {Say(0, "shot "), Say(1, "end ")});
    const ControllerPlan plan{
        .layers = {{.states = {{.name = "Shoot", .motion = Play(shoot), .transitions = {{"Rest", {ExitAt(1)}}}},
                               {.name = "Rest"}}}}};
    AddAnimator(body, MakeController("Gun", plan));
    Step(0.3f, 6);
    EXPECT_EQ(puppet.TakeHeard(), "shot end ");
}

TEST_F(GenericAnimator, AClipThatIsLeftEarlyFiresNoLaterEvents) {
    const PackedObject wave = MakeAnimatorClip("Wave", MuscleClipBuilder().Position("Arm", Slide(0, 1)),
                                               std::vector{Say(0.25f, "hello "), Say(0.9f, "bye ")});
    const ControllerPlan plan{
        .layers = {
            {.states = {
                 {.name = "Wave", .motion = Play(wave), .transitions = {{"Rest", {ExitAt(0.5f)}}}, .cycleOffset = 0.5f},
                 {.name = "Rest"}}}}};
    AddAnimator(body, MakeController("Host", plan));
    Step(0.3f, 6);
    EXPECT_EQ(puppet.TakeHeard(), "hello ");
}

TEST_F(GenericAnimator, AnEventFiresOnceWhenAScriptRewindsPastIt) {
    const auto animator =
        Wrap<UlmarEngine::Animator>(&AddAnimator(body, MakeControllerOf(MakeSlide("Arm", 0, 1, {Say(0.5f, "a")}))));
    Step(0.75f);
    EXPECT_EQ(puppet.TakeHeard(), "a");
    for (int i = 0; i < 6; ++i) animator->Update(-0.1f);
    EXPECT_ABOUT(ArmX(), 0.15f);
    EXPECT_EQ(puppet.TakeHeard(), "a");
}
