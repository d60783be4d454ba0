#include "Runtime/Animation/AnimationEvent.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Media/AnimationEvent.h"

using ScriptEvent = UlmarEngine::AnimationEvent;

/// Returns false if an event has no argument of the parameter's type. `lent` is set if the argument is the event
/// itself: the script's view of it, which is valid only during the call.
static bool MakeArgument(AnimationEvent& event, const Script::Type& parameter, Script::Value& argument,
                         Script::Ref<ScriptEvent>& lent) {
    using Script::TypeKind;
    const Script::Type* objectClass = parameter.kind == TypeKind::Class ? parameter.element : nullptr;
    if (parameter.kind == TypeKind::Single)
        argument = event.floatParameter;
    else if (const int64_t wide = event.intParameter; parameter.isEnum)
        argument = parameter.GetValue(&wide); // an enumeration of any width, as numbers are little-endian
    else if (parameter.kind == TypeKind::Int32)
        argument = event.intParameter;
    else if (parameter.kind == TypeKind::String)
        argument = Script::String(event.data);
    else if (objectClass == &Script::TypeOf<ScriptEvent>())
        argument = lent = Script::New<ScriptEvent>(&event);
    else if (objectClass && Script::TypeOf<UlmarEngine::Object>().IsAssignableFrom(*objectClass))
        argument = Wrap<UlmarEngine::Object>(event.objectReferenceParameter);
    else
        return false;
    return true;
}

static void Deliver(AnimationEvent& event, AnimationState* state, ScriptBehaviour& receiver) {
    const Script::Method* method = receiver.FindMethod(event.functionName);
    if (!method) return;

    Script::Value argument;
    Script::Ref<ScriptEvent> lent;
    const auto& parameters = method->parameters;
    if (parameters.size() > 1 || (!parameters.empty() && !MakeArgument(event, *parameters[0].type, argument, lent)))
        return ReportErrorAbout(receiver.GetInstanceID(),
                                "Failed to call AnimationEvent %s of class %s.\n"
                                "The function must have either 0 or 1 parameters and the parameter can only be: "
                                "string, float, int, enum, Object and AnimationEvent.",
                                event.functionName.c_str(), receiver.ScriptClassNameOrEmpty());

    const ImmediateDestroyBan ban;
    AnimationState* const outerState = std::exchange(event.state, state);
    receiver.CallMethodMaybeCoroutine(*method, &argument);
    event.state = outerState;
    if (lent) lent->m_Ptr = nullptr;
}

bool FireAnimationEvent(AnimationEvent& event, AnimationState* state, Component& target) {
    if (!target.IsActive()) return false;
    const GameObject& gameObject = *target.GetGameObject();
    for (size_t i = 0; i < gameObject.GetComponents().size(); ++i) // a receiver may add components
        if (auto* receiver = DynamicCast<ScriptBehaviour>(gameObject.GetComponents()[i].component))
            Deliver(event, state, *receiver);
    return true;
}
