#include "Runtime/Animator/Assets/RuntimeAnimatorController.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/Transfer.h"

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
