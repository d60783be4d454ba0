#pragma once
#include "Runtime/Core/Memory.h"
#include <memory>

class Component;
class ScriptBehaviour;
namespace Script {
struct Method;
}

/// Lets an area call a script method of its own choice, such as OnGUI or OnRenderImage. Every behaviour whose class has
/// that method owns one caller, which holds the area's state for it:
///     class GUICaller : public ScriptMethodCaller {
///         using ScriptMethodCaller::ScriptMethodCaller;
///         void Joined() override { GetGUIManager().Add(*this); }
///         void Left() override { GetGUIManager().Remove(*this); }
///     };
///     AddScriptMethodCaller<GUICaller>("OnGUI"); // when the area is bound
/// It is made when the behaviour is first enabled or asked for it (ScriptBehaviour::FindMethodCaller). Its memory goes
/// with the behaviour's, when the frame ends, so a script may destroy itself inside the call. Main thread only.
class ScriptMethodCaller : public Labeled<MemLabel::ScriptRuntime> {
public:
    ScriptMethodCaller(ScriptBehaviour& behaviour, const Script::Method& method)
        : behaviour(behaviour),
          method(method) {}
    virtual ~ScriptMethodCaller() = default;

    virtual void Joined() {}                   // the behaviour is enabled and active; OnEnable follows
    virtual void Left() {}                     // once for each Joined; OnDisable follows
    virtual void ComponentAdded(Component&) {} // to the game object, while joined
    virtual void Ended() {} // once, after the last Left and OnDestroy; the method must not be called afterwards

    ScriptBehaviour& behaviour;
    const Script::Method& method;

private:
    friend class ScriptBehaviour;
    std::unique_ptr<ScriptMethodCaller> m_Next; // the next caller of the same behaviour
    bool m_IsJoined = false;
};

using MakeScriptMethodCaller = ScriptMethodCaller* (*)(ScriptBehaviour& behaviour, const Script::Method& method);
void AddScriptMethodCaller(const char* methodName, MakeScriptMethodCaller make);

template <class Caller> void AddScriptMethodCaller(const char* methodName) {
    AddScriptMethodCaller(methodName,
                          [](ScriptBehaviour& behaviour, const Script::Method& method) -> ScriptMethodCaller* {
                              return new Caller(behaviour, method);
                          });
}
