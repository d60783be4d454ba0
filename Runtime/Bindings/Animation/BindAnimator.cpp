#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/Assets/RuntimeAnimatorController.h"
#include "Runtime/Animator/UpdateAnimators.h"
#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Media/Animator.h"
#include <bit>

namespace Api = UlmarEngine;

ASSERT_SAME_FIELD(AnimatorStateInfo, m_Path, Api::AnimatorStateInfo, m_Path);
ASSERT_SAME_FIELD(AnimatorStateInfo, m_NormalizedTime, Api::AnimatorStateInfo, m_NormalizedTime);
ASSERT_SAME_FIELD(AnimatorStateInfo, m_Length, Api::AnimatorStateInfo, m_Length);
ASSERT_SAME_FIELD(AnimatorStateInfo, m_Tag, Api::AnimatorStateInfo, m_Tag);
ASSERT_SAME_FIELD(AnimatorStateInfo, m_Loop, Api::AnimatorStateInfo, m_Loop);

namespace {
int32_t StringToHash(const Script::String& name) { return int32_t(CRC32Name(name.Utf8())); }

template <bool value> void SetTrigger(Api::Animator* self, const Script::String& name) {
    auto& animator = Unwrap<Animator>(self);
    const std::string text(name.Utf8());
    animator.ReportParameterResult(animator.SetBoolByID(CRC32Name(text), value), text.c_str());
}

void PlayState(Api::Animator* self, int32_t stateNameHash, int32_t layer, float normalizedTime) {
    Unwrap<Animator>(self).GotoState(layer, uint32_t(stateNameHash), normalizedTime);
}

void Update(Api::Animator* self, float deltaTime) {
    Animator* const animator = &Unwrap<Animator>(self);
    ParticleSystem::SyncJobs(); // in LateUpdate they run alongside, and curves may write the fields that they read
    UpdateAnimators({&animator, 1}, deltaTime, 0);
}

Api::AnimatorStateInfo GetCurrentStateInfo(const Api::Animator* self, int32_t layer) {
    AnimatorStateInfo info;
    Unwrap<Animator>(self).GetCurrentStateInfo(layer, info);
    return std::bit_cast<Api::AnimatorStateInfo>(info);
}

auto GetController(const Api::Animator* self) {
    return Wrap<Api::RuntimeAnimatorController>(Unwrap<Animator>(self).GetRuntimeAnimatorController());
}

void BindAnimatorNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Animator::StringToHash", StringToHash);
    binder.Bind("UlmarEngine.Animator::SetTriggerString", SetTrigger<true>);
    binder.Bind("UlmarEngine.Animator::ResetTriggerString", SetTrigger<false>);
    binder.Bind("UlmarEngine.Animator::Play", PlayState);
    binder.Bind("UlmarEngine.Animator::Update", Update);
    binder.Bind("UlmarEngine.Animator::GetCurrentAnimatorStateInfo", GetCurrentStateInfo);
    binder.Bind("UlmarEngine.Animator::get_runtimeAnimatorController", GetController);
}
} // namespace

void BindAnimator() {
    Script::RegisterTypes<Api::Animator, Api::RuntimeAnimatorController>();
    BindNatives(BindAnimatorNatives);
}
