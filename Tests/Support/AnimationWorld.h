#pragma once
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Tests/Support/ScriptWorld.h"
#include "Tests/Support/TestGfxDevice.h"

/// Animation of both kinds with scripts and renderers, and without a player. It speaks in engine classes:
///     AnimationWorld world;
///     Transform& door = world.Place("Door");
///     world.AddAnimation(door, {open}).Play("Open");
///     world.Step(0.5f);
class AnimationWorld {
public:
    explicit AnimationWorld(std::vector<void (*)()> moreAreas = {});

    static Transform& Place(const char* name, Transform* parent = nullptr);
    static Transform& PlaceRigged(const Rig& rig, Transform* parent = nullptr);
    static Animation& AddAnimation(Transform& to, const std::vector<PackedObject>& clips, StoredFields fields = {});
    static Animator& AddAnimator(Transform& to, PackedObject controller, StoredFields fields = {});
    template <class T> static T& AddScript(Transform& to) {
        return *Wrap<UlmarEngine::GameObject>(to.GetGameObject())->AddComponent<T>();
    }
    template <class T> static T& Get(PackedObject object) { return *PPtr<T>(object.instanceID); }

    /// Frames of so many seconds, with the animation passes and nothing else.
    static void Step(float seconds, int frames = 1);

    TestGfxDevice device; // which records nothing unless it is told to

private:
    ScriptWorld m_Scripts;
};

/// A movement along x at constant speed, which starts at the time 0.
KeyedCurve<Vector3f> Slide(float from, float to, float seconds = 1);
/// A controller of one layer with one state, "Only", which plays the clip.
PackedObject MakeControllerOf(PackedObject clip);
