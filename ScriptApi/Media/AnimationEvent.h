#pragma once
#include "ScriptApi/Media/AnimationState.h"
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine {

/// Calls a method by name when an animation reaches a time. A method with a parameter of this type gets the event
/// itself, which is valid until the method returns: then all members throw NullReferenceException.
class AnimationEvent : public ScriptObject {
public:
    static void Describe(Description<AnimationEvent>& type);
    AnimationEvent();
    /// For events that the engine sends and owns.
    explicit AnimationEvent(void* event) : m_Ptr(event), m_OwnsData(false) {}
    AnimationEvent(const AnimationEvent&) = delete;
    ~AnimationEvent() override;

    float time() const; ///< in seconds
    void SetTime(float time);
    String functionName() const;
    void SetFunctionName(const String& name);
    SendMessageOptions messageOptions() const;
    void SetMessageOptions(SendMessageOptions options);

    // The method gets the value that matches its parameter's type.
    String stringParameter() const;
    void SetStringParameter(const String& value);
    String data() const { return stringParameter(); }
    void SetData(const String& value) { SetStringParameter(value); }
    float floatParameter() const;
    void SetFloatParameter(float value);
    int32_t intParameter() const;
    void SetIntParameter(int32_t value);
    Ref<Object> objectReferenceParameter() const;
    void SetObjectReferenceParameter(const Ref<Object>& value);

    Ref<AnimationState> animationState() const; ///< the state that sent the event, or null

    void* m_Ptr; ///< the engine object behind this one, for Runtime/Scripting alone

private:
    bool m_OwnsData;
};

} // namespace UlmarEngine
