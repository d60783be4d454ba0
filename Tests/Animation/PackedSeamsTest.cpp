// Where animation meets the rest of the player: loading, copying, physics and the UI.
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/UI/RectTransform.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

namespace {
namespace Api = UlmarEngine;
using Place3D = Script::Ref<Api::Transform>;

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

const PackedGame::Options kWithStarter{.registerScripts = [] { Script::RegisterTypes<Starter>(); }};

KeyedCurve<float> Ramp(float from, float to) { return LinearCurve<float>({{0, from}, {1, to}}); }
Place3D Find(const char* name) { return Api::GameObject::Find(name)->transform(); }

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
                if (mover == kMovers[0])
                    AddComponent(seesaw, "Animation",
                                 {{"m_Animation", clip}, {"m_Animations", {clip}}, {"m_AnimatePhysics", true}});
                else
                    AddComponent(seesaw, "Animator", {{"m_Controller", controller}, {"m_UpdateMode", 1}});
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
            if (mover == kMovers[0])
                AddComponent(hero, "Animation",
                             {{"m_Animation", clip}, {"m_Animations", {clip}}, {"m_AnimatePhysics", true}});
            else
                AddComponent(hero, "Animator", {{"m_Controller", controller}, {"m_UpdateMode", 1}});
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

TEST(PackedAnimation, AnEffectThatAClipActivatesShowsItsFirstPoseAtOnce) {
    const auto makeHeroes = [](const Place3D& scene) {
        const auto on = SteppedCurve<float>({{0, 0}, {0.1f, 1}, {0.3f, 0}, {0.5f, 0}});
        const auto swing = LinearCurve<Vector3f>({{0, {5, 0, 0}}, {9, {14, 0, 0}}});
        const PackedObject legacy = LegacyClipBuilder().Position("Blade", swing).Build("Swing");
        const PackedObject clip = MakeAnimatorClip("Swing", MuscleClipBuilder().Position("Blade", swing));
        const PackedObject controller = MakeController("Slash", {.layers = {{.states = {{"Swing", Play(clip)}}}}});
        for (const char* name : {"Legacy", "Animator"}) {
            const Place3D hero = Place(scene, name);
            LegacyClipBuilder legacyAttack(AnimationWrapMode::Loop);
            MuscleClipBuilder attack;
            attack.Loop();
            for (const std::string effect : {"Legacy", "Physics", "Animator"}) {
                const Place3D slash = Place(hero, effect.c_str());
                Place(slash, "Blade");
                if (effect == "Animator")
                    AddComponent(slash, "Animator", {{"m_Controller", controller}});
                else
                    AddComponent(slash, "Animation",
                                 {{"m_Animation", legacy},
                                  {"m_Animations", {legacy}},
                                  {"m_AnimatePhysics", effect == "Physics"}});
                slash->gameObject()->SetActive(false);
                legacyAttack.Float(effect, "GameObject", "m_IsActive", on);
                attack.Float(effect, GameObject::kClassID, "m_IsActive", on);
            }
            if (hero->gameObject()->name() == "Legacy")
                AddLegacy(hero, legacyAttack);
            else
                AddAnimator(hero, attack);
        }
    };
    PackedGame game({{"Heroes", makeHeroes}}, kWithStarter);
    int timesSeen = 0;
    for (int frame = 0; frame < 150; ++frame) { // several attacks
        game.RunFrames(1, 0.009);
        for (const char* hero : {"Legacy", "Animator"})
            for (const Place3D& slash : *Find(hero)) {
                if (!slash->gameObject()->activeSelf()) continue;
                ++timesSeen;
                EXPECT_NEAR(slash->GetChild(0)->localPosition().x, 5.1f, 0.15f)
                    << hero << "'s " << slash->gameObject()->name().Utf8();
            }
    }
    EXPECT_GT(timesSeen, 200);
}

/// With root motion, as the clips' `Motion` says.
void AddMovingAnimator(const Place3D& to, const ControllerPlan& plan, bool animatesPhysics) {
    const Rig rig = {{"Mast", {}}};
    PlaceRig(to, rig);
    AddComponent(to, "Animator",
                 {{"m_Avatar", MakeAvatar("Avatar", BuildGenericAvatar(rig, "Mast"))},
                  {"m_Controller", MakeController("Controller", plan)},
                  {"m_UpdateMode", int(animatesPhysics)}});
}
void AddMovingAnimator(const Place3D& to, const MuscleClipBuilder& curves, bool animatesPhysics) {
    AddMovingAnimator(to, {.layers = {{.states = {{"Play", Play(MakeAnimatorClip("Clip", curves))}}}}},
                      animatesPhysics);
}

TEST(PackedAnimation, AJumpGoesOnWhileTheClipOfItsTakeOffFadesOut) {
    static constexpr const char* kBodies[] = {"CharacterController", "Rigidbody", "Rigidbody2D"};
    PackedGame game({{"Sky", [](const Place3D& scene) {
                          const auto still = ConstantCurve(Quaternionf());
                          MuscleClipBuilder leap, fall;
                          leap.Motion(LinearCurve<Vector3f>({{0, {}}, {0.2f, {0, 1, 0}}}), still);
                          fall.Loop().Motion(ConstantCurve(Vector3f()), still).options.m_LoopBlendPositionY = true;
                          const ControllerPlan plan{
                              .layers = {{.states = {{.name = "Leap",
                                                      .motion = Play(MakeAnimatorClip("Leap", leap)),
                                                      .transitions = {{"Fall", {ExitAt(0.9f)}, 1}}},
                                                     {"Fall", Play(MakeAnimatorClip("Fall", fall))}}}}};
                          for (const char* body : kBodies) {
                              const Place3D hero = Place(scene, body);
                              AddComponent(hero, body);
                              AddMovingAnimator(hero, plan, false);
                          }
                      }}});
    std::map<std::string, float> highest;
    for (int frame = 0; frame < 60; ++frame) {
        game.RunFrames();
        Api::Time::SetTimeScale(0); // a pause doesn't slow them down
        game.RunFrames();
        Api::Time::SetTimeScale(1);
        for (const char* body : kBodies) highest[body] = std::max(highest[body], Find(body)->position().y);
    }
    for (const char* body : kBodies) EXPECT_NEAR(highest[body], 0.9f + 5 * 5 / (2 * 9.81f), 0.15f) << body;
}

TEST(PackedAnimation, BodiesTakeRootMotionEvenlyBetweenSteps) {
    static const char* const kCranes[] = {"Normal", "Physics", "Dynamic Normal", "Dynamic Physics"};
    const auto makeCranes = [](const Place3D& scene) {
        const auto roll = LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}});
        const auto turn = LinearCurve<Quaternionf>({{0, {}}, {1, {0, 0.5f, 0, std::sqrt(0.75f)}}});
        MuscleClipBuilder rolling, sitting;
        rolling.Loop().Motion(roll, turn).Position("Mast", roll);
        sitting.Loop().Motion(ConstantCurve(Vector3f()), ConstantCurve(Quaternionf()));
        for (const char* name : kCranes) {
            const std::string kind = name;
            const Place3D crane = Place(scene, name), driver = Place(crane, "Driver", {0, 3, 0});
            AddComponent(crane, "Rigidbody", {{"m_IsKinematic", !kind.starts_with("Dynamic")}, {"m_Interpolate", 1}});
            AddComponent(driver, "Rigidbody", {{"m_IsKinematic", true}});
            AddMovingAnimator(crane, rolling, kind.ends_with("Physics"));
            AddMovingAnimator(driver, sitting, false);
        }
    };
    PackedGame game({{"Cranes", makeCranes}});
    game.RunFrames(5, 0.015);
    std::map<std::string, std::pair<Api::Vector3, float>> last;
    for (int frame = 0; frame < 60; ++frame) {
        for (const char* name : kCranes) last[name] = {Find(name)->position(), Find(name)->eulerAngles().y};
        game.RunFrames(1, 0.015);
        for (const char* name : kCranes) {
            const auto& [position, heading] = last[name];
            EXPECT_NEAR(Api::Vector3::Distance(Find(name)->position(), position), 0.015f, 1e-3f) << name;
            EXPECT_NEAR(Find(name)->eulerAngles().y - heading, 60 * 0.015f, 0.1f) << name;
            EXPECT_LT(Api::Vector3::Distance(Find(name)->GetChild(0)->localPosition(), {0, 3, 0}), 1e-3f) << name;
        }
    }
}

