#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animator/Assets/AnimatorController.h"
#include "Runtime/Animator/Assets/AnimatorOverrideController.h"
#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/Transfer.h"

// ---- RuntimeAnimatorController

RuntimeAnimatorController::RuntimeAnimatorController() = default;
RuntimeAnimatorController::~RuntimeAnimatorController() = default;

template <class Kind> void RuntimeAnimatorController::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    // The bindings point into the data that is read over. On a loading thread there are none yet.
    if (transfer.IsReading()) ClearBindings();
}
IMPLEMENT_TRANSFER(RuntimeAnimatorController)

const AnimationSetBindings* RuntimeAnimatorController::GetAnimationSetBindings() {
    if (m_Bindings) return m_Bindings.get();
    WillBuildBindings();
    const kinetra::ControllerConstant* constant = GetAsset();
    if (!constant) return nullptr;

    // All clips are loaded before any is linked, as a waking clip makes its users clear their bindings.
    m_Dependencies.Clear();
    const Clips references = GetAnimationClips();
    const TempVector<AnimationClip*> clips(references.begin(), references.end());
    for (AnimationClip* clip : clips)
        if (clip) clip->AddObjectUser(m_Dependencies);
    m_Bindings = CreateAnimationSetBindings(*constant, clips);
    return m_Bindings.get();
}

void RuntimeAnimatorController::ClearBindings() {
    m_Users.SendMessageToAll(kOnDidModifyAnimatorController());
    m_Bindings.reset();
}

void RuntimeAnimatorController::ReleaseMainThreadResources() {
    ClearBindings();
    m_Dependencies.Clear();
    m_Users.Clear();
}

// ---- AnimatorController

template <class Kind> void AnimatorController::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    m_Controller.Transfer(transfer, "m_ControllerSize", "m_Controller");
    transfer.Transfer(m_TOS, "m_TOS");
    transfer.Transfer(m_AnimationClips, "m_AnimationClips");
    transfer.Align();
}
IMPLEMENT_TRANSFER(AnimatorController)

void AnimatorController::SetConstant(kinetra::OwnedConstant<kinetra::ControllerConstant> constant, Clips clips,
                                     StringTable names) {
    ClearBindings();
    m_Controller = std::move(constant);
    m_AnimationClips = std::move(clips);
    m_TOS = std::move(names);
}

std::string AnimatorController::StringFromID(uint32_t id) const {
    const auto found = m_TOS.find(id);
    return found == m_TOS.end() ? std::string() : found->second;
}

void AnimatorController::CheckConsistency() {
    const char* fault = m_Controller ? FindFault(*m_Controller) : nullptr;
    if (!fault) return;
    ReportErrorAbout(GetInstanceID(), "The animator controller '%s' is damaged, and plays nothing: %s.", GetName(),
                     fault);
    ClearBindings();
    m_Controller.Release();
}

// ---- AnimatorOverrideController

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
