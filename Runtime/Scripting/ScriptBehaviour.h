#pragma once
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Scripting/ScriptClass.h"
#include "ScriptCore/Coroutine.h"

namespace UlmarEngine {
class Object;
}

/// The engine half of every script component; without a game object, of a script data object. Its script half holds the
/// data and does the work: it is there as soon as the script is known, and missing when no script has that name.
class alignas(64) ScriptBehaviour : public Behaviour { // what Update reads is one cache line
    ENGINE_CLASS(ScriptBehaviour, Behaviour, 114)
public:
    void SetScript(ScriptAsset& script);            // makes the script half
    void TakeScriptHalf(UlmarEngine::Object& half); // that a script made
    void ScriptHalfReleased();
    ScriptAsset* GetScript() const { return m_Script; }
    InstanceID GetScriptID() const { return m_Script.GetInstanceID(); }
    const Script::Type* GetScriptClass() const { return m_Class ? &m_Class->type : nullptr; }
    const char* ScriptClassNameOrEmpty() const { return m_Class ? m_Class->type.name.c_str() : ""; }
    const Script::Method* FindMethod(std::string_view name) const; // null when there is no script half, too

    /// Logs an exception. argument may be null: it is for a method that takes one.
    Script::Value CallMethod(const Script::Method& method, const Script::Value* argument = nullptr);
    /// The same, and starts a coroutine that comes back.
    void CallMethodMaybeCoroutine(const Script::Method& method, const Script::Value* argument = nullptr);
    void CallMethodMaybeCoroutine(ScriptMethod method); // if the script has it
    /// For those who call script methods in a frame: Start comes before anything else.
    void StartIfNeeded() {
        if (!m_IsStarted) [[unlikely]]
            Start();
    }
    /// What an area keeps for this behaviour; null when the script lacks the method that such a caller calls.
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
    bool CanJoinManager() const override { return m_IsAwake; } // others may switch it off and on before it wakes

private:
    friend class RunningCoroutines;
    template <ScriptMethod which> [[gnu::always_inline]] inline void Run(); // one call less for each Update
    void Start();
    void UpdateScriptHalf();                // to what m_Script says
    ScriptMethodCaller* GetMethodCallers(); // the first; all are made on first use
    void SetMethodCallersJoined(bool joined);

    bool m_IsAwake = false, m_IsStarted = false;
    const ScriptClassCache* m_Class = nullptr; // set as long as there is a script half
    BehaviourManager::Node m_UpdateNode{this}, m_FixedUpdateNode{this}, m_LateUpdateNode{this};
    std::vector<Script::Coroutine> m_Coroutines; // those that have not ended
    std::unique_ptr<ScriptMethodCaller> m_MethodCallers;
    PPtr<ScriptAsset> m_Script;
    SharedNameString m_Name; // of a data object
};
