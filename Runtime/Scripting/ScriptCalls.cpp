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

bool SendScriptMessage(GameObject& gameObject, std::string_view methodName, const Script::Value& argument) {
    if (!gameObject.IsActiveInHierarchy()) return false;
    TempVector<ScriptBehaviour*> scripts; // a copy, since receivers may add and remove components
    scripts.reserve(gameObject.GetComponents().size());
    for (const GameObject::ComponentEntry& entry : gameObject.GetComponents())
        if (entry.classID == ScriptBehaviour::kClassID)
            scripts.push_back(static_cast<ScriptBehaviour*>(entry.component.Get()));
    bool received = false;
    for (ScriptBehaviour* script : scripts) {
        const Script::Method* method = script->FindMethod(methodName);
        if (!method) continue;
        received = true;
        script->CallMethodMaybeCoroutine(*method, &argument);
        if (gameObject.IsDestroyed()) break;
    }
    return received;
}

void BroadcastScriptMessage(GameObject& root, std::string_view methodName, const Script::Value& argument) {
    TempVector<InstanceID> open{root.GetInstanceID()}; // children are added after their parent's call
    while (!open.empty()) {
        auto* gameObject = DynamicCast<GameObject>(InstanceIDMap::Find(open.back()));
        open.pop_back();
        if (!gameObject) continue;
        SendScriptMessage(*gameObject, methodName, argument);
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