TEST(PackedAnimation, AFlatHeroTakesRootMotionEvenlyBetweenSteps) {
    PackedGame game({{"Street", [](const Place3D& scene) {
                          const Place3D hero = Place(scene, "Hero");
                          AddComponent(hero, "Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
                          MuscleClipBuilder walk;
                          const auto way = LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}});
                          AddMovingAnimator(hero, walk.Loop().Motion(way, ConstantCurve(Quaternionf())), true);
                      }}});
    game.RunFrames(9, 0.015);
    for (int frame = 0; frame < 60; ++frame) {
        const float before = Find("Hero")->position().x;
        game.RunFrames(1, 0.015);
        EXPECT_NEAR(Find("Hero")->position().x - before, 0.015f, 1e-3f);
    }
}

TEST(PackedAnimation, KinematicCharactersStayOnTheDeckThatAnimatesPhysics) {
    const auto makeShip = [](const Place3D& scene) {
        const Place3D ship = Place(scene, "Ship"), deck = Place(ship, "Deck");
        AddComponent(deck, "Rigidbody", {{"m_IsKinematic", true}});
        MuscleClipBuilder sailing, standing;
        sailing.Position("Deck", LinearCurve<Vector3f>({{0, {}}, {9, {9, 0, 0}}}));
        const ControllerPlan plan{.layers = {{.states = {{"Sail", Play(MakeAnimatorClip("Sail", sailing))}}}}};
        AddComponent(ship, "Animator", {{"m_Controller", MakeController("Ship", plan)}, {"m_UpdateMode", 1}});
        standing.Loop().Motion(ConstantCurve(Vector3f()), ConstantCurve(Quaternionf()));
        for (const char* name : {"Normal", "Physics"}) {
            const Place3D guard = Place(deck, name);
            AddComponent(guard, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
            AddMovingAnimator(guard, standing, name == std::string("Physics"));
        }
    };
    PackedGame game({{"Ship", makeShip}});
    for (int frame = 0; frame < 50; ++frame) {
        for (const char* name : {"Normal", "Physics"})
            Find(name)->GetComponent<Api::Rigidbody>()->MoveRotation(Api::Quaternion::Euler(0, float(frame), 0));
        game.RunFrames();
    }
    for (const char* name : {"Normal", "Physics"}) {
        EXPECT_NEAR(Find(name)->position().x, 1, 0.01f) << name;
        EXPECT_NEAR(Find(name)->eulerAngles().y, 49, 1.1f) << name;
    }
}

TEST(PackedAnimation, KinematicCharactersWalkAboardWhatPhysicsMoves) {
    static const char* const kGuards[] = {"Normal", "Physics"};
    PackedGame game({{"Lift", [](const Place3D& scene) {
                          const Place3D lift = Place(scene, "Falling lift");
                          AddComponent(lift, "Rigidbody");
                          MuscleClipBuilder walk;
                          const auto way = LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}});
                          walk.Loop().Motion(way, ConstantCurve(Quaternionf()));
                          for (const char* name : kGuards) {
                              const Place3D guard = Place(lift, name);
                              AddComponent(guard, "Rigidbody", {{"m_IsKinematic", true}});
                              AddMovingAnimator(guard, walk, name == std::string("Physics"));
                          }
                      }}});
    game.RunFrames(50);
    for (const char* name : kGuards)
        EXPECT_LT(Api::Vector3::Distance(Find(name)->localPosition(), {1, 0, 0}), 0.03f) << name;
}

