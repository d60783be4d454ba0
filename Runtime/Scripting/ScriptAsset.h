#pragma once
#include "Runtime/TextAssets/TextAsset.h"

namespace Script {
struct Type;
}

/// Names a script class, for the objects in files whose class it is.
class ScriptAsset : public TextAsset {
    ENGINE_CLASS(ScriptAsset, TextAsset, 115)
public:
    const Script::Type* GetScriptClass() const { return m_Class; } // null when no script has that name
    void SetScriptClass(const Script::Type& type);
    const char* GetDeclaredName() const override { return m_ClassName.c_str(); }
    int GetExecutionOrder() const { return m_ExecutionOrder; } // lower ones wake and update first
    void SetExecutionOrder(int order) { m_ExecutionOrder = order; }

    void CheckConsistency() override; // finds the class
    void AwakeAfterLoad(AwakeMode mode) override;

    /// The class behind a reference to a script, on any thread.
    static const Script::Type* GetClassOfScript(InstanceID script);
    static std::string GetClassNameOfScript(InstanceID script); // in full, known or not; empty without such an asset

private:
    std::string GetFullClassName() const { return m_Namespace.empty() ? m_ClassName : m_Namespace + "." + m_ClassName; }

    int m_ExecutionOrder = 0;
    std::string m_ClassName, m_Namespace, m_AssemblyName;
    const Script::Type* m_Class = nullptr;
};
