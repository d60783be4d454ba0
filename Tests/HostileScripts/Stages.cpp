/*
 * Builds the levels that bring messages to the rogues, each a name with a function that places
 * objects in a scene. MakeStage does the common work: it places Parent, Self, Child, Other and a
 * camera, lets a furnishing function add the components that send messages, and then has AddRogues
 * put the scripts on them. The furnishing functions hand on their results through Cast, whose
 * objects and script type they may replace, so the scripts have to come after them. The level
 * "Empty" goes another way and puts its cast into a prefab.
 */
#include "Tests/HostileScripts/Stages.h"
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/Particles/ParticleEffects.h"
#include "Packer/Terrain/TerrainPlan.h"
#include "Packer/UI/CanvasAuthoring.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "ScriptApi/Graphics/Renderer.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Physics/Collider.h"
#include "ScriptApi/UI/Controls/Button.h"
#include "ScriptApi/UI/GraphicRaycaster.h"
#include "ScriptApi/UI/Image.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"
#include "ScriptApi/UI/Mask.h"
#include "Tests/HostileScripts/Rogue.h"

namespace UlmarEngine::Hostile {
namespace {
using Spot = const Ref<Transform>&;

// Filled by PlaceCast, MakeStage and the furnishing functions, then read by AddRogues. The type in
// script has to be Rogue or derived from it, since AddRogues holds the new component as a
// Ref<Rogue>.
struct Cast {
    Ref<Transform> scene, parent, self, child, other = {};
    PackedObject eye = {}, sender = {}, helper = {}, otherSender = {};
    const Type* script = &TypeOf<Rogue>();
};

PackedObject AddCamera(Spot to, float depth) {
    // The orthographic size is half the height of the view, so 4 shows 8 units on 32 pixels, or 4
    // pixels to a unit.
    AddComponent(to, "Camera", {{"orthographic", true}, {"orthographic size", 4}, {"m_Depth", depth}});
    AddComponent(to, "GUILayer");
    return to->GetComponent<Camera>();
}

Ref<Material> MakePaint() { return New<Material>(Shader::Find("Diffuse")); }

PackedObject AddCube(Spot to) {
    AddComponent(to, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
    return AddComponent(to, "MeshRenderer", {{"m_Materials", {MakePaint()}}});
}

// ---- rendering

void ShowCubes(Cast& cast) {
    cast.sender = AddCube(cast.self);
    cast.helper = AddComponent(cast.self, "Light", {{"m_Type", 2}, {"m_Shadows.m_Type", 1}});
    cast.otherSender = AddCube(cast.other);
    AddCube(cast.child);
}

void FilmCubes(Cast& cast) {
    // Self becomes a camera, so its parent moves back to the depth of Eye. Other, at x = -2, is
    // within the 4 units that the view reaches to each side.
    cast.parent->SetLocalPosition({0, 0, -10});
    // The lower depth makes this camera render before Eye, whose depth is 0.
    cast.sender = AddCamera(cast.self, -1);
    cast.helper = AddComponent(cast.self, "FlareLayer");
    cast.otherSender = AddCube(cast.other);
    AddComponent(cast.other, "Light", {{"m_Type", 1}, {"m_Shadows.m_Type", 1}});
}

void ShowWindows(Cast& cast) {
    // Setting the type is enough here, as AddRogues creates the scripts from it later.
    cast.script = &TypeOf<WindowRogue>();
    ShowCubes(cast);
}

void ShowTerrain(Cast& cast) {
    TerrainPlan plan;
    plan.size = {8, 1, 8};
    plan.levels = 1;
    plan.alphamapResolution = plan.baseMapResolution = 16;
    plan.splats = {{.texture = MakeSoftDot()}};
    plan.details = {{.texture = MakeSoftDot(), .density = [](float, float) { return 0.2f; }}};
    plan.detailPatchCount = 1;
    const PackedObject data = MakeTerrainData("Lawn", plan);
    // Pointers, because each lawn replaces the old object in the cast as well as in the scene,
    // under the same parent and name.
    for (Ref<Transform>* spot : {&cast.self, &cast.other}) {
        const Ref<Transform> lawn = PlaceTerrain((*spot)->parent(), (*spot)->name().Utf8().c_str(), {}, data);
        // Child has to leave the old Self before that is destroyed, or it would go with it.
        if (*spot == cast.self) cast.child->SetParent(lawn);
        Object::DestroyImmediate(std::exchange(*spot, lawn)->gameObject());
    }
    // The rogues are not there yet, so this finds a script that came with the terrain and not one
    // of them.
    cast.sender = cast.self->GetComponent<ScriptBehaviour>();
    cast.helper = cast.self->GetComponent<Collider>();
    cast.otherSender = cast.other->GetComponent<ScriptBehaviour>();
}

// ---- physics

/// Self and its child lie on the other party, side by side.
template <bool is2D, bool isTrigger> void LieOnOther(Cast& cast) {
    const char* box = is2D ? "BoxCollider2D" : "BoxCollider";
    const char* body = is2D ? "Rigidbody2D" : "Rigidbody";
    cast.sender = AddComponent(cast.self, box);
    cast.helper = AddComponent(cast.self, body);
    // Child gets no body of its own, so its box belongs to the body of Self.
    AddComponent(cast.child, box);
    // With boxes one unit high, the top of Other is at -0.98 + 0.5 = -0.48 and the underside of
    // Self at -0.5, so they touch from the start. Other reaches from x = -1.5 to 2.5, which is
    // below both Self and Child.
    cast.other->SetLocalPosition({0.5f, -0.98f, 0});
    cast.otherSender = AddComponent(cast.other, box, {{"m_IsTrigger", isTrigger}, {"m_Size.x", 4}});
    // A trigger does not hold a body up. Here its top is at -0.3 + 0.5 = 0.2, so Self starts 0.7
    // deep in it instead of 0.02.
    if (isTrigger) cast.other->SetLocalPosition({0.5f, -0.3f, 0});
}

void HangByAThread(Cast& cast) {
    // Made first, because the joints of Self refer to it. Being kinematic, it stays where it is
    // while Self hangs from it.
    cast.otherSender = AddComponent(cast.other, "Rigidbody", {{"m_IsKinematic", true}});
    cast.helper = AddComponent(cast.self, "Rigidbody");
    // A body of mass 1 weighs about 9.8, far more than the break force of 0.001, so gravity alone
    // breaks the joints.
    const StoredFields thread = {{"m_ConnectedBody", cast.otherSender}, {"m_BreakForce", 0.001f}};
    cast.sender = AddComponent(cast.self, "FixedJoint", thread);
    AddComponent(cast.self, "HingeJoint", thread);
    AddComponent(cast.child, "Rigidbody");
    // Tied to the body of Self and not to Other, so helper has to be set by now.
    AddComponent(cast.child, "FixedJoint", {{"m_ConnectedBody", cast.helper}, {"m_BreakForce", 0.001f}});
}

void StandInACorner(Cast& cast) {
    cast.sender = AddComponent(cast.self, "CharacterController");
    // The floor is 1 thick, so its top is at y = -1.5. The wall's position counts from the floor,
    // which puts its middle at x = -1.5, y = 0 and its near face at x = -1.
    cast.other->SetLocalPosition({0, -2, 0});
    cast.otherSender = AddComponent(cast.other, "BoxCollider", {{"m_Size", Vector3(9, 1, 9)}});
    cast.helper = AddComponent(Place(cast.other, "Wall", {-1.5f, 2, 0}), "BoxCollider", {{"m_Size", Vector3(1, 9, 9)}});
}

PackedObject AddSpray(Spot to, const StoredFields& more = {}) {
    // With the shape module off, the particles leave from one point along the local z axis.
    const PackedObject system =
        AddParticleSystem(to, MakeParticleMaterial(ParticleBlend::Additive, MakeSoftDot()),
                          {{"EmissionModule.rate", ParticleValues::Constant(200)}, {"ShapeModule.enabled", false}});
    // Applied last, so that the caller's fields win over those above.
    SetFields(system, more);
    return system;
}

void SprayOther(Cast& cast) {
    const StoredFields telling = {
        {"CollisionModule.enabled", true}, {"CollisionModule.type", 1}, {"CollisionModule.collisionMessages", true}};
    cast.sender = AddSpray(cast.self, telling);
    cast.helper = cast.self->GetComponent<Renderer>();
    AddSpray(cast.child, telling);
    // The box is 1 deep, so its face is at z = 0.7 - 0.5 = 0.2, in the way of both sprays: it
    // reaches to x = 4.5, and Child is at 1.2.
    cast.other->SetLocalPosition({0, 0, 0.7f});
    cast.otherSender = AddComponent(cast.other, "BoxCollider", {{"m_Size", Vector3(9, 9, 1)}});
}

// ---- animation

KeyedCurve<Vector3f> Rise() { return LinearCurve<Vector3f>({{0, {0, 0, 0}}, {1, {0, 0.1f, 0}}}); }
KeyedCurve<float> Ramp() { return LinearCurve<float>({{0, 0}, {1, 1}}); }
// The event finds its receiver by name, so "OnCall" has to stay in the table in Rogue.cpp.
AnimationEvent CallAt(float time) { return {.time = time, .functionName = "OnCall"}; }

PackedObject AddAnimation(Spot to) {
    // The events are a millisecond apart, so they mostly fall into one frame, and the second is
    // due right after the script has handled the first. An empty path means the animated object
    // itself.
    const PackedObject clip = LegacyClipBuilder(AnimationWrapMode::Loop)
                                  .Position("Child", Rise())
                                  .Float("", TypeOf<Rogue>(), "mood", Ramp())
                                  .Float("Child", TypeOf<Rogue>(), "mood", Ramp())
                                  .Event(CallAt(0.03f))
                                  .Event(CallAt(0.031f))
                                  .Build("Clip");
    return AddComponent(to, "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}});
}

PackedObject AddAnimator(Spot to) {
    // Scripts share one class ID, so the binding also needs the script asset to tell whose "mood"
    // is meant.
    const PPtr<::Object> script = &GetScriptingManager().GetScriptAssetOfClass(TypeOf<Rogue>());
    constexpr int kScriptClassID = 114;
    MuscleClipBuilder curves;
    curves.Position("Child", Rise());
    for (const char* path : {"", "Child"})
        curves.Float(MakeGenericBinding(path, kScriptClassID, script, "mood", false), Ramp());
    const PackedObject clip = MakeAnimatorClip("Clip", curves, {CallAt(0.03f), CallAt(0.031f)});
    // OnAnimatorIK is sent only for layers that have the IK pass switched on.
    const ControllerPlan plan{.layers = {{.states = {{"Play", Play(clip)}}, .ikPass = true}}};
    return AddComponent(to, "Animator", {{"m_Controller", MakeController("Player", plan)}});
}

PackedObject AddHuman(Spot to) {
    const Rig rig = MakeHumanoidRig({});
    // The bones and the avatar are made from the same rig, so that the avatar fits the transforms
    // below the animator.
    PlaceRig(to, rig);
    const PackedObject animator = AddAnimator(to);
    SetFields(animator, {{"m_Avatar", MakeAvatar("Human", BuildHumanoidAvatar(rig))}, {"m_ApplyRootMotion", true}});
    return animator;
}

template <PackedObject (*add)(Spot)> void Animate(Cast& cast) {
    cast.sender = add(cast.self);
    // Kinematic, so that gravity does not pull Self away from its animation.
    cast.helper = AddComponent(cast.self, "Rigidbody", {{"m_IsKinematic", true}});
    cast.otherSender = add(cast.other);
}

// ---- the rest

template <class T> Ref<T> Add(Spot to) { return to->gameObject()->AddComponent<T>(); }

/// Self is a button that fills its canvas, the parent. The other party is another canvas.
void ShowCanvases(Cast& cast) {
    cast.script = &TypeOf<CanvasRogue>();
    // Self and Child go with Parent, so all four members are assigned anew below. Eye stands apart
    // and stays.
    for (Spot spot : {cast.parent, cast.other}) Object::DestroyImmediate(spot->gameObject());
    // Eye is at z = -10, so a plane distance of 10 puts the canvas at z = 0.
    cast.parent = PlaceCanvas(cast.scene, "Parent", RenderMode::ScreenSpaceCamera,
                              {{"m_Camera", cast.eye}, {"m_PlaneDistance", 10}});
    cast.self = PlaceRect(cast.parent, "Self", RectPlace::Inset(4));
    cast.child = PlaceRect(cast.self, "Child", RectPlace::Pinned({0, 0}, {}, {4, 4}));
    cast.other = PlaceCanvas(cast.scene, "Other", RenderMode::ScreenSpaceOverlay);
    // Mask and Button work on the graphic of their object, so the image is added before them.
    cast.sender = Add<UI::Image>(cast.self);
    Add<UI::Mask>(cast.self);
    Add<UI::Button>(cast.self);
    Add<UI::Image>(cast.child);
    // A nested canvas takes its graphics out of the reach of the outer raycaster, so it needs its
    // own.
    AddComponent(cast.child, "Canvas");
    Add<UI::GraphicRaycaster>(cast.child);
    AddComponent(cast.self, "CanvasGroup", {{"m_IgnoreParentGroups", true}});
    Add<UI::VerticalLayoutGroup>(cast.other);
    cast.helper = cast.parent->GetComponent<Canvas>();
    cast.otherSender = PlaceEventSystem(cast.other)->GetComponent<ScriptBehaviour>();
}

/// Something of most areas, so that all of them wake and go around a script's own doing so.
void CarryEverything(Cast& cast) {
    // Sets sender, helper and otherSender, which the calls below leave alone, and gives Self the
    // body that its hinge joint needs.
    LieOnOther<false, false>(cast);
    AddCube(cast.self);
    AddSpray(cast.child);
    AddAnimation(cast.self);
    AddAnimator(cast.parent);
    AddComponent(cast.self, "HingeJoint");
    for (const char* className : {"Light", "AudioSource", "AudioListener"}) AddComponent(cast.self, className);
    // 2D and 3D bodies cannot share a game object, so the 2D components get a child of their own.
    const Ref<Transform> flat = Place(cast.self, "Flat");
    for (const char* className : {"BoxCollider2D", "Rigidbody2D", "HingeJoint2D"}) AddComponent(flat, className);
    Add<UI::Image>(PlaceRect(PlaceCanvas(cast.self, "Sign", RenderMode::WorldSpace), "Picture"));
}

/// The views are told what they observe when the scripts are there.
void JoinNetwork(Cast& cast) {
    // Nothing is observed yet; MakeStage fills that in once the leader exists. The IDs of the
    // three views differ in their middle number.
    cast.sender = AddComponent(cast.self, "NetworkView", {{"m_ViewID", {0, 1, 1}}});
    cast.helper = AddComponent(cast.child, "NetworkView", {{"m_ViewID", {0, 2, 1}}, {"m_Observed", cast.child}});
    cast.otherSender = AddComponent(cast.other, "NetworkView", {{"m_ViewID", {0, 3, 1}}, {"m_Observed", cast.other}});
}

// ---- what all have

Cast PlaceCast(Spot scene, Spot parent) {
    // Child is 1.2 to the right of Self, so boxes of width 1 on both leave a gap of 0.2.
    const Ref<Transform> self = Place(parent, "Self");
    return {.scene = scene, .parent = parent, .self = self, .child = Place(self, "Child", {1.2f, 0, 0})};
}

/// Returns the leader.
Ref<Rogue> AddRogues(const Cast& cast, Spot shelter, Spot cellar) {
    const auto add = [&](Spot to, PackedObject sender, PackedObject helper, PackedObject other) {
        const Ref<Rogue> rogue(to->gameObject()->AddComponent(cast.script));
        SetFields(rogue, {{"sender", sender}, {"helper", helper}, {"other", other}, {"eye", cast.eye}});
        rogue->shelter = shelter;
        rogue->cellar = cellar;
        return rogue;
    };
    // A stage without a sender on Other hands out its transform instead; in the level "Empty" that
    // is null as well.
    const PackedObject other = cast.otherSender.instanceID ? cast.otherSender : PackedObject(cast.other);
    const Ref<Rogue> leader = add(cast.self, cast.sender, cast.helper, other);
    leader->isLeader = true;
    leader->twin = add(cast.self, cast.sender, cast.helper, other);
    leader->twin->twin = leader;
    // For the scripts outside Self, twin is the leader, although it is on another object.
    for (Spot spot : {cast.parent, cast.child}) add(spot, cast.sender, cast.helper, other)->twin = leader;
    // From the side of Other the roles are swapped: its sender is otherSender, and its other party
    // is the sender of Self. The level "Empty" has no Other and so four rogues instead of five.
    if (cast.other) add(cast.other, cast.otherSender, cast.helper, cast.sender)->twin = leader;
    return leader;
}

LevelSource MakeStage(const char* name, void (*furnish)(Cast&)) {
    return {name, [furnish](Spot scene) {
                Cast cast = PlaceCast(scene, Place(scene, "Parent"));
                // Other and the camera have to be there before furnish runs; ShowCanvases, for
                // one, replaces the first and uses the second.
                cast.other = Place(scene, "Other", {-2, 0, 0});
                cast.eye = AddCamera(Place(scene, "Eye", {0, 0, -10}), 0);
                furnish(cast);
                const Ref<Transform> cellar = Place(scene, "Cellar");
                // Whatever is moved below an inactive parent becomes inactive too, so a change of
                // parent can disable a rogue.
                cellar->gameObject()->SetActive(false);
                const Ref<Rogue> leader = AddRogues(cast, Place(scene, "Shelter"), cellar);
                if (furnish == JoinNetwork) SetFields(cast.sender, {{"m_Observed", leader}});
            }};
}

void MakeEmptyStage(Spot scene) {
    // The cast hangs below a prefab and not in the scene, so it comes into play only through a
    // copy.
    Cast cast = PlaceCast(scene, MakePrefab("Visitor"));
    cast.sender = AddComponent(cast.self, "NetworkView", {{"m_Observed", cast.self}});
    AddRogues(cast, nullptr, nullptr);
    // The table leads from the ID {1, 2, 3, 4} to the prefab, so that a network instantiation can
    // refer to it. At 1000 sends a second, two are a millisecond apart.
    SetFields(GetManager("NetworkManager"),
              {{"m_Sendrate", 1000}, {"m_AssetToPrefab", {{{1, 2, 3, 4}, cast.parent->gameObject()}}}});
}
} // namespace

std::vector<LevelSource> GetStages() {
    return {{"Empty", MakeEmptyStage},
            MakeStage("Everything", CarryEverything),
            MakeStage("Cubes", ShowCubes),
            MakeStage("Camera", FilmCubes),
            MakeStage("Windows", ShowWindows),
            MakeStage("Terrain", ShowTerrain),
            MakeStage("Solid", LieOnOther<false, false>),
            MakeStage("Trigger", LieOnOther<false, true>),
            MakeStage("Solid2D", LieOnOther<true, false>),
            MakeStage("Trigger2D", LieOnOther<true, true>),
            MakeStage("Joint", HangByAThread),
            MakeStage("Corner", StandInACorner),
            MakeStage("Spray", SprayOther),
            MakeStage("Animation", Animate<AddAnimation>),
            MakeStage("Animator", Animate<AddAnimator>),
            MakeStage("Human", Animate<AddHuman>),
            MakeStage("Canvas", ShowCanvases),
            MakeStage("Network", JoinNetwork)};
}

} // namespace UlmarEngine::Hostile
