#include "Runtime/Shaders/Shader.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Shaders/Conversion/ShaderConversion.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/GrabPass.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Passes/UnsupportedWarning.h"
#include "Runtime/Shaders/ShaderGlobals.h"
#include "Runtime/Shaders/ShaderLookup.h"
#include "Runtime/TextAssets/ScriptMapper.h"
#include "Runtime/Transfer/Transfer.h"
#include <cassert>

using namespace ShadeWork;

// Each is cleared when its shader is destroyed.
static constinit Shader* s_ErrorShader = nullptr;
static constinit Shader* s_ClearShader = nullptr;
static Vector<InstanceID, MemLabel::Shader> s_ReleaseQueue;

template <class Kind> void Shader::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Dependencies, "m_Dependencies");
    bool isBaked = true; // whatever is written has its list of dependencies
    transfer.Transfer(isBaked, "m_ShaderIsBaked");
    transfer.Align();
    if (!transfer.IsReading()) return;
    m_ShaderIsBaked = isBaked;
    m_NeedsParse = true;
}
IMPLEMENT_TRANSFER(Shader)

Shader::Shader() = default;
Shader::~Shader() { ForgetIfBuiltin(); }

void Shader::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    EnsureParsed();
}

void Shader::ReleaseMainThreadResources() {
    ForgetIfBuiltin();
    if (m_RuntimeShader) m_RuntimeShader->ReleaseDeviceResources();
    Super::ReleaseMainThreadResources();
}

// Parsing

bool Shader::SetScript(std::string_view text) {
    m_NeedsParse = true;
    return Super::SetScript(text);
}

bool Shader::UpdateScript(std::string_view text) {
    SetScript(text);
    ParseText();
    Material::UpdateAllCachedShaderStates(); // the new passes lack the state objects of their keys
    return IsSupported();
}

void Shader::SetBakedDependencies(std::vector<PPtr<Shader>> dependencies) {
    m_Dependencies = std::move(dependencies);
    m_ShaderIsBaked = true;
}

void Shader::EnsureParsed() {
    if (m_NeedsParse) ParseText();
}

void Shader::SetRuntimeShader(std::unique_ptr<RuntimeShader> shader) {
    m_RuntimeShader = std::move(shader);
    m_ShaderShadowCasterPass = m_ShaderShadowCollectorPass = nullptr;
    m_DrawsAsErrorShader = false;
}

void Shader::FallBackToErrorShader() {
    SetRuntimeShader(nullptr);
    m_DrawsAsErrorShader = true;
}

static void ReportShaderError(const Shader& shader, const ShaderError& error) {
    const std::string where = error.line > 0 ? " at line " + std::to_string(error.line) : "";
    ReportErrorAbout(shader.GetInstanceID(), "Shader error in '%s'%s: %s", shader.GetName(), where.c_str(),
                     error.message.c_str());
}

void Shader::ParseText() {
    assert(IsMainThread());
    m_NeedsParse = false;
    SetRuntimeShader(nullptr); // a cycle of shaders that leads back here finds nothing
    std::string outerShaderName = std::move(CurrentShaderName);

    ShaderLookup lookup = {m_Dependencies, m_ShaderIsBaked};
    ShaderErrors errors;
    SetRuntimeShader(CreateShaderFromText(GetScript(), lookup, errors));
    m_DeclaredName = CurrentShaderName;
    if (m_RuntimeShader) {
        InsertErrorPassIfNeeded();
        PostParse();
    } else {
        if (errors.HasErrors()) ReportShaderError(*this, *errors.begin());
        WarnUnsupported("Unsupported: '%s' - Setting to default shader.\n");
        FallBackToErrorShader();
    }
    CurrentShaderName = std::move(outerShaderName);
}

/// Where only shadow passes are left, the error shader's pass makes the object visible.
void Shader::InsertErrorPassIfNeeded() {
    SubShader& subShader = m_RuntimeShader->GetSubShader(0);
    if (gGraphicsCaps.supportsFixedFunction || !subShader.onlyShadowPassesLeft) return;
    const RuntimeShader* errorShader = GetErrorRuntimeShader();
    if (!errorShader) return;
    WarnUnsupported("Unsupported: '%s' - Inserting default pass.\n");
    subShader.InsertPassAtFront(errorShader->GetActiveSubShader().passes.front());
}

void Shader::PostParse() {
    m_RuntimeShader->ChooseSubShaders();
    m_ShaderShadowCasterPass = m_RuntimeShader->FindPassWithLightMode(kLightModeShadowCaster);
    m_ShaderShadowCollectorPass = m_RuntimeShader->FindPassWithLightMode(kLightModeShadowCollector);
}

// Passes and tags

bool Shader::IsSupported() const { return m_RuntimeShader && this != s_ErrorShader; }

int Shader::GetActiveSubShaderIndex() const {
    const RuntimeShader* shader = GetRuntimeShader();
    return shader ? shader->activeSubShader : 0;
}

SubShader* Shader::FindSubShader(int index) const {
    const RuntimeShader* shader = GetRuntimeShader();
    return shader && size_t(index) < shader->subShaders.size() ? &shader->GetSubShader(index) : nullptr;
}

