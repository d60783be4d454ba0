#pragma once
#include "Runtime/Animator/Assets/RuntimeAnimatorController.h"
#include "Runtime/Kinetra/Blobs/OwnedConstant.h"

/// A controller with a constant of its own.
class AnimatorController : public RuntimeAnimatorController {
    ENGINE_CLASS(AnimatorController, RuntimeAnimatorController, 91)
public:
    void SetConstant(kinetra::OwnedConstant<kinetra::ControllerConstant> constant, Clips clips, StringTable names);

    const kinetra::ControllerConstant* GetAsset() const override { return m_Controller.Get(); }
    Clips GetAnimationClips() const override { return m_AnimationClips; }
    std::string StringFromID(uint32_t id) const override;

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode) override { GetAnimationSetBindings(); }

private:
    kinetra::OwnedConstant<kinetra::ControllerConstant> m_Controller;
    StringTable m_TOS;
    Clips m_AnimationClips;
};
