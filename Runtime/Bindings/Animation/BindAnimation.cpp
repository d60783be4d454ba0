#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/AnimationEvent.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

ASSERT_SAME_VALUE(AnimationPlayMode::StopSameLayer, Api::PlayMode::StopSameLayer);
ASSERT_SAME_VALUE(AnimationPlayMode::StopAll, Api::PlayMode::StopAll);

namespace {
using Script::Ref;
using Script::String;
using Self = Api::Animation;

Ref<Api::AnimationState> WrapState(AnimationState* state) {
    return state ? Ref<Api::AnimationState>(state->GetScriptHandle()) : nullptr;
}

// ---- Animation

bool PlayDefault(Self* self, int32_t mode) {
    return Unwrap<Animation>(self).PlayDefaultAnimation(AnimationPlayMode(mode));
}
bool Play(Self* self, const String& name, int32_t mode) {
    return Unwrap<Animation>(self).Play(name.Utf8(), AnimationPlayMode(mode));
}
void CrossFade(Self* self, const String& name, float fadeLength, int32_t mode) {
    Unwrap<Animation>(self).CrossFade(name.Utf8(), fadeLength, AnimationPlayMode(mode));
}
void Sample(Self* self) {
    ParticleSystem::SyncJobs(); // in LateUpdate they run alongside, and curves may write the fields that they read
    Unwrap<Animation>(self).Sample();
}
bool IsAnyStatePlaying(const Self* self) { return Unwrap<Animation>(self).IsAnyStatePlaying(); }
bool IsPlaying(const Self* self, const String& name) { return Unwrap<Animation>(self).IsPlaying(name.Utf8()); }
int32_t GetStateCount(const Self* self) { return int32_t(Unwrap<Animation>(self).GetStates().size()); }

Ref<Api::AnimationState> GetStateAtIndex(const Self* self, int32_t index) {
    const Animation::States states = Unwrap<Animation>(self).GetStates();
    if (size_t(index) >= states.size()) throw Api::UlmarException("Animation State out of bounds!");
    return WrapState(states[size_t(index)].get());
}

void BindComponentNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Animation::PlayDefaultAnimation", PlayDefault);
    binder.Bind("UlmarEngine.Animation::Play", Play);
    binder.Bind("UlmarEngine.Animation::CrossFade", CrossFade);
    binder.Bind("UlmarEngine.Animation::INTERNAL_CALL_Sample", Sample);
    binder.Bind("UlmarEngine.Animation::get_isPlaying", IsAnyStatePlaying);
    binder.Bind("UlmarEngine.Animation::IsPlaying", IsPlaying);
    binder.Bind("UlmarEngine.Animation::GetStateCount", GetStateCount);
    binder.Bind("UlmarEngine.Animation::GetStateAtIndex", GetStateAtIndex);
}

// ---- AnimationState and AnimationClip

AnimationState& UnwrapState(const Api::AnimationState* self) {
    if (!self || !self->m_Ptr) throw Script::NullReferenceException("GetRef");
    return *static_cast<AnimationState*>(self->m_Ptr);
}

template <auto getter> float GetOfState(const Api::AnimationState* self) { return (UnwrapState(self).*getter)(); }
template <auto setter, class T> void SetOfState(Api::AnimationState* self, T value) {
    (UnwrapState(self).*setter)(value);
}
String GetStateName(const Api::AnimationState* self) { return String(UnwrapState(self).GetName()); }
Ref<Api::AnimationClip> GetStateClip(const Api::AnimationState* self) {
    return Wrap<Api::AnimationClip>(UnwrapState(self).GetClip());
}

float GetClipLength(const Api::AnimationClip* self) { return Unwrap<AnimationClip>(self).GetLength(); }
Ref<Api::AnimationClip> FindClip(int32_t instanceID) {
    return Wrap<Api::AnimationClip>(PPtr<AnimationClip>(instanceID));
}

void BindStateAndClipNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.AnimationState::get_name", GetStateName);
    binder.Bind("UlmarEngine.AnimationState::get_clip", GetStateClip);
    binder.Bind("UlmarEngine.AnimationState::get_length", GetOfState<&AnimationState::GetLength>);
    binder.Bind("UlmarEngine.AnimationState::get_time", GetOfState<&AnimationState::GetTime>);
    binder.Bind("UlmarEngine.AnimationState::set_time", SetOfState<&AnimationState::SetTime, float>);
    binder.Bind("UlmarEngine.AnimationState::get_speed", GetOfState<&AnimationState::GetSpeed>);
    binder.Bind("UlmarEngine.AnimationState::set_speed", SetOfState<&AnimationState::SetSpeed, float>);
    binder.Bind("UlmarEngine.AnimationState::set_layer", SetOfState<&AnimationState::SetLayer, int32_t>);
    binder.Bind("UlmarEngine.AnimationClip::get_length", GetClipLength);
    binder.Bind("UlmarEngine.AnimationInfo::ClipInstanceToScriptingObject", FindClip);
}

// ---- AnimationEvent

AnimationEvent& UnwrapEvent(const void* event) {
    if (!event) throw Script::NullReferenceException("Animation Event is out of scope");
    return *static_cast<AnimationEvent*>(const_cast<void*>(event));
}

void* CreateEvent() { return new AnimationEvent; }
void DestroyEvent(void* event) { delete static_cast<AnimationEvent*>(event); }

template <auto field> auto GetNumber(const void* event) { return UnwrapEvent(event).*field; }
template <auto field, class T> void SetNumber(void* event, T value) { UnwrapEvent(event).*field = value; }
template <auto field> String GetText(const void* event) { return String(UnwrapEvent(event).*field); }
template <auto field> void SetText(void* event, const String& text) { UnwrapEvent(event).*field = text.Utf8(); }

Ref<Api::Object> GetEventObject(const void* event) {
    return Wrap<Api::Object>(UnwrapEvent(event).objectReferenceParameter);
}
void SetEventObject(void* event, const Ref<Api::Object>& object) {
    UnwrapEvent(event).objectReferenceParameter = Unwrap<Object>(object);
}
Ref<Api::AnimationState> GetEventState(const void* event) { return WrapState(UnwrapEvent(event).state); }

void BindEventNatives(Script::NativeBinder& binder) {
    using Event = AnimationEvent;
    binder.Bind("UlmarEngine.AnimationEvent::Create", CreateEvent);
    binder.Bind("UlmarEngine.AnimationEvent::Destroy", DestroyEvent);
    binder.Bind("UlmarEngine.AnimationEvent::get_time", GetNumber<&Event::time>);
    binder.Bind("UlmarEngine.AnimationEvent::set_time", SetNumber<&Event::time, float>);
    binder.Bind("UlmarEngine.AnimationEvent::get_functionName", GetText<&Event::functionName>);
    binder.Bind("UlmarEngine.AnimationEvent::set_functionName", SetText<&Event::functionName>);
    binder.Bind("UlmarEngine.AnimationEvent::get_messageOptions", GetNumber<&Event::messageOptions>);
    binder.Bind("UlmarEngine.AnimationEvent::set_messageOptions", SetNumber<&Event::messageOptions, int32_t>);
    binder.Bind("UlmarEngine.AnimationEvent::get_stringParameter", GetText<&Event::data>);
    binder.Bind("UlmarEngine.AnimationEvent::set_stringParameter", SetText<&Event::data>);
    binder.Bind("UlmarEngine.AnimationEvent::get_floatParameter", GetNumber<&Event::floatParameter>);
    binder.Bind("UlmarEngine.AnimationEvent::set_floatParameter", SetNumber<&Event::floatParameter, float>);
    binder.Bind("UlmarEngine.AnimationEvent::get_intParameter", GetNumber<&Event::intParameter>);
    binder.Bind("UlmarEngine.AnimationEvent::set_intParameter", SetNumber<&Event::intParameter, int32_t>);
    binder.Bind("UlmarEngine.AnimationEvent::get_objectReferenceParameter", GetEventObject);
    binder.Bind("UlmarEngine.AnimationEvent::set_objectReferenceParameter", SetEventObject);
    binder.Bind("UlmarEngine.AnimationEvent::get_animationState", GetEventState);
}
} // namespace

void BindAnimation() {
    Script::RegisterTypes<Self, Api::AnimationState, Api::AnimationClip, Api::AnimationEvent>();
    BindNatives(BindComponentNatives);
    BindNatives(BindStateAndClipNatives);
    BindNatives(BindEventNatives);
}
