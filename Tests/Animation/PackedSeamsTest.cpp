// Where animation meets the rest of the player: loading, copying and colliders.
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/UI/RectTransform.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Animation/PackedScene.h"
#include "Tests/Support/Reports.h"

namespace {
/// Sets its animator's trigger in Start, and has fields for curves.
struct Starter : Api::ScriptBehaviour {
    static void Describe(Script::Description<Starter>& type) {
        type.Class<ScriptBehaviour>("Test.Starter");
        type.Field("strength", &Starter::strength);
        type.Field("poise", &Starter::poise);
        type.Method("Start", &Starter::Start);
    }
    void Start() { GetComponent<Api::Animator>()->SetTrigger("Go"); }
    float strength = 0, poise = 0;
};

KeyedCurve<float> Ramp(float from, float to) { return LinearCurve<float>({{0, from}, {1, to}}); }

const PackedGame::Options kWithStarter{.registerScripts = [] { Script::RegisterTypes<Starter>(); }};

void AddLegacy(const Place3D& to, const LegacyClipBuilder& curves) {
    const PackedObject clip = curves.Build("Clip");
    AddComponent(to, "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}});
}

void AddAnimator(const Place3D& to, const MuscleClipBuilder& curves) {
    const ControllerPlan plan{
        .parameters = {TriggerParameter("Go")},
        .layers = {{.states = {{.name = "Wait", .transitions = {{"Run", {If("Go")}}}},
                               {.name = "Run", .motion = Play(MakeAnimatorClip("Run", curves))}}}}};
    AddComponent(to, "Animator", {{"m_Controller", MakeController("Runner", plan)}});
    to->gameObject()->AddComponent<Starter>();
}

void MakeRunner(const Place3D& runner) {
    Place(runner, "Arm");
    const PPtr<::Object> script = &GetScriptingManager().GetScriptAssetOfClass(Script::TypeOf<Starter>());
    MuscleClipBuilder curves;
    curves.Position("Arm", LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}}));
    curves.Float(MakeGenericBinding("", KnownClasses::kScriptBehaviour, script, "poise", false), Ramp(0, 1));
    AddAnimator(runner, curves);
    AddLegacy(runner,
              LegacyClipBuilder(AnimationWrapMode::Loop).Float("", Script::TypeOf<Starter>(), "strength", Ramp(0, 1)));
}

void MakeRunners(const Place3D& scene) {
    MakeRunner(Place(scene, "Runner"));
    const Place3D prefab = MakePrefab("Copy");
    MakeRunner(prefab);
    AddResource("Copy", prefab->gameObject());
}
} // namespace

TEST(PackedAnimation, ATriggerSetInStartCountsInLevelsAndInCopiesOfPrefabs) {
    PackedGame game({{"Runners", MakeRunners}, {"Empty", [](const Place3D&) {}}}, kWithStarter);
    for (int visit = 0; visit < 2; ++visit) {
        const auto copy = Api::Object::Instantiate(Api::Resources::Load<Api::GameObject>("Copy"))->transform();
        game.RunFrames(10);
        UnloadUnusedAssets();
        game.RunFrames(15);
        for (const Place3D& runner : {Find("Runner"), copy}) {
            EXPECT_NEAR(runner->GetChild(0)->position().x, 0.5f, 0.07f) << visit;
            EXPECT_NEAR(runner->GetComponent<Starter>()->strength, 0.5f, 0.07f) << visit;
            EXPECT_NEAR(runner->GetComponent<Starter>()->poise, 0.5f, 0.07f) << visit;
        }
        game.LoadLevel("Empty");
        UnloadUnusedAssets();
        game.RunFrames(2);
        game.LoadLevel("Runners");
    }
}

TEST(PackedAnimation, AnAnimatorOutlivesTheTransformThatARectTransformReplaces) {
    PackedGame game({{"Runners", MakeRunners}}, kWithStarter);
    game.RunFrames(5);
    Find("Runner")->gameObject()->AddComponent<Api::RectTransform>();
    for (int frame = 0; frame < 20; ++frame) {
        game.RunFrames();
        EXPECT_NEAR(Find("Arm")->position().x, Find("Arm")->localPosition().x, 1e-5f);
    }
    EXPECT_NEAR(Find("Arm")->position().x, 0.5f, 0.07f);
}

TEST(PackedAnimation, CollidersFollowCurvesOnSingleNumbers) {
    const auto makeBoxes = [](const Place3D& scene) {
        const auto box = [&](const char* name, float height) {
            const Place3D placed = Place(scene, name, {0, height, 0});
            AddComponent(placed, "BoxCollider");
            return placed;
        };
        const auto clip = [] { return LegacyClipBuilder(AnimationWrapMode::ClampForever); };
        AddLegacy(box("Moved", 0), clip().Float("", "Transform", "m_LocalPosition.x", Ramp(0, 3)));
        AddLegacy(box("Scaled", 2), clip().Float("", "Transform", "m_LocalScale.x", Ramp(1, 7)));
        AddLegacy(box("Sized", 4), clip().Float("", "BoxCollider", "m_Size.x", Ramp(1, 7)));
        const Place3D rect = box("Rect", 6)->gameObject()->AddComponent<Api::RectTransform>();
        AddAnimator(rect, MuscleClipBuilder().Float("", UI::RectTransform::kClassID, "m_LocalScale.x", Ramp(1, 7)));
    };
    PackedGame game({{"Boxes", makeBoxes}}, kWithStarter);
    game.RunFrames(60);
    Api::RaycastHit hit;
    for (const char* name : {"Moved", "Scaled", "Sized", "Rect"})
        EXPECT_TRUE(Api::Physics::Raycast({3, Find(name)->position().y, -5}, {0, 0, 1}, hit, 10, -1)) << name;
}

TEST(PackedAnimation, AnAnimatorsCurveOnASingleNumberOfATransformIsReported) {
    MuscleClipBuilder().Float("Door", ::Transform::kClassID, "m_LocalPosition.y", Ramp(0, 3));
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::HasSubstr("Position, Rotation and Scale")));
}
