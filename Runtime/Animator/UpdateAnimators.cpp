#include "Runtime/Animator/UpdateAnimators.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/AnimatorRuntime.h"
#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Animator/Bindings/KinetraConversion.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Threads/JobBatch.h"
#include <cassert>

namespace {
/// An animator in a pass. The runtime may be used only while isBound holds.
struct Participant {
    Animator* animator;
    AnimatorRuntime* runtime;
    BindingsGuard isBound;

    bool Wants(MessagesMask message) const { return animator->GetGameObject()->GetMessagesMask() & message; }
};
using Participants = TempVector<Participant>;

Participants CollectInitialized(std::span<Animator* const> animators) {
    Participants all;
    all.reserve(animators.size());
    for (Animator* animator : animators)
        if (animator->IsInitialized()) all.push_back({animator, animator->GetRuntime(), animator->GuardBindings()});
    return all;
}

template <class Predicate> Participants Filter(const Participants& all, Predicate takesPart) {
    Participants some;
    for (const Participant& each : all) {
        if (!each.isBound || !takesPart(each)) continue;
        some.reserve(all.size());
        some.push_back(each);
    }
    return some;
}

template <void (AnimatorRuntime::*stage)()> void RunJobs(const Participants& all) {
    const JobFunction job = [](void* runtime) -> void* {
        (static_cast<AnimatorRuntime*>(runtime)->*stage)();
        return nullptr;
    };
    JobBatch jobs(all.size() > 1 ? int(all.size()) : 0); // a single one isn't worth waking a worker
    for (const Participant& each : all)
        if (each.isBound) jobs.Run(job, each.runtime);
}

/// A kinematic body that is animated with the physics carries and pushes what it touches, instead of being teleported.
/// Only in its first pose, and in that of a state without a fade, it appears at once: a platform would throw off what
/// lies on it, and a sword would fling away who stands in between.
void SendTransformChanges(const Participant& each) {
    const bool animatesPhysics = each.animator->GetUpdateMode() == AnimatorUpdateMode::AnimatePhysics;
    const bool appears = each.runtime->memory->m_FirstEval || each.runtime->workspace->hasCut;
    each.runtime->transformChanges.Send(animatesPhysics && !appears ? kChangedByPhysicsAnimation : 0);
}

// ---- evaluating

void FireEvents(const Participant& each) {
    for (uint32_t i = 0; each.isBound && i < each.runtime->GetControllerWorkspace().clipInfoCount; ++i) {
        const kinetra::ClipInfo info = each.runtime->GetControllerWorkspace().clipInfos[i];
        const auto& clips = each.runtime->setBindings->clips;
        AnimationClip* clip = size_t(info.clipID) < clips.size() ? clips[size_t(info.clipID)] : nullptr;
        if (!clip || !clip->HasAnimationEvents()) continue;
        const bool runsBackwards = info.reverse != (each.runtime->deltaTime < 0); // scripts may rewind an animator
        if (runsBackwards)
            clip->FireAnimationEvents(info.time, info.previousTime, *each.animator);
        else
            clip->FireAnimationEvents(info.previousTime, info.time, *each.animator);
    }
}

void ApplyBuiltinRootMotion(const Participant& each) {
    if (each.runtime->deltaTime == 0) return; // a body would take it for a halt, and forget its speed in a pause
    // From where he is now: an event, or the animator of the ship that he walks on, may have moved him since.
    const kinetra::float4 start = each.runtime->memory->m_AvatarX.t;
    IntegrateRootMotion(each.runtime->GetDataSets());
    const kinetra::xform target = each.runtime->memory->m_AvatarX;
    RootMotionData motion{ToVector3(target.t - start), ToUnitQuaternion(target.q),
                          each.runtime->output->motionOutput->m_GravityWeight};
    each.animator->SendMessageToGameObject(kOnAnimatorMoveBuiltin(&motion));
    if (!motion.didApply && each.isBound)
        each.runtime->transform->SetWorldPositionAndRotation(ToVector3(target.t), motion.targetRotation);
}

/// Without root motion, clips move the animator's own object as they move any other.
void WriteRootTransform(const Participant& each) {
    const AnimatorRuntime& runtime = *each.runtime;
    if (!runtime.genericBindings.IsRootTransformAnimated()) return;
    runtime.genericBindings.WriteRootTransformValues(*runtime.output->dynamicValues, *each.runtime->transform);
    each.runtime->transformChanges.Take(*each.runtime->transform);
    SendTransformChanges(each);
}

void ApplyRootMotion(const Participant& each) {
    const AnimatorRuntime& runtime = *each.runtime;
    const bool hasRootMotion = runtime.avatar->HasRootMotion();
    if (each.Wants(kWantsOnAnimatorMove))
        each.animator->SendMessageToGameObject(kOnAnimatorMove());
    else if (hasRootMotion && each.animator->AppliesRootMotion())
        ApplyBuiltinRootMotion(each);
    else
        WriteRootTransform(each);
    if (!each.isBound || (!hasRootMotion && runtime.hasTransformHierarchy)) return;

    // The next frame continues from the object's actual position.
    runtime.memory->m_AvatarX.t = ToFloat4(each.runtime->transform->GetPosition());
    runtime.memory->m_AvatarX.q = ToFloat4(each.runtime->transform->GetRotation());
}

// ---- applying

bool IsBelowMarked(const Transform& transform) {
    for (const Transform* above = transform.GetParent(); above; above = above->GetParent())
        if (above->IsMarked()) return true;
    return false;
}

/// For the stages that write transforms. An animator inside another's hierarchy may write the same ones, and so may one
/// with strays: these wait until the jobs have finished.
template <void (AnimatorRuntime::*stage)()> void RunWritingJobs(const Participants& all) {
    Participants inner;
    const Participants firstOnTheirObject = Filter(all, [&](const Participant& each) {
        const bool isFirst = !each.runtime->transform->IsMarked();
        each.runtime->transform->SetMarked(true);
        if (!isFirst) inner.push_back(each);
        return isFirst;
    });
    const Participants outer = Filter(firstOnTheirObject, [&](const Participant& each) {
        const bool isInner = each.runtime->HasStrays() || IsBelowMarked(*each.runtime->transform);
        if (isInner) inner.push_back(each);
        return !isInner;
    });
    for (const Participant& each : firstOnTheirObject) each.runtime->transform->SetMarked(false);

    RunJobs<stage>(outer);
    for (const Participant& each : inner) (each.runtime->*stage)();
}

void WriteExposedTransforms(const Participant& each) {
    if (each.runtime->hasTransformHierarchy || each.runtime->transformBindings.IsEmpty()) return;
    if (const kinetra::SkeletonPose* pose = each.animator->GetSkeletonPoseOutput())
        each.runtime->transformBindings.WriteExposedTransforms(*pose, each.isBound);
}

void RunIKPass(const Participants& humans, uint32_t layer) {
    const Participants solved = Filter(humans, [&](const Participant& each) {
        const kinetra::ControllerConstant& controller = *each.runtime->controller;
        return layer < controller.m_LayerCount && controller.Layer(layer).m_IKPass;
    });
    for (const Participant& each : solved) {
        if (!each.isBound || !each.Wants(kWantsOnAnimatorIK)) continue;
        // The script must see the pose of the passes before it.
        each.runtime->TakeTransformChanges();
        SendTransformChanges(each);
        if (each.isBound) WriteExposedTransforms(each);
        if (each.isBound) each.animator->SendMessageToGameObject(kOnAnimatorIK(int(layer)));
    }
    RunJobs<&AnimatorRuntime::SolveIK>(solved);
    RunWritingJobs<&AnimatorRuntime::WriteBack>(solved);
}

void PoseHumans(const Participants& humans) {
    uint32_t layerCount = 0;
    for (const Participant& each : humans) layerCount = std::max(layerCount, each.runtime->controller->m_LayerCount);
    RunJobs<&AnimatorRuntime::Retarget>(humans);
    RunJobs<&AnimatorRuntime::SolveIK>(humans);
    RunWritingJobs<&AnimatorRuntime::WriteBack>(humans);
    for (uint32_t layer = 0; layer < layerCount; ++layer) RunIKPass(humans, layer);
}

void FinishFrame(const Participant& each, float deltaTime) {
    const AnimatorRuntime& runtime = *each.runtime;
    if (deltaTime != 0) runtime.memory->m_FirstEval = false;
    WriteExposedTransforms(each);
    if (each.isBound) runtime.genericBindings.WriteFloatValues(*runtime.output->dynamicValues, each.isBound);
    if (each.isBound) runtime.genericBindings.WriteObjectReferenceValues(*runtime.output->dynamicValues, each.isBound);
}
} // namespace

