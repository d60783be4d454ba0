#pragma once
#include "ScriptCore/Type.h"

class GameObject;

// How the engine calls scripts. An exception that leaves script code is logged with the object and a stack trace, and
// the caller goes on.

/// Calls a method of any script object. Returns false when it threw or the arguments don't fit.
bool CallScriptMethod(Script::ScriptObject* target, const Script::Method& method, std::span<Script::Value> arguments,
                      Script::Value* result = nullptr);

/// Calls the method of that name on each script of an active game object, in component order, enabled or not. A method
/// without parameters is called without the argument, numbers are converted to the parameter's type, and a returned
/// coroutine is started. Returns true when any script has the method.
bool SendScriptMessage(GameObject& gameObject, const Script::String& methodName, const Script::Value& argument = {});
/// Sends the message to the game object and then to all below it, parents before their children.
void BroadcastScriptMessage(GameObject& gameObject, const Script::String& methodName,
                            const Script::Value& argument = {});

/// Calls a static method of a script class from engine code:
///     ScriptingInvocation("UlmarEngine.Display", "FireDisplaysUpdated").InvokeDiscardingException();
/// Does nothing when scripts lack the class or the method.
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
