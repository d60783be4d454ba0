/*
 * Builds small animated scenes and steps them by hand, without a player loop. The constructor
 * registers the animation areas along with the test's own and fixes the clock, after which objects
 * are placed and given components from packed fields. Step then moves the time and runs the passes
 * in order. The clock is global, so Step's time scale stays set after it returns.
 */
#include "Tests/Support/AnimationWorld.h"
#include "Runtime/Animation/RegisterAnimation.h"
#include "Runtime/Animator/RegisterAnimator.h"
#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Support/PhysicsWorld.h"

static std::vector<void (*)()> WithAnimation(std::vector<void (*)()> areas) {
    // These go in front of the caller's areas, whose own order is kept.
    areas.insert(areas.begin(), {RegisterSettings, RegisterMeshes, RegisterCameras, RegisterMeshRenderers,
                                 RegisterAnimation, BindAnimation, RegisterAnimator, BindAnimator});
    return areas;
}

AnimationWorld::AnimationWorld(std::vector<void (*)()> moreAreas) : m_Scripts(WithAnimation(std::move(moreAreas))) {
    device.isRecording = false;
    // A frame then lasts one unscaled second, so Step(0.5f, 2) makes two frames of half a second
    // each.
    GetTimeManager().SetCaptureFrameRate(1); // makes the time scale a frame's duration in seconds
}

Transform& AnimationWorld::Place(const char* name, Transform* parent) {
    Transform& placed = *GameObject::Create(name)->GetTransform();
    placed.SetParent(parent, SetParentMode::KeepLocalPose);
    return placed;
}

Transform& AnimationWorld::PlaceRigged(const Rig& rig, Transform* parent) {
    Transform& root = Place("Rig", parent);
    PlaceRig(Wrap<UlmarEngine::Transform>(&root), rig);
    return root;
}

Animation& AnimationWorld::AddAnimation(Transform& to, const std::vector<PackedObject>& clips, StoredFields fields) {
    // The fields are a copy, so the caller's list doesn't grow.
    fields.push_back({"m_Animations", clips});
    return PhysicsWorld::Add<Animation>(*to.GetGameObject(), fields);
}

Animator& AnimationWorld::AddAnimator(Transform& to, PackedObject controller, StoredFields fields) {
    fields.push_back({"m_Controller", controller});
    return PhysicsWorld::Add<Animator>(*to.GetGameObject(), fields);
}

void AnimationWorld::Step(float seconds, int frames) {
    GetTimeManager().SetTimeScale(seconds);
    for (int i = 0; i < frames; ++i) {
        // The time moves first, so that the passes work with the new frame's duration.
        GetTimeManager().Update();
        gPlayerLoopCallbacks.beginAnimators();
        gPlayerLoopCallbacks.sendAnimationEvents();
        gPlayerLoopCallbacks.finishAnimators();
        // Comes last, so that objects destroyed during the passes are freed within the same frame.
        FreeDestroyedObjects();
    }
}

// Slide(0, 4, 2) is at x = 2 after one second.
KeyedCurve<Vector3f> Slide(float from, float to, float seconds) {
    return LinearCurve<Vector3f>({{0, {from, 0, 0}}, {seconds, {to, 0, 0}}});
}

PackedObject MakeControllerOf(PackedObject clip) {
    return MakeController("Controller", {.layers = {{.states = {{.name = "Only", .motion = Play(clip)}}}}});
}
