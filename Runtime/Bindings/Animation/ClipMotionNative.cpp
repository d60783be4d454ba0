#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/AnimatorRuntime.h"
#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Core/Containers/LabeledString.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Media/ClipMotion.h"

namespace {
using ScriptMotion = UlmarEngine::ClipMotion;

/// A clip that plays counts before one that doesn't.
void AddScaling(ScriptMotion& motion, const Vector3f& start, const Vector3f& end, bool isPlaying) {
    if (motion.isScaled && (motion.isPlaying || !isPlaying)) return;
    motion.isScaled = true;
    motion.isPlaying = isPlaying;
    motion.from = ToScript(start);
    motion.to = ToScript(end);
}

void AddClips(ScriptMotion& motion, Animation& animation, std::string_view path) {
    for (const auto& state : animation.GetStates()) {
        if (!state->GetClip()) continue;
        const ClipCurves& curves = state->GetClip()->curves;
        for (const auto& rotation : curves.rotations) motion.isTurned |= rotation.path == path;
        for (const auto& scale : curves.scales) {
            const auto& keys = scale.curve.GetKeys();
            if (scale.path != path || keys.empty()) continue;
            const bool hasEnded = !state->IsEnabled() || state->GetSampleTime() == state->GetLength();
            AddScaling(motion, keys.front().value, keys.back().value, !hasEnded);
        }
    }
}

/// Whether the animator plays the clip and hasn't come to its end. A new one is about to play.
bool IsPlaying(const AnimatorRuntime& runtime, size_t clip, float stopTime) {
    if (runtime.isNew) return true;
    const kinetra::ControllerWorkspace& workspace = runtime.GetControllerWorkspace();
    for (const kinetra::ClipInfo& played : std::span(workspace.clipInfos, workspace.clipInfoCount))
        if (size_t(played.clipID) == clip && played.time != stopTime) return true;
    return false;
}

/// The clip holds the first and last values of its curves in the order of its bindings.
void AddClip(ScriptMotion& motion, const AnimationClip& clip, uint32_t pathHash, bool isPlaying) {
    const kinetra::ValueDelta* curve = clip.GetRuntimeAsset()->m_ValueArrayDelta.data();
    for (const GenericBinding& binding : clip.bindingConstant.genericBindings) {
        if (IsTransformBinding(binding) && binding.path == pathHash) {
            const auto attribute = TransformAttribute(binding.attribute);
            motion.isTurned |= attribute == TransformAttribute::Rotation;
            if (attribute == TransformAttribute::Scale)
                AddScaling(motion, {curve[0].m_Start, curve[1].m_Start, curve[2].m_Start},
                           {curve[0].m_Stop, curve[1].m_Stop, curve[2].m_Stop}, isPlaying);
        }
        curve += CountCurvesOfBinding(binding);
    }
}

void AddClips(ScriptMotion& motion, const AnimatorRuntime& runtime, std::string_view path) {
    const uint32_t pathHash = CRC32Name(path);
    const auto& clips = runtime.setBindings->clips;
    for (size_t i = 0; i < clips.size(); ++i) {
        if (!clips[i]) continue;
        const bool isPlaying = IsPlaying(runtime, i, clips[i]->GetRuntimeAsset()->m_StopTime);
        AddClip(motion, *clips[i], pathHash, isPlaying);
    }
}

/// The path by which the clips of an object at the top name the transform: "Menu/Window", or "" for the object itself.
TempLabeledString GetPath(const Transform& top, const Transform& transform) {
    if (&transform == &top) return {};
    TempLabeledString path = GetPath(top, *transform.GetParent());
    if (!path.empty()) path += '/';
    return path += transform.GetName();
}

ScriptMotion FindClipMotion(const UlmarEngine::Transform* self) {
    const Transform& transform = Unwrap<Transform>(self);
    ScriptMotion motion;
    for (const Transform* above = &transform; above; above = above->GetParent()) {
        auto* animation = above->GetGameObject()->FindComponent<Animation>();
        auto* animator = above->GetGameObject()->FindComponent<Animator>();
        if (animation) AddClips(motion, *animation, GetPath(*above, transform));
        if (animator && animator->IsInitialized())
            AddClips(motion, *animator->GetRuntime(), GetPath(*above, transform));
    }
    return motion;
}
} // namespace

void BindClipMotionNative(Script::NativeBinder& binder) { binder.Bind("UlmarEngine.ClipMotion::Find", FindClipMotion); }