Pass* Shader::GetPass(int subShaderIndex, int passIndex) const {
    const SubShader* subShader = FindSubShader(subShaderIndex);
    return subShader && passIndex >= 0 && passIndex < subShader->passCount ? &subShader->GetPass(passIndex) : nullptr;
}

const VertexChannelBindings* Shader::SetPass(int subShaderIndex, int passIndex, uint32_t stateKey,
                                             const PropertySheet& sheet) {
    Pass* pass = GetPass(subShaderIndex, passIndex);
    return pass ? pass->Apply(stateKey, sheet, this) : nullptr;
}

Pass* Shader::GetShadowCasterPass(int subShaderIndex) const {
    const SubShader* subShader = FindSubShader(subShaderIndex);
    if (!subShader || !subShader->castsShadows) return nullptr;
    return subShader->shadowCasterPass < 0 ? m_ShaderShadowCasterPass
                                           : &subShader->GetPass(subShader->shadowCasterPass);
}

Pass* Shader::GetShadowCollectorPass(int subShaderIndex) const {
    const SubShader* subShader = FindSubShader(subShaderIndex);
    if (!subShader) return nullptr;
    const int index = subShader->shadowCollectorPass;
    return index < 0 ? m_ShaderShadowCollectorPass : &subShader->GetPass(index);
}

int Shader::GetTagValue(int nameID, bool activeSubShaderOnly) const {
    const RuntimeShader* shader = GetRuntimeShader();
    return shader ? shader->GetTag(nameID, activeSubShaderOnly) : kNoTag;
}

int Shader::FindSubShaderWithTag(int nameID, int valueID) const {
    if (valueID == kNoTag) return -1;
    for (int index = 0; const SubShader* subShader = FindSubShader(index); ++index)
        if (FindTag(subShader->tags, nameID) == valueID) return index;
    return -1;
}

// Other shaders

Shader* Shader::Find(std::string_view name) {
    const auto* mapper = GetManagerInSlot<ScriptMapper>(ManagerSlot::ScriptMapper);
    return mapper ? DynamicCast<Shader>(mapper->FindShader(name)) : nullptr;
}

Shader* Shader::GetDependency(std::string_view dependencyName) {
    const RuntimeShader* shader = GetRuntimeShader();
    const std::string* name = shader ? shader->FindDependency(dependencyName) : nullptr;
    if (!name || name->empty()) return nullptr;
    return ShaderLookup{m_Dependencies, m_ShaderIsBaked}.FindDependencyShader(*name);
}

Shader* Shader::GetErrorShader() {
    if (!s_ErrorShader) SetErrorShader(GetBuiltinResourceTable().GetResource<Shader>("Internal-ErrorShader.shader"));
    return s_ErrorShader;
}

void Shader::SetErrorShader(Shader* shader) {
    s_ErrorShader = shader;
    if (shader) shader->EnsureParsed();
}

RuntimeShader* Shader::GetErrorRuntimeShader() {
    const Shader* shader = GetErrorShader();
    return shader ? shader->m_RuntimeShader.get() : nullptr;
}

Shader* Shader::GetClearShader() {
    if (!s_ClearShader) s_ClearShader = GetBuiltinResourceTable().GetResource<Shader>("Internal-Clear.shader");
    return s_ClearShader;
}

void Shader::ForgetIfBuiltin() {
    if (this == s_ErrorShader) SetErrorShader(nullptr);
    if (this == s_ClearShader) s_ClearShader = nullptr;
}

// All shaders

void Shader::QueueForRelease(Shader* shader) {
    if (shader && std::ranges::find(s_ReleaseQueue, shader->GetInstanceID()) == s_ReleaseQueue.end())
        s_ReleaseQueue.push_back(shader->GetInstanceID());
}

void Shader::ReleaseQueuedShaderObjects() {
    if (s_ReleaseQueue.empty()) return;
    for (InstanceID id : std::exchange(s_ReleaseQueue, {})) {
        auto* shader = DynamicCast<Shader>(InstanceIDMap::Find(id));
        if (shader && shader->IsSupported()) shader->FallBackToErrorShader();
    }
    Material::ClearAllCachedDisplayLists();
}

void Shader::ReloadAllShaders() {
    TempVector<Shader*> shaders = FindObjectsOfClass<Shader>();
    std::erase(shaders, s_ErrorShader); // the error shader has no programs to lose
    // All are dropped first, so that none takes over the passes of a fallback whose programs are gone.
    for (Shader* shader : shaders) {
        shader->SetRuntimeShader(nullptr);
        shader->m_NeedsParse = true;
    }
    Material::ClearAllCachedDisplayLists();
    for (Shader* shader : shaders) shader->EnsureParsed();
    Material::UpdateAllCachedShaderStates();
}

void Shader::ShutdownShaderSystem() {
    SetErrorShader(nullptr);
    s_ClearShader = nullptr;
    s_ReleaseQueue = decltype(s_ReleaseQueue)();
    ForgetGrabTextures();
    CleanupGlobals();
}
