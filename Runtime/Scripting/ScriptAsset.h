#pragma once
#include "Runtime/TextAssets/TextAsset.h"

namespace Script {
struct Type;
}

/// Names a script class. Script components in files refer to this asset to tell their class.
class ScriptAsset : public TextAsset {
    ENGINE_CLASS(ScriptAsset, TextAsset, 115)
public:
    const Script::Type* GetScriptClass() const { return m_Class; } // null when no class has that name
    void SetScriptClass(const Script::Type& type);
    const char* GetDeclaredName() const override { return m_ClassName.c_str(); }
    int GetExecutionOrder() const { return m_ExecutionOrder; } // behaviours with lower numbers wake and update first

    void CheckConsistency() override; // finds the class
    void AwakeAfterLoad(AwakeMode mode) override;

    // These take a reference to a script asset, on any thread.
    static const Script::Type* GetClassOfScript(InstanceID script);
    static std::string GetClassNameOfScript(InstanceID script); // with its namespace; empty without an asset

private:
    std::string GetFullClassName() const { return m_Namespace.empty() ? m_ClassName : m_Namespace + "." + m_ClassName; }

    int m_ExecutionOrder = 0;
    std::string m_ClassName, m_Namespace, m_AssemblyName;
    const Script::Type* m_Class = nullptr;
};
