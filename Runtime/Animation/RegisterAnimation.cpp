#include "Runtime/Animation/RegisterAnimation.h"
#include "Runtime/Animation/AnimatableProperties.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Modules/IAnimationStateNetworkProvider.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Transfer/FormerFieldNames.h"

namespace {
class AnimationStateNetworkProvider final : public IAnimationStateNetworkProvider {
    using States = TempVector<AnimationState*>;

    /// The peers' records match by their places, so the order must not depend on whether a peer has played yet.
    static States GetSharedStates(Component& component) {
        auto& animation = static_cast<Animation&>(component);
        animation.GetStates();
        animation.SortStates();
        States shared;
        for (const auto& state : animation.GetStates())
            if (!state->IsQueuedClone()) shared.push_back(state.get());
        return shared;
    }

    int GetNetworkedStateCount(Component& animation) override { return int(GetSharedStates(animation).size()); }

    void GetNetworkedStates(Component& animation, std::span<NetworkedAnimationState> records) override {
        const States states = GetSharedStates(animation);
        for (size_t i = 0; i < std::min(states.size(), records.size()); ++i) {
            const AnimationState* playing = states[i];
            for (const auto& state : static_cast<Animation&>(animation).GetStates())
                if (state->IsEnabled() && state->IsCloneOf(playing->GetName())) playing = state.get();
            records[i] = {playing->IsEnabled(), playing->GetWeight(), playing->GetTime()};
        }
    }

    void SetNetworkedStates(Component& animation, std::span<const NetworkedAnimationState> records) override {
        const States states = GetSharedStates(animation);
        for (size_t i = 0; i < std::min(states.size(), records.size()); ++i) {
            states[i]->SetEnabled(records[i].enabled);
            states[i]->SetWeight(records[i].weight);
            states[i]->SetTime(records[i].time);
        }
    }
};

AnimationStateNetworkProvider s_NetworkProvider;

void InitializeClips() {
    RegisterFormerFieldName("AnimationClip", "m_UseCompression", "m_Compressed");
    RegisterFormerFieldName("AnimationClip", "m_MuscleClipInfo", "m_AnimationClipSettings");
}

void InitializeLegacyAnimation() {
    Animation::InitializeClass();
    SetIAnimationStateNetworkProvider(&s_NetworkProvider);
    RegisterFormerFieldName("Animation", "m_PlayFixedFrameRate", "m_AnimatePhysics");
    RegisterFormerFieldName("Animation", "m_AnimateIfVisible", "m_AnimateOnlyIfVisible");
}

void CleanupLegacyAnimation() {
    Animation::CleanupClass();
    SetIAnimationStateNetworkProvider(nullptr);
}
} // namespace

void RegisterAnimation() {
    ClassRegistry::AddAbstractClass<Motion>();
    AddClassRegistrationCallbacks(AnimationClip::kClassID, ClassRegistry::AddClass<AnimationClip>, InitializeClips,
                                  nullptr, ForgetAnimatableProperties);
    AddClassRegistrationCallbacks(Animation::kClassID, ClassRegistry::AddClass<Animation>, InitializeLegacyAnimation,
                                  nullptr, CleanupLegacyAnimation);
}
