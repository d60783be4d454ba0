#include "Runtime/Animator/Assets/AnimatorOverrideController.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void AnimatorOverrideController::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Controller, "m_Controller");
    transfer.Transfer(m_Clips, "m_Clips");
}
IMPLEMENT_TRANSFER(AnimatorOverrideController)

RuntimeAnimatorController* AnimatorOverrideController::GetBase() const {
    TempVector<const AnimatorOverrideController*> passed;
    const AnimatorOverrideController* next = this;
    for (; next && std::ranges::find(passed, next) == passed.end();
         next = DynamicCast<AnimatorOverrideController>(next->m_Controller))
        passed.push_back(next);
    return next == this ? nullptr : m_Controller.Deref();
}

const kinetra::ControllerConstant* AnimatorOverrideController::GetAsset() const {
    const RuntimeAnimatorController* base = GetBase();
    return base ? base->GetAsset() : nullptr;
}

std::string AnimatorOverrideController::StringFromID(uint32_t id) const {
    const RuntimeAnimatorController* base = GetBase();
    return base ? base->StringFromID(id) : std::string();
}

RuntimeAnimatorController::Clips AnimatorOverrideController::GetAnimationClips() const {
    const RuntimeAnimatorController* base = GetBase();
    Clips clips = base ? base->GetAnimationClips() : Clips();
    for (PPtr<AnimationClip>& clip : clips) {
        const auto found = std::ranges::find(m_Clips, clip.GetInstanceID(), [](const AnimationClipOverride& each) {
            return each.m_OriginalClip.GetInstanceID();
        });
        if (found != m_Clips.end() && found->m_OverrideClip.Deref()) clip = found->m_OverrideClip;
    }
    return clips;
}

/// Links the whole chain of bases, as a base that was unloaded has lost its users.
void AnimatorOverrideController::LinkToBase() {
    RuntimeAnimatorController* base = GetBase();
    if (!base) return m_BaseLink.Unlink();
    base->AddUser(m_BaseLink);
    if (auto* overriding = DynamicCast<AnimatorOverrideController>(base)) overriding->LinkToBase();
}

void AnimatorOverrideController::WillBuildBindings() {
    LinkToBase();
    if (!GetAsset()) m_Clips.clear();
}

void AnimatorOverrideController::AwakeAfterLoad(AwakeMode) {
    LinkToBase();
    ClearBindings();
}

void AnimatorOverrideController::ReleaseMainThreadResources() {
    m_BaseLink.Unlink();
    Super::ReleaseMainThreadResources();
}
