#pragma once
#include "Runtime/Objects/ScriptingInterface.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptCore/Ref.h"

/// Implements what the object model needs to know of scripts, and frees script halves when a frame ends.
class ScriptRuntime final : public IScripting {
public:
    ScriptRuntime();
    ~ScriptRuntime() override;
    void ReleaseScriptHalf(Object& object, Script::ScriptObject& half) override;
    void FreeReleasedHalves() override;

    const Script::Type* GetScriptType(const Component& component) override;
    bool IsScriptOfType(const Component& component, const Script::Type& type) override;
    void SetScriptType(Component& component, const Script::Type& type) override;
    std::vector<ComponentType> GetRequiredComponents(const Script::Type& type) override;
    const Script::Type* GetTypeDisallowingMultiple(const Script::Type& type) override;
    std::string GetTypeName(const Script::Type& type) override;
    InstanceID FindScriptOfType(const Script::Type& type) override;
    void LogException(InstanceID about) override { LogScriptException(about); }
    std::string ExplainMissingScript(Object& object) override;

    int CountReferences(const Script::ScriptObject& half) override { return half.Record().CountReferences(); }
    std::vector<InstanceID> GetPendingReferences() override { return Script::ObjectRecord::GetPendingReferences(); }
    std::vector<InstanceID> GetReferencesOfFields(Object& object) override;

private:
    std::vector<Script::ScriptObject*> m_Released; // halves to delete, unless a running coroutine uses them
};
