#pragma once
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptClass.h"
#include "ScriptCore/Coroutine.h"

namespace UlmarEngine {
class Object;
}

/// The engine half of every script component and, without a game object, of every script data object. The script half
/// holds the data and does the work. It is made as soon as the script class is known, and missing if that class doesn't
/// exist.
class alignas(64) ScriptBehaviour : public Behaviour { // the fields that Update reads share one cache line
    ENGINE_CLASS(ScriptBehaviour, Behaviour, 114)
public:
    void SetScript(ScriptAsset& script);            // makes the script half
    void TakeScriptHalf(UlmarEngine::Object& half); // for a half that a script has made
    void ScriptHalfReleased();
    ScriptAsset* GetScript() const { return m_Script; }
    InstanceID GetScriptID() const { return m_Script.GetInstanceID(); }
    const Script::Type* GetScriptClass() const { return m_Class ? &m_Class->type : nullptr; }
    const char* ScriptClassNameOrEmpty() const { return m_Class ? m_Class->type.name.c_str() : ""; }
    const Script::Method* FindMethod(std::string_view name) const; // also null without a script half
    const Script::Method* FindRecentMethod(const Script::String& name) const {
        return m_Class ? m_Class->FindRecentMethod(name) : nullptr;
    }

    /// Calls the method with up to one argument, which may be null, and logs an exception.
    Script::Value CallMethod(const Script::Method& method, const Script::Value* argument = nullptr);
    /// Like CallMethod, and starts the coroutine if the method returns one.
    void CallMethodMaybeCoroutine(const Script::Method& method, const Script::Value* argument = nullptr);
    void CallMethodMaybeCoroutine(ScriptMethod method); // does nothing when the script lacks it
    /// To be called before any script method that runs in a frame, since Start comes first.
    void StartIfNeeded() {
        if (!m_IsStarted) [[unlikely]]
            Start();
    }
    /// The area's object for this behaviour; null when the script lacks the method that it calls.
    template <class Caller> Caller* FindMethodCaller() {
        for (ScriptMethodCaller* caller = GetMethodCallers(); caller; caller = caller->m_Next.get())
            if (auto* found = dynamic_cast<Caller*>(caller)) return found;
        return nullptr;
    }

    const char* GetName() const override;
    void SetName(const char* name) override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    int GetExecutionOrder() const override;

    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void WillBeDestroyed() override;
    unsigned GetWantedMessagesMask() const override { return m_Class ? m_Class->wantedMessages : 0; }
    bool HasInstanceDependentLayout(const Object& other) const override;
    void ComponentAdded(Component* component); // to the game object

    static void HandleMessage(Object* object, const MessageCall& call);
    static bool HearsMessage(Object& object, const MessageDefinition& message);

protected:
    void JoinManager() override;
    void LeaveManager() override;
    bool CanJoinManager() const override { return m_IsAwake; } // other scripts may enable it before it wakes

private:
    friend class RunningCoroutines;
    template <ScriptMethod which> [[gnu::always_inline]] inline void Run(); // saves each Update a call
    void Start();
    void UpdateScriptHalf();                // replaces the script half if m_Script names another class
    ScriptMethodCaller* GetMethodCallers(); // the head of the list, which is made on first use
    void SetMethodCallersJoined(bool joined);

    bool m_IsAwake = false, m_IsStarted = false;
    const ScriptClassCache* m_Class = nullptr; // null without a script half
    BehaviourManager::Node m_UpdateNode{this}, m_FixedUpdateNode{this}, m_LateUpdateNode{this};
    std::vector<Script::Coroutine> m_Coroutines; // running ones, each at its `place`
    std::unique_ptr<ScriptMethodCaller> m_MethodCallers;
    PPtr<ScriptAsset> m_Script;
    SharedNameString m_Name; // only for data objects: a component has its game object's name
};
