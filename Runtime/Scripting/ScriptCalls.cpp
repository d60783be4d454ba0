#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptLog.h"

bool CallScriptMethod(Script::ScriptObject* target, const Script::Method& method, std::span<Script::Value> arguments,
                      Script::Value* result) {
    try {
        ScriptCallScope scope;
        return method.Invoke(target, arguments, result);
    } catch (...) {
        LogScriptException(target ? target->Record().instanceID : 0);
        return false;
    }
}

bool SendScriptMessage(GameObject& gameObject, const Script::String& methodName, const Script::Value& argument) {
    if (!gameObject.IsActiveInHierarchy()) return false;
    // A receiver may add, remove and destroy components, so all receivers are noted before the first is called. Mostly
    // there is only one, which needs no list.
    ScriptBehaviour* first = nullptr;
    const Script::Method* firstMethod = nullptr;
    TempVector<ScriptBehaviour*> others;
    for (const GameObject::ComponentEntry& entry : gameObject.GetComponents()) {
        if (entry.classID != ScriptBehaviour::kClassID) continue;
        auto* script = static_cast<ScriptBehaviour*>(entry.component.Get());
        const Script::Method* method = script->FindRecentMethod(methodName);
        if (!method) continue;
        if (first) {
            others.push_back(script);
        } else {
            first = script;
            firstMethod = method;
        }
    }
    if (!first) return false;
    const Script::String name = others.empty() ? nullptr : methodName; // a receiver may change the caller's
    first->CallMethodMaybeCoroutine(*firstMethod, &argument);
    for (ScriptBehaviour* script : others) {
        if (gameObject.IsDestroyed()) break;
        if (const Script::Method* method = script->FindRecentMethod(name)) // null once the script is destroyed
            script->CallMethodMaybeCoroutine(*method, &argument);
    }
    return true;
}

void BroadcastScriptMessage(GameObject& root, const Script::String& methodName, const Script::Value& argument) {
    const Script::String name = methodName;            // a receiver may change the caller's
    TempVector<InstanceID> open{root.GetInstanceID()}; // children are added after their parent's call
    while (!open.empty()) {
        auto* gameObject = DynamicCast<GameObject>(InstanceIDMap::Find(open.back()));
        open.pop_back();
        if (!gameObject) continue;
        SendScriptMessage(*gameObject, name, argument);
        if (gameObject->IsDestroyed()) continue;
        Transform* transform = gameObject->GetTransform();
        for (size_t i = transform->GetChildCount(); i--;)
            open.push_back(transform->GetChild(i)->GetGameObject()->GetInstanceID());
    }
}

ScriptingInvocation::ScriptingInvocation(std::string_view className, std::string_view methodName) {
    const Script::Type* type = Script::Type::Find(className);
    m_Method = type ? type->FindMethod(methodName) : nullptr;
}
Script::Value ScriptingInvocation::InvokeDiscardingException(Script::ScriptObject* target) {
    Script::Value result;
    if (m_Method) CallScriptMethod(target, *m_Method, m_Arguments, &result);
    return result;
}