void EvaluateAnimators(std::span<Animator* const> animators, float deltaTime, float unscaledDeltaTime) {
    assert(IsMainThread());
    const Participants all = CollectInitialized(animators);
    for (const Participant& each : all) {
        const bool isUnscaled = each.animator->GetUpdateMode() == AnimatorUpdateMode::UnscaledTime;
        if (each.isBound) each.runtime->deltaTime = isUnscaled ? unscaledDeltaTime : deltaTime;
    }
    RunJobs<&AnimatorRuntime::Evaluate>(all);
    for (const Participant& each : all)
        if (each.isBound && each.runtime->setBindings->hasEvents) FireEvents(each);
    for (const Participant& each : all)
        if (each.isBound) ApplyRootMotion(each);
}

void ApplyAnimators(std::span<Animator* const> animators, float deltaTime) {
    assert(IsMainThread());
    const Participants visible =
        Filter(CollectInitialized(animators), [](const Participant& each) { return each.animator->IsVisible(); });
    const Participants shown =
        Filter(visible, [](const Participant& each) { return std::exchange(each.runtime->hasUnappliedResult, false); });
    PoseHumans(Filter(shown, [](const Participant& each) { return each.runtime->avatar->HasHuman(); }));
    RunWritingJobs<&AnimatorRuntime::Finish>(shown);
    for (const Participant& each : shown)
        if (each.isBound) SendTransformChanges(each);
    for (const Participant& each : shown)
        if (each.isBound) FinishFrame(each, deltaTime);
}
