#pragma once
#include "ScriptCore/Type.h"

class GameObject;

// How the engine calls scripts. An exception that leaves script code is logged with the object and a stack trace, and
// the caller goes on.

/// Calls the method of a script component, or one that any other object has, on its script half. False when it threw or
/// when the arguments don't fit.
bool CallScriptMethod(Script::ScriptObject* target, const Script::Method& method, std::span<Script::Value> arguments,
                      Script::Value* result = nullptr);

/// To the scripts of an active game object that have a method of that name, in their order, enabled or not. A method
/// without parameters is called without the argument, numbers become what the parameter is, and a coroutine that comes
/// back is started. True when there was a receiver.
bool SendScriptMessage(GameObject& gameObject, std::string_view methodName, const Script::Value& argument = {});
void BroadcastScriptMessage(GameObject& gameObject, std::string_view methodName, const Script::Value& argument = {});

/// A static method of a script class, for engine code that has something to tell:
///     ScriptingInvocation("UlmarEngine.Display", "FireDisplaysUpdated").InvokeDiscardingException();
/// A class or method that scripts lack is passed over.
class ScriptingInvocation {
public:
    ScriptingInvocation(std::string_view className, std::string_view methodName);
    explicit ScriptingInvocation(const Script::Method* method) : m_Method(method) {}
    ScriptingInvocation& Push(Script::Value argument) {
        m_Arguments.push_back(std::move(argument));
        return *this;
    }
    Script::Value InvokeDiscardingException(Script::ScriptObject* target = nullptr);

private:
    const Script::Method* m_Method = nullptr;
    std::vector<Script::Value> m_Arguments;
};
