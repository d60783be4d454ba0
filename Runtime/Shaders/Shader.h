#pragma once
#include "Runtime/Objects/PPtr.h"
#include "Runtime/TextAssets/TextAsset.h"
#include <memory>
#include <vector>

class VertexChannelBindings;
namespace ShadeWork {
class Pass;
class PropertySheet;
class RuntimeShader;
class SubShader;
} // namespace ShadeWork

/// A shader's text, and the run-time shader that is made of it when the asset wakes. A shader that can't be parsed or
/// can't run draws as the error shader does. Main thread only; the loading thread just reads the text.
class Shader : public TextAsset {
    ENGINE_CLASS(Shader, TextAsset, 48)
public:
    Shader();

    // Null while the default resources file lacks them.
    static Shader* GetErrorShader();
    static Shader* GetClearShader();
    /// Asks the ScriptMapper; null when it doesn't know the name, or there is none.
    static Shader* Find(std::string_view name);

    bool IsSupported() const; // false while it draws as the error shader
    /// Its own or the error shader's. Null before the text is parsed, and when there is no error shader to stand in.
    /// Don't keep it or its passes beyond a camera's loops: ReleaseQueuedShaderObjects may destroy it.
    ShadeWork::RuntimeShader* GetRuntimeShader() const {
        return m_DrawsAsErrorShader ? GetErrorRuntimeShader() : m_RuntimeShader.get();
    }
    int GetActiveSubShaderIndex() const;

    ShadeWork::Pass* GetPass(int subShaderIndex, int passIndex) const; // null when there is no such pass
    /// As Pass::Apply; null also when there is no such pass.
    const VertexChannelBindings* SetPass(int subShaderIndex, int passIndex, uint32_t stateKey,
                                         const ShadeWork::PropertySheet& sheet);

    // Without an index: the first such pass of any sub-shader. With one: that sub-shader's own pass, or else the first
    // of any. All may be null.
    ShadeWork::Pass* GetShadowCasterPass() const { return m_ShaderShadowCasterPass; }
    ShadeWork::Pass* GetShadowCollectorPass() const { return m_ShaderShadowCollectorPass; }
    ShadeWork::Pass* GetShadowCasterPass(int subShaderIndex) const; // null when it casts no shadows
    ShadeWork::Pass* GetShadowCollectorPass(int subShaderIndex) const;

    // Names and values are IDs of ShadeWork::TagMap; -1 when there is none.
    int GetTagValue(int nameID, bool activeSubShaderOnly) const;
    int FindSubShaderWithTag(int nameID, int valueID) const;

    Shader* GetDependency(std::string_view dependencyName); // the shader of a Dependency statement, or null
    /// The shaders that the text refers to. A stored shader finds them only in this list.
    const std::vector<PPtr<Shader>>& GetDependencies() const { return m_Dependencies; }
    void SetBakedDependencies(std::vector<PPtr<Shader>> dependencies);

    void SetDeclaredName(std::string_view name) { m_DeclaredName = name; } // for tools that store shaders unparsed

    void EnsureParsed(); // for those who need it before it is awake

    /// A shader whose programs fail in the middle of a draw becomes the error shader at the next release.
    static void QueueForRelease(Shader* shader);
    static void ReleaseQueuedShaderObjects();

    static void LoadDefaultShaders() { GetErrorShader(); }
    static void SetErrorShader(Shader* shader); // for programs without a default resources file
    static void ReloadAllShaders();             // after the graphics context was lost
    static void ShutdownShaderSystem();

    const char* GetName() const override { return GetDeclaredName(); }
    const char* GetDeclaredName() const override { return m_DeclaredName.c_str(); }
    bool SetScript(std::string_view text) override; // the text is parsed when the shader wakes
    bool UpdateScript(std::string_view text) override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

protected:
    ~Shader() override;

private:
    void ParseText();
    void InsertErrorPassIfNeeded();
    void PostParse();
    void SetRuntimeShader(std::unique_ptr<ShadeWork::RuntimeShader> shader);
    void FallBackToErrorShader();
    void ForgetIfBuiltin();
    ShadeWork::SubShader* FindSubShader(int index) const;

    static ShadeWork::RuntimeShader* GetErrorRuntimeShader(); // null when there is no error shader

    std::unique_ptr<ShadeWork::RuntimeShader> m_RuntimeShader;
    ShadeWork::Pass* m_ShaderShadowCasterPass = nullptr;
    ShadeWork::Pass* m_ShaderShadowCollectorPass = nullptr;
    std::string m_DeclaredName;
    std::vector<PPtr<Shader>> m_Dependencies;
    bool m_ShaderIsBaked = false;
    bool m_NeedsParse = true;
    bool m_DrawsAsErrorShader = false;
};
