/*
 * Wraps an event that lives in the engine. The properties are read and written through m_Ptr by
 * native getters and setters, so the object keeps no copy of their values. The wrapper either owns
 * the event, having created it, or refers to one that the engine sent; m_OwnsData records which,
 * and the destructor depends on it.
 */
#include "ScriptApi/Media/AnimationEvent.h"

namespace UlmarEngine {
namespace {
// These aliases reduce each binding below to the type of its value: Getter<float> stands for
// Native<float(const void* event)>.
template <class T> using Getter = Native<T(const void* event)>;
template <class T> using Setter = Native<void(void* event, T)>;

Native<void*()> create{"UlmarEngine.AnimationEvent::Create"};
Native<void(void* event)> destroy{"UlmarEngine.AnimationEvent::Destroy"};
Getter<float> getAnimationEventTime{"UlmarEngine.AnimationEvent::get_time"};
Setter<float> setAnimationEventTime{"UlmarEngine.AnimationEvent::set_time"};
Getter<String> getFunctionName{"UlmarEngine.AnimationEvent::get_functionName"};
// T carries the reference here, so the setter takes the string by const reference, while the
// getter returns a String by value.
Setter<const String&> setFunctionName{"UlmarEngine.AnimationEvent::set_functionName"};
Getter<int32_t> getMessageOptions{"UlmarEngine.AnimationEvent::get_messageOptions"};
Setter<int32_t> setMessageOptions{"UlmarEngine.AnimationEvent::set_messageOptions"};
Getter<String> getStringParameter{"UlmarEngine.AnimationEvent::get_stringParameter"};
Setter<const String&> setStringParameter{"UlmarEngine.AnimationEvent::set_stringParameter"};
Getter<float> getFloatParameter{"UlmarEngine.AnimationEvent::get_floatParameter"};
Setter<float> setFloatParameter{"UlmarEngine.AnimationEvent::set_floatParameter"};
Getter<int32_t> getIntParameter{"UlmarEngine.AnimationEvent::get_intParameter"};
Setter<int32_t> setIntParameter{"UlmarEngine.AnimationEvent::set_intParameter"};
Getter<Ref<Object>> getObjectReferenceParameter{"UlmarEngine.AnimationEvent::get_objectReferenceParameter"};
Setter<const Ref<Object>&> setObjectReferenceParameter{"UlmarEngine.AnimationEvent::set_objectReferenceParameter"};
// Has no matching setter: a script can read which state sent the event but can't assign one.
Getter<Ref<AnimationState>> getAnimationState{"UlmarEngine.AnimationEvent::get_animationState"};
} // namespace

void AnimationEvent::Describe(Description<AnimationEvent>& type) {
    type.Class<ScriptObject>("UlmarEngine.AnimationEvent");
}
// Creates an engine event and takes charge of it. The constructor that accepts a pointer sets
// m_OwnsData to false instead.
AnimationEvent::AnimationEvent() : m_Ptr(create()), m_OwnsData(true) {}
AnimationEvent::~AnimationEvent() {
    // Only an event from the default constructor is destroyed here. One that the engine sent still
    // belongs to the engine, and destroying it would pull it away from its owner.
    if (m_OwnsData) destroy(m_Ptr);
}

// Like the accessors below, this reads m_Ptr at each call, so once the pointer changes, the next
// call already uses the new one.
float AnimationEvent::time() const { return getAnimationEventTime(m_Ptr); }
void AnimationEvent::SetTime(float time) { setAnimationEventTime(m_Ptr, time); }
String AnimationEvent::functionName() const { return getFunctionName(m_Ptr); }
void AnimationEvent::SetFunctionName(const String& name) { setFunctionName(m_Ptr, name); }
// The engine works with an int32_t, so the enum is cast here and back again in SetMessageOptions.
SendMessageOptions AnimationEvent::messageOptions() const { return SendMessageOptions(getMessageOptions(m_Ptr)); }
void AnimationEvent::SetMessageOptions(SendMessageOptions options) { setMessageOptions(m_Ptr, int32_t(options)); }

String AnimationEvent::stringParameter() const { return getStringParameter(m_Ptr); }
// SetData ends here as well: data and stringParameter are two names for one value, and setting
// either replaces both.
void AnimationEvent::SetStringParameter(const String& value) { setStringParameter(m_Ptr, value); }
float AnimationEvent::floatParameter() const { return getFloatParameter(m_Ptr); }
void AnimationEvent::SetFloatParameter(float value) { setFloatParameter(m_Ptr, value); }
int32_t AnimationEvent::intParameter() const { return getIntParameter(m_Ptr); }
void AnimationEvent::SetIntParameter(int32_t value) { setIntParameter(m_Ptr, value); }
Ref<Object> AnimationEvent::objectReferenceParameter() const { return getObjectReferenceParameter(m_Ptr); }
void AnimationEvent::SetObjectReferenceParameter(const Ref<Object>& value) {
    setObjectReferenceParameter(m_Ptr, value);
}
Ref<AnimationState> AnimationEvent::animationState() const { return getAnimationState(m_Ptr); }

} // namespace UlmarEngine
