#include "Runtime/Animator/AnimatorManager.h"
#include "Runtime/Animator/UpdateAnimators.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include <utility>

static AnimatorManager* s_Manager;
static FilledSlots s_Slots;
AnimatorManager* GetAnimatorManager() { return s_Manager; }

void AnimatorManager::Create() {
    s_Manager = new AnimatorManager;
    s_Slots.Fill(gPlayerLoopCallbacks.beginFixedAnimators, [] { s_Manager->FixedEvaluatePass(); });
    s_Slots.Fill(gPlayerLoopCallbacks.finishFixedAnimators, [] { s_Manager->FixedApplyPass(); });
    s_Slots.Fill(gPlayerLoopCallbacks.beginAnimators, [] { s_Manager->EvaluatePass(); });
    s_Slots.Fill(gPlayerLoopCallbacks.finishAnimators, [] { s_Manager->ApplyPass(); });
}

void AnimatorManager::Destroy() {
    s_Slots.Clear();
    delete std::exchange(s_Manager, nullptr);
}

void AnimatorManager::AddAnimator(MemberList<Animator>::Node& node, AnimatorUpdateMode mode) {
    (mode == AnimatorUpdateMode::AnimatePhysics ? m_PhysicsAnimators : m_FrameAnimators).Add(node);
}

/// Copies the list, as scripts may change it during a pass.
static TempVector<Animator*> Snapshot(MemberList<Animator>& list) {
    TempVector<Animator*> animators;
    list.ForEach([&](Animator& animator) { animators.push_back(&animator); });
    return animators;
}

/// True also in a pause, for the animators with unscaled time.
static bool IsFrameDue(const TimeManager& time) {
    return time.GetDeltaTime() > 0 || (time.StandsStill() && time.GetUnscaledDeltaTime() > 0);
}

void AnimatorManager::FixedEvaluatePass() {
    const float step = GetTimeManager().GetFixedDeltaTime();
    if (step == 0) return;
    const TempVector<Animator*> animators = Snapshot(m_PhysicsAnimators);
    // An interpolated body has taken its transform back to the last step without a message.
    for (Animator* animator : animators) animator->TransformChanged(kPositionChanged | kRotationChanged);
    EvaluateAnimators(animators, step, 0);
}

void AnimatorManager::FixedApplyPass() {
    if (const float step = GetTimeManager().GetFixedDeltaTime(); step != 0)
        ApplyAnimators(Snapshot(m_PhysicsAnimators), step);
}

void AnimatorManager::EvaluatePass() {
    if (const TimeManager& time = GetTimeManager(); IsFrameDue(time))
        EvaluateAnimators(Snapshot(m_FrameAnimators), time.GetDeltaTime(), float(time.GetUnscaledDeltaTime()));
}

void AnimatorManager::ApplyPass() {
    const TimeManager& time = GetTimeManager();
    if (IsFrameDue(time)) ApplyAnimators(Snapshot(m_FrameAnimators), time.GetDeltaTime());
}
