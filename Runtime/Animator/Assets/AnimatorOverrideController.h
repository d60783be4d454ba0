#pragma once
#include "Runtime/Animator/Assets/RuntimeAnimatorController.h"

struct AnimationClipOverride {
    static constexpr const char* kTypeName = "AnimationClipOverride";
    PPtr<AnimationClip> m_OriginalClip{0};
    PPtr<AnimationClip> m_OverrideClip{0}; // if missing, the original plays

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(m_OriginalClip, "m_OriginalClip");
        transfer.Transfer(m_OverrideClip, "m_OverrideClip");
    }
};

/// Plays another controller, its base, with some of the clips replaced.
class AnimatorOverrideController : public RuntimeAnimatorController {
    ENGINE_CLASS(AnimatorOverrideController, RuntimeAnimatorController, 221)
public:
    const kinetra::ControllerConstant* GetAsset() const override;
    Clips GetAnimationClips() const override;
    std::string StringFromID(uint32_t id) const override;

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

private:
    RuntimeAnimatorController* GetBase() const; // null also if the chain of bases leads back to this controller
    void LinkToBase();
    void WillBuildBindings() override;

    PPtr<RuntimeAnimatorController> m_Controller;
    Vector<AnimationClipOverride, MemLabel::Animation> m_Clips; // if two have the same original, the first counts
    DependencyNode m_BaseLink{this};
};