TEST(PackedAnimation, BodiesGlideAboardAMachineThatAnimatesPhysics) {
    const auto makeCrane = [](const Place3D& scene) {
        const Place3D crane = Place(scene, "Crane"), cabin = Place(crane, "Cabin");
        for (const Place3D& each : {cabin, Place(cabin, "Arm"), Place(cabin, "Driver")})
            AddComponent(each, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
        MuscleClipBuilder work;
        work.Position("Cabin", LinearCurve<Vector3f>({{0, {}}, {9, {9, 0, 0}}}));
        work.Position("Cabin/Arm", LinearCurve<Vector3f>({{0, {}}, {9, {0, 9, 0}}}));
        const ControllerPlan plan{.layers = {{.states = {{"Work", Play(MakeAnimatorClip("Work", work))}}}}};
        AddComponent(crane, "Animator", {{"m_Controller", MakeController("Crane", plan)}, {"m_UpdateMode", 1}});
    };
    PackedGame game({{"Crane", makeCrane}});
    Api::Vector3 arm;
    float heading = 0;
    for (int frame = 0; frame < 60; ++frame) {
        Find("Driver")->GetComponent<Api::Rigidbody>()->MoveRotation(Api::Quaternion::Euler(0, float(frame), 0));
        game.RunFrames(1, 0.01);
        if (frame > 9) {
            EXPECT_LT(Api::Vector3::Distance(Find("Arm")->position() - arm, {0.01f, 0.01f, 0}), 1e-3f);
            EXPECT_NEAR(Find("Driver")->eulerAngles().y - heading, 1, 0.01f);
            EXPECT_LT(Api::Vector3::Distance(Find("Driver")->localPosition(), {}), 1e-3f);
        }
        arm = Find("Arm")->position();
        heading = Find("Driver")->eulerAngles().y;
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

TEST(PackedAnimation, AnInterpolatedHeroWalksOnWhileAScriptPushesHim) {
    PackedGame game(
        {{"Belt", [](const Place3D& scene) {
              const Place3D hero = Place(scene, "Hero");
              AddComponent(hero, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
              MuscleClipBuilder walk;
              walk.Loop().Motion(LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}}), ConstantCurve(Quaternionf()));
              AddMovingAnimator(hero, walk, true);
          }}});
    for (int frame = 0; frame < 200; ++frame) {
        game.RunFrames(1, 0.005);
        Find("Hero")->SetPosition(Find("Hero")->position() + Api::Vector3(0.002f, 0, 0));
    }
    EXPECT_NEAR(Find("Hero")->position().x, 1.4f, 0.05f);
}

TEST(PackedAnimation, InterpolatedHeroesWhoTurnAsTheyWalkAreSteeredByAScript) {
    PackedGame game(
        {{"Bends", [](const Place3D& scene) {
              const auto bend = LinearCurve<Quaternionf>({{0, {}}, {1, {0, 0.5f, 0, std::sqrt(0.75f)}}});
              for (const char* name : {"Dynamic", "Kinematic"}) {
                  const Place3D hero = Place(scene, name);
                  AddComponent(hero, "Rigidbody", {{"m_IsKinematic", name[0] == 'K'}, {"m_Interpolate", 1}});
                  MuscleClipBuilder walk;
                  AddMovingAnimator(hero, walk.Loop().Motion(ConstantCurve(Vector3f()), bend), true);
              }
          }}});
    for (int frame = 0; frame < 100; ++frame) {
        game.RunFrames(1, 0.005);
        for (const char* name : {"Dynamic", "Kinematic"}) Find(name)->Rotate({0, 1, 0}, 0.2f);
    }
    for (const char* name : {"Dynamic", "Kinematic"}) EXPECT_NEAR(Find(name)->eulerAngles().y, 30 + 20, 3) << name;
}

TEST(PackedAnimation, HintsNameWhatAnAnimatorDoesNotPlay) {
    const auto makeKitchen = [](const Place3D& scene) {
        const PackedObject open =
            LegacyClipBuilder().Float("", "Transform", "m_LocalPosition.x", Ramp(0, 1)).Build("Open");
        const PackedObject greet = MakeAnimatorClip("Greet", MuscleClipBuilder().Slot(kinetra::kRootSlots, Ramp(0, 1)));
        const LayerPlan layer{.states = {{.name = "Door", .motion = Play(open), .transitions = {{"Cook"}}},
                                         {.name = "Cook", .motion = Play(greet)}}};
        AddComponent(Place(scene, "Cook"), "Animator",
                     {{"m_Controller", MakeController("Kitchen", {.layers = {layer}})}});
    };
    TakePrintedText();
    const PackedGame game({{"Kitchen", makeKitchen}});
    const std::string printed = TakePrintedText();
    for (const char* hint :
         {"and not these: Open\n", "don't move these figures: Cook\n", "ExitAt(1): Door (of Kitchen)\n"})
        EXPECT_THAT(printed, testing::HasSubstr(hint));
}
