#include "Runtime/Animator/Assets/AnimatorController.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Kinetra/Controllers/ControllerConstant.h"
#include "Runtime/Transfer/Transfer.h"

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
