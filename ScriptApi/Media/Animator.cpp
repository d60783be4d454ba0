/*
 * Forwards a controller-driven animation component to the engine. States are played by hash: both
 * Play overloads end in one native function, the first after hashing its name. Triggers go to the
 * engine by name instead. AnimatorStateInfo and AnimatorTransitionInfo compare names through
 * StringToHash too, so it must produce the same hashes that the engine puts into them.
 */
#include "ScriptApi/Media/Animator.h"

namespace UlmarEngine {
namespace {
Native<int32_t(const String& name)> stringToHash{"UlmarEngine.Animator::StringToHash"};
Native<void(Animator*, const String& name)> setTriggerString{"UlmarEngine.Animator::SetTriggerString"};
Native<void(Animator*, const String& name)> resetTriggerString{"UlmarEngine.Animator::ResetTriggerString"};
Native<void(Animator*, int32_t stateNameHash, int32_t layer, float normalizedTime)> playAnimator{
    "UlmarEngine.Animator::Play"};
Native<void(Animator*, float deltaTime)> update{"UlmarEngine.Animator::Update"};
Native<AnimatorStateInfo(const Animator*, int32_t layerIndex)> getCurrentAnimatorStateInfo{
    "UlmarEngine.Animator::GetCurrentAnimatorStateInfo"};
Native<Ref<RuntimeAnimatorController>(const Animator*)> getRuntimeAnimatorController{
    "UlmarEngine.Animator::get_runtimeAnimatorController"};
} // namespace

void Animator::Describe(Description<Animator>& type) {
    type.Class<Behaviour>("UlmarEngine.Animator");
    type.Property("runtimeAnimatorController", &Animator::runtimeAnimatorController);
    type.Method("Update", &Animator::Update);
    type.Method("SetTrigger", &Animator::SetTrigger);
    type.Method("ResetTrigger", &Animator::ResetTrigger);
    // The signature selects the overload, as the address of Play alone would be ambiguous. Both
    // are described under one name and differ in their first parameter.
    type.Method<void(const String&, int32_t, float)>("Play", &Animator::Play);
    type.Method<void(int32_t, int32_t, float)>("Play", &Animator::Play);
}

// Static, so a hash can be computed once without an Animator and kept, which spares the string
// overload of Play its hashing at each call.
int32_t Animator::StringToHash(const String& name) { return stringToHash(name); }
void Animator::SetTrigger(const String& name) { setTriggerString(this, name); }
void Animator::ResetTrigger(const String& name) { resetTriggerString(this, name); }
void Animator::Play(const String& stateName, int32_t layer, float normalizedTime) {
    // The int32_t result selects the other overload, so this doesn't call itself. A null or empty
    // name arrives there as 0.
    Play(StringToHash(stateName), layer, normalizedTime);
}
void Animator::Play(int32_t stateNameHash, int32_t layer, float normalizedTime) {
    playAnimator(this, stateNameHash, layer, normalizedTime);
}
void Animator::Update(float deltaTime) { update(this, deltaTime); }
AnimatorStateInfo Animator::GetCurrentAnimatorStateInfo(int32_t layerIndex) const {
    // The result is a copy of plain numbers. It doesn't follow the layer as time passes, so ask
    // again after Update or Play.
    return getCurrentAnimatorStateInfo(this, layerIndex);
}
Ref<RuntimeAnimatorController> Animator::runtimeAnimatorController() const {
    return getRuntimeAnimatorController(this);
}

} // namespace UlmarEngine
