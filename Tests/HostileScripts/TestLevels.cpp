/*
 * Describes the levels in which hostile scripts receive their messages, each as a name and a
 * function that fills a scene. For all but "Empty", MakeTestLevel places the common objects, calls
 * one function that adds the components of an area, and then AddHostileScripts attaches the
 * scripts and links them to each other and to those components. LevelObjects carries the results
 * from step to step; since a step may exchange its objects or its script type, the scripts are
 * attached after it. "Empty" builds the same family of objects as a prefab for network
 * instantiation.
 */
#include "Tests/HostileScripts/TestLevels.h"
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/Particles/ParticleEffects.h"
#include "Packer/Terrain/TerrainPlan.h"
#include "Packer/UI/CanvasAuthoring.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Objects/KnownClasses.h"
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
#include "Tests/HostileScripts/HostileScript.h"

namespace UlmarEngine::Hostile {
namespace {
using Spot = const Ref<Transform>&;

// PlaceObjects sets the transforms except other, and the function for the area sets the senders
// and the helper. Members left null are valid: AddHostileScripts copes with a missing otherSender
// and a missing other.
struct LevelObjects {
    Ref<Transform> scene, parent, self, child, other = {};
    PackedObject viewCamera = {}, sender = {}, helper = {}, otherSender = {};
    const Type* script = &TypeOf<HostileScript>();
};

PackedObject AddCamera(Spot to, float depth) {
    // Half the height of the view is 4, so the camera shows 8 units, from y = -4 to 4 around its
    // own position.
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

void ShowCubes(LevelObjects& objects) {
    // The sender is the renderer and not the mesh filter, as AddCube returns the component it adds
    // last.
    objects.sender = AddCube(objects.self);
    objects.helper = AddComponent(objects.self, "Light", {{"m_Type", 2}, {"m_Shadows.m_Type", 1}});
    objects.otherSender = AddCube(objects.other);
    AddCube(objects.child);
}

void FilmCubes(LevelObjects& objects) {
    // Self is a camera in this level and moves with its parent to the depth of CameraObject, from
    // where Other at the origin's depth is in front of it.
    objects.parent->SetLocalPosition({0, 0, -10});
    // Cameras render in order of depth, so this one at -1 comes before CameraObject at 0.
    objects.sender = AddCamera(objects.self, -1);
    objects.helper = AddComponent(objects.self, "FlareLayer");
    objects.otherSender = AddCube(objects.other);
    AddComponent(objects.other, "Light", {{"m_Type", 1}, {"m_Shadows.m_Type", 1}});
}

void ShowWindows(LevelObjects& objects) {
    // Has to be set before AddHostileScripts runs, which takes the type of all the level's scripts
    // from here.
    objects.script = &TypeOf<HostileWindowScript>();
    ShowCubes(objects);
}

void ShowTerrain(LevelObjects& objects) {
    TerrainPlan plan;
    plan.size = {8, 1, 8};
    plan.levels = 1;
    plan.alphamapResolution = plan.baseMapResolution = 16;
    plan.splats = {{.texture = MakeSoftDot()}};
    plan.details = {{.texture = MakeSoftDot(), .density = [](float, float) { return 0.2f; }}};
    plan.detailPatchCount = 1;
    const PackedObject data = MakeTerrainData("Lawn", plan);
    // PlaceTerrain makes a new object, so Self and Other are swapped for lawns with their names
    // and parents. The pointers let the loop write the new transforms back into objects.
    for (Ref<Transform>* spot : {&objects.self, &objects.other}) {
        const Ref<Transform> lawn = PlaceTerrain((*spot)->parent(), (*spot)->name().Utf8().c_str(), {}, data);
        // Destroying an object destroys its children, so Child moves to the lawn first.
        if (*spot == objects.self) objects.child->SetParent(lawn);
        // The exchange stores the lawn and returns the old transform, whose object is then
        // destroyed at once, leaving no second object of that name.
        Object::DestroyImmediate(std::exchange(*spot, lawn)->gameObject());
    }
    // Asked for before the hostile scripts are attached, so the first ScriptBehaviour found is one
    // that came with the terrain.
    objects.sender = objects.self->GetComponent<ScriptBehaviour>();
    objects.helper = objects.self->GetComponent<Collider>();
    objects.otherSender = objects.other->GetComponent<ScriptBehaviour>();
}

// ---- physics

/// Self and its child lie side by side on the other object.
template <bool is2D, bool isTrigger> void LieOnOther(LevelObjects& objects) {
    // The component names differ only in their ending, so one template serves both kinds of
    // physics.
    const char* box = is2D ? "BoxCollider2D" : "BoxCollider";
    const char* body = is2D ? "Rigidbody2D" : "Rigidbody";
    objects.sender = AddComponent(objects.self, box);
    objects.helper = AddComponent(objects.self, body);
    // A collider without a body of its own belongs to the nearest body above it, here that of
    // Self.
    AddComponent(objects.child, box);
    // For boxes of height 1, Other ends at -0.98 + 0.5 = -0.48 and Self begins at -0.5, an overlap
    // of 0.02, so contact exists from the first step. A width of 4 around x = 0.5 spans -1.5 to
    // 2.5, and Child's box ends at 1.7.
    objects.other->SetLocalPosition({0.5f, -0.98f, 0});
    objects.otherSender = AddComponent(objects.other, box, {{"m_IsTrigger", isTrigger}, {"m_Size.x", 4}});
    // Raised so that the top is at 0.2 and the overlap 0.7. Nothing holds the body up in a
    // trigger, so it falls on through.
    if (isTrigger) objects.other->SetLocalPosition({0.5f, -0.3f, 0});
}

void HangOnWeakJoints(LevelObjects& objects) {
    constexpr float kWeakForce = 0.001f; // less than any body weighs
    // A kinematic body is not moved by gravity, so Self has something fixed to hang from. The
    // joints store a reference to it, so it has to exist before them.
    objects.otherSender = AddComponent(objects.other, "Rigidbody", {{"m_IsKinematic", true}});
    objects.helper = AddComponent(objects.self, "Rigidbody");
    const StoredFields weakJoint = {{"m_ConnectedBody", objects.otherSender}, {"m_BreakForce", kWeakForce}};
    // Two joints of different kinds on the same object, so that Self can lose both.
    objects.sender = AddComponent(objects.self, "FixedJoint", weakJoint);
    AddComponent(objects.self, "HingeJoint", weakJoint);
    AddComponent(objects.child, "Rigidbody");
    // This joint leads to the body of Self, which is why helper is set further up.
    AddComponent(objects.child, "FixedJoint", {{"m_ConnectedBody", objects.helper}, {"m_BreakForce", kWeakForce}});
}

void StandInCorner(LevelObjects& objects) {
    objects.sender = AddComponent(objects.self, "CharacterController");
    // The floor's top is at -2 + 0.5 = -1.5. The wall is a child of the floor, so its offset of 2
    // brings it back to y = 0, and its right face is at x = -1.5 + 0.5 = -1.
    objects.other->SetLocalPosition({0, -2, 0});
    objects.otherSender = AddComponent(objects.other, "BoxCollider", {{"m_Size", Vector3(9, 1, 9)}});
    objects.helper =
        AddComponent(Place(objects.other, "Wall", {-1.5f, 2, 0}), "BoxCollider", {{"m_Size", Vector3(1, 9, 9)}});
}

PackedObject AddSpray(Spot to, const StoredFields& more = {}) {
    // 200 particles a second leave one after another from a single point, since the shape module
    // is off, and fly along the local z axis.
    const PackedObject system =
        AddParticleSystem(to, MakeParticleMaterial(ParticleBlend::Additive, MakeSoftDot()),
                          {{"EmissionModule.rate", ParticleValues::Constant(200)}, {"ShapeModule.enabled", false}});
    // Comes after the fields above, so a caller can replace them as well as add to them.
    SetFields(system, more);
    return system;
}

void SprayOther(LevelObjects& objects) {
    // Without collisionMessages the particles would still collide, but no script would be told.
    const StoredFields telling = {
        {"CollisionModule.enabled", true}, {"CollisionModule.type", 1}, {"CollisionModule.collisionMessages", true}};
    objects.sender = AddSpray(objects.self, telling);
    // The renderer that belongs to the particle system added in the line above.
    objects.helper = objects.self->GetComponent<Renderer>();
    AddSpray(objects.child, telling);
    // The near face of the box is at z = 0.7 - 0.5 = 0.2, right before both emitters. It is 9
    // wide, so it also stands before Child at x = 1.2.
    objects.other->SetLocalPosition({0, 0, 0.7f});
    objects.otherSender = AddComponent(objects.other, "BoxCollider", {{"m_Size", Vector3(9, 9, 1)}});
}

// ---- animation

KeyedCurve<Vector3f> Rise() { return LinearCurve<Vector3f>({{0, {0, 0, 0}}, {1, {0, 0.1f, 0}}}); }
// Lasts one second like Rise, so the value equals the time: 0.25 after a quarter of a second.
KeyedCurve<float> Ramp() { return LinearCurve<float>({{0, 0}, {1, 1}}); }
AnimationEvent CallAt(float time) { return {.time = time, .functionName = "OnCall"}; }

PackedObject AddAnimation(Spot to) {
    // The two events are 0.001 s apart, less than a usual frame, so one step of the animation
    // mostly passes both. What a script does in the first then meets the second while it is still
    // due.
    const PackedObject clip = LegacyClipBuilder(AnimationWrapMode::Loop)
                                  .Position("Child", Rise())
                                  .Float("", TypeOf<HostileScript>(), "curveValue", Ramp())
                                  .Float("Child", TypeOf<HostileScript>(), "curveValue", Ramp())
                                  .Event(CallAt(0.03f))
                                  .Event(CallAt(0.031f))
                                  .Build("Clip");
    return AddComponent(to, "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}});
}

PackedObject AddAnimator(Spot to) {
    // The class ID is the same for all scripts, so the asset is needed to single out the class
    // that has "curveValue".
    const PPtr<::Object> script = &GetScriptingManager().GetScriptAssetOfClass(TypeOf<HostileScript>());
    MuscleClipBuilder curves;
    curves.Position("Child", Rise());
    // The empty path is the object with the animator, and "Child" is the object of that name
    // directly below it.
    for (const char* path : {"", "Child"})
        curves.Float(MakeGenericBinding(path, KnownClasses::kScriptBehaviour, script, "curveValue", false), Ramp());
    const PackedObject clip = MakeAnimatorClip("Clip", curves, {CallAt(0.03f), CallAt(0.031f)});
    // Only a layer with an IK pass has OnAnimatorIK sent to the scripts beside the animator.
    const ControllerPlan plan{.layers = {{.states = {{"Play", Play(clip)}}, .ikPass = true}}};
    return AddComponent(to, "Animator", {{"m_Controller", MakeController("Player", plan)}});
}

PackedObject AddHuman(Spot to) {
    const Rig rig = MakeHumanoidRig({});
    // Places the bones that the avatar below describes; both are made from one rig, so their names
    // agree.
    PlaceRig(to, rig);
    const PackedObject animator = AddAnimator(to);
    // AddAnimator knows nothing of avatars, so the fields that make it a human one are set
    // afterwards.
    SetFields(animator, {{"m_Avatar", MakeAvatar("Human", BuildHumanoidAvatar(rig))}, {"m_ApplyRootMotion", true}});
    return animator;
}

template <PackedObject (*add)(Spot)> void Animate(LevelObjects& objects) {
    objects.sender = add(objects.self);
    // Without m_IsKinematic, gravity would move Self along with the animation.
    objects.helper = AddComponent(objects.self, "Rigidbody", {{"m_IsKinematic", true}});
    objects.otherSender = add(objects.other);
}

// ---- the other areas

template <class T> Ref<T> Add(Spot to) { return to->gameObject()->AddComponent<T>(); }

/// Self is a button that fills the parent, a canvas. The other object is another canvas.
void ShowCanvases(LevelObjects& objects) {
    objects.script = &TypeOf<HostileCanvasScript>();
    // Destroying Parent takes Self and Child with it, so the transforms held until now are dead
    // and are replaced below. CameraObject is not below either and survives.
    for (Spot spot : {objects.parent, objects.other}) Object::DestroyImmediate(spot->gameObject());
    // The camera is at z = -10, and a plane 10 in front of it lies at z = 0.
    objects.parent = PlaceCanvas(objects.scene, "Parent", RenderMode::ScreenSpaceCamera,
                                 {{"m_Camera", objects.viewCamera}, {"m_PlaneDistance", 10}});
    objects.self = PlaceRect(objects.parent, "Self", RectPlace::Inset(4));
    objects.child = PlaceRect(objects.self, "Child", RectPlace::Pinned({0, 0}, {}, {4, 4}));
    objects.other = PlaceCanvas(objects.scene, "Other", RenderMode::ScreenSpaceOverlay);
    // The image is the graphic that Mask and Button act on, so it comes before them.
    objects.sender = Add<UI::Image>(objects.self);
    Add<UI::Mask>(objects.self);
    Add<UI::Button>(objects.self);
    Add<UI::Image>(objects.child);
    // Graphics below a nested canvas are not found by the raycaster of the canvas above, hence the
    // one added next.
    AddComponent(objects.child, "Canvas");
    Add<UI::GraphicRaycaster>(objects.child);
    AddComponent(objects.self, "CanvasGroup", {{"m_IgnoreParentGroups", true}});
    Add<UI::VerticalLayoutGroup>(objects.other);
    objects.helper = objects.parent->GetComponent<Canvas>();
    // The event system sits below Other, and its first script becomes the sender of that side.
    objects.otherSender = PlaceEventSystem(objects.other)->GetComponent<ScriptBehaviour>();
}

/// Components of most areas, which awake and end before and after the scripts on the same objects.
void CarryEverything(LevelObjects& objects) {
    // Comes first because it gives Self the body to which the hinge joint is attached. It also
    // sets the senders and the helper, and the later calls do not change them.
    LieOnOther<false, false>(objects);
    AddCube(objects.self);
    AddSpray(objects.child);
    AddAnimation(objects.self);
    AddAnimator(objects.parent);
    AddComponent(objects.self, "HingeJoint");
    for (const char* className : {"Light", "AudioSource", "AudioListener"}) AddComponent(objects.self, className);
    // Self already has a 3D body, and a game object cannot hold a 2D one beside it.
    const Ref<Transform> flat = Place(objects.self, "Flat");
    for (const char* className : {"BoxCollider2D", "Rigidbody2D", "HingeJoint2D"}) AddComponent(flat, className);
    Add<UI::Image>(PlaceRect(PlaceCanvas(objects.self, "Sign", RenderMode::WorldSpace), "Picture"));
}

/// MakeTestLevel has the sender's view observe the leader, which is made later.
void JoinNetwork(LevelObjects& objects) {
    // The three view IDs differ in the middle number, so no two views of the level share one.
    objects.sender = AddComponent(objects.self, "NetworkView", {{"m_ViewID", {0, 1, 1}}});
    objects.helper =
        AddComponent(objects.child, "NetworkView", {{"m_ViewID", {0, 2, 1}}, {"m_Observed", objects.child}});
    objects.otherSender =
        AddComponent(objects.other, "NetworkView", {{"m_ViewID", {0, 3, 1}}, {"m_Observed", objects.other}});
}

// ---- objects that all levels have

LevelObjects PlaceObjects(Spot scene, Spot parent) {
    // The offset of Child counts from Self: with boxes of width 1, Self ends at 0.5 and Child
    // begins at 0.7.
    const Ref<Transform> self = Place(parent, "Self");
    return {.scene = scene, .parent = parent, .self = self, .child = Place(self, "Child", {1.2f, 0, 0})};
}

/// Returns the leader.
Ref<HostileScript> AddHostileScripts(const LevelObjects& objects, Spot otherParent, Spot inactiveParent) {
    const auto add = [&](Spot to, PackedObject sender, PackedObject helper, PackedObject other) {
        const Ref<HostileScript> script(to->gameObject()->AddComponent(objects.script));
        // These references are set by field name, which the compiler does not check, so a renamed
        // field has to be changed here as well.
        SetFields(script,
                  {{"sender", sender}, {"helper", helper}, {"other", other}, {"viewCamera", objects.viewCamera}});
        script->otherParent = otherParent;
        script->inactiveParent = inactiveParent;
        return script;
    };
    // When no component sends from Other, the scripts get its transform, or null where there is no
    // Other.
    const PackedObject other = objects.otherSender.instanceID ? objects.otherSender : PackedObject(objects.other);
    const Ref<HostileScript> leader = add(objects.self, objects.sender, objects.helper, other);
    leader->isLeader = true;
    // The second script on Self shares all references with the leader; the two name each other as
    // twin.
    leader->twin = add(objects.self, objects.sender, objects.helper, other);
    leader->twin->twin = leader;
    // These are alone on their objects, so their twin is the leader on Self.
    for (Spot spot : {objects.parent, objects.child}) add(spot, objects.sender, objects.helper, other)->twin = leader;
    // Sender and other trade places for the script on Other, while the helper stays the same. With
    // it a level has five scripts; "Empty" has no Other and four.
    if (objects.other) add(objects.other, objects.otherSender, objects.helper, objects.sender)->twin = leader;
    return leader;
}

LevelSource MakeTestLevel(const char* name, void (*addComponents)(LevelObjects&)) {
    // Captures the function pointer by value, as the lambda runs after MakeTestLevel has returned.
    return {name, [addComponents](Spot scene) {
                LevelObjects objects = PlaceObjects(scene, Place(scene, "Parent"));
                objects.other = Place(scene, "Other", {-2, 0, 0});
                // Made before addComponents runs, because ShowCanvases hands the camera to its
                // canvas.
                objects.viewCamera = AddCamera(Place(scene, "CameraObject", {0, 0, -10}), 0);
                addComponents(objects);
                const Ref<Transform> inactiveParent = Place(scene, "InactiveParent");
                // A script moved below this parent is no longer active in the scene, and so gets
                // disabled without being destroyed.
                inactiveParent->gameObject()->SetActive(false);
                const Ref<HostileScript> leader =
                    AddHostileScripts(objects, Place(scene, "OtherParent"), inactiveParent);
                // Comparing the function pointers picks out the network level, the one whose view
                // has to wait for the leader.
                if (addComponents == JoinNetwork) SetFields(objects.sender, {{"m_Observed", leader}});
            }};
}

void MakeEmptyLevel(Spot scene) {
    // The objects are built below a prefab, so the scene itself receives none of them.
    LevelObjects objects = PlaceObjects(scene, MakePrefab("Visitor"));
    objects.sender = AddComponent(objects.self, "NetworkView", {{"m_Observed", objects.self}});
    // There are no spare parents here, so both references stay null and scripts have to allow for
    // that.
    AddHostileScripts(objects, nullptr, nullptr);
    // Registers the prefab under the ID {1, 2, 3, 4}, by which a network instantiation can find
    // it. The high send rate keeps the wait between two sends to about 1 ms.
    SetFields(GetManager("NetworkManager"),
              {{"m_Sendrate", 1000}, {"m_AssetToPrefab", {{{1, 2, 3, 4}, objects.parent->gameObject()}}}});
}
} // namespace

std::vector<LevelSource> GetTestLevels() {
    return {{"Empty", MakeEmptyLevel},
            MakeTestLevel("Everything", CarryEverything),
            MakeTestLevel("Cubes", ShowCubes),
            MakeTestLevel("Camera", FilmCubes),
            MakeTestLevel("Windows", ShowWindows),
            MakeTestLevel("Terrain", ShowTerrain),
            MakeTestLevel("Solid", LieOnOther<false, false>),
            MakeTestLevel("Trigger", LieOnOther<false, true>),
            MakeTestLevel("Solid2D", LieOnOther<true, false>),
            MakeTestLevel("Trigger2D", LieOnOther<true, true>),
            MakeTestLevel("Joint", HangOnWeakJoints),
            MakeTestLevel("Corner", StandInCorner),
            MakeTestLevel("Spray", SprayOther),
            MakeTestLevel("Animation", Animate<AddAnimation>),
            MakeTestLevel("Animator", Animate<AddAnimator>),
            MakeTestLevel("Human", Animate<AddHuman>),
            MakeTestLevel("Canvas", ShowCanvases),
            MakeTestLevel("Network", JoinNetwork)};
}

} // namespace UlmarEngine::Hostile
