#include "Runtime/Shaders/Passes/PassState.h"
#include "Runtime/Core/Hash/MurmurHash.h"
#include "Runtime/GfxDevice/Programs/GraphicsHelper.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Passes/StateDescriptions.h"
#include "Runtime/Shaders/ShaderGlobals.h"

namespace ShadeWork {
uint32_t ComputeStateKey(const PropertyNames& names, const PropertySheet& sheet) {
    if (names.IsEmpty()) return 0;
    MurmurHash2A hash(kShaderKeySeed);
    PropertySource source;
    for (FastPropertyName name : names) {
        hash.Add(&name, sizeof name); // shaders that share a pass may list its properties in different orders
        hash.Add(sheet.ResolveFloat(name, source), sizeof(float));
    }
    return hash.Finish();
}

// Loading

void PassState::AssignParsed(const RenderStateValues& values) {
    static_cast<RenderStateValues&>(*this) = values;
    // clang-format off
    for (const FloatPropertyRef& value : {
             alphaTestFunc, blendSrc, blendDst, blendSrcAlpha, blendDstAlpha, colorMask, alphaToMask, blendOp,
             blendOpAlpha, zWrite, zTest, cullMode, offsetUnits, offsetFactor, stencilReadMask, stencilWriteMask,
             stencilComp, stencilPass, stencilFail, stencilZFail,
             stencilCompFront, stencilPassFront, stencilFailFront, stencilZFailFront,
             stencilCompBack, stencilPassBack, stencilFailBack, stencilZFailBack})
        m_UsedProperties.Add(value.name);
    // clang-format on
    CreateStateObjects(0, GetGlobalPropertySheet());
}

uint32_t PassState::SetProgram(int slot, CountedRef<Program> program) {
    if (!program) return 0;
    if (!program->IsSupported()) {
        m_HasUnsupportedProgram = true;
        return 0;
    }
    programs[slot] = std::move(program);
    return programs[slot]->GetChannelMask();
}

void PassState::ReleasePrograms() { std::ranges::fill(programs, nullptr); }

bool PassState::IsSupported() const {
    return !m_HasUnsupportedProgram && IsBlendStateSupported(m_StateObjects.front().blend->description);
}

bool PassState::UsesShadowKeywords() const {
    return std::ranges::any_of(programs, [](const auto& program) { return program && program->UsesShadowKeywords(); });
}

void PassState::CollectUsedProperties(const PropertySheet& defaults, PropertyNames& shaderProperties) {
    shaderProperties.Add(m_UsedProperties);
    // Never taken back, since a shader that shares the pass may lack what this one declares.
    for (FastPropertyName name : m_UsedProperties)
        if (!defaults.FindFloat(name)) m_NeedsPerDrawKey = true;
}

void PassState::CollectReferencedProperties(PropertyNames& names) const {
    names.Add(m_UsedProperties);
    for (const FloatPropertyRef& value : {alphaTestRef, stencilRef, shininess, fogStart, fogEnd, fogDensity})
        names.Add(value.name);
    for (const VectorPropertyRef& color : {constantColor, diffuse, ambient, specular, emission, fogColor})
        names.Add(color);
}

// State objects

uint32_t PassState::ComputeStateKey(const PropertySheet& sheet) const {
    return ShadeWork::ComputeStateKey(m_UsedProperties, sheet);
}

const PassState::StateObjects* PassState::FindStateObjects(uint32_t key) const {
    auto found = std::ranges::find(m_StateObjects, key, &StateObjects::key);
    return found == m_StateObjects.end() ? nullptr : &*found;
}

void PassState::CreateStateObjects(uint32_t key, const PropertySheet& sheet) {
    const bool isSameForAllKeys = m_UsedProperties.IsEmpty() && !m_StateObjects.empty();
    if (isSameForAllKeys || FindStateObjects(key)) return;
    if (m_StateObjects.size() >= m_DropThreshold) DropUnusedStateObjects();
    GfxDevice& device = GetGfxDevice();
    m_StateObjects.push_back({
        .key = key,
        .blend = device.CreateBlendState(DescribeBlendState(*this, sheet)),
        .depth = device.CreateDepthState(DescribeDepthState(*this, sheet)),
        .raster = device.CreateRasterState(DescribeRasterState(*this, sheet)),
        .stencil = device.CreateStencilState(DescribeStencilState(*this, sheet)),
    });
}

/// An animated value leaves a set behind at each of its steps. Keys that are worked out for each draw get theirs again.
void PassState::DropUnusedStateObjects() {
    const TempVector<Material*> materials = FindObjectsOfClass<Material>();
    TempVector<uint32_t> used(materials.size());
    std::ranges::transform(materials, used.begin(), &Material::GetStateKey);
    std::ranges::sort(used);
    std::erase_if(m_StateObjects,
                  [&](const auto& each) { return each.key != 0 && !std::ranges::binary_search(used, each.key); });
    m_DropThreshold = std::max(m_DropThreshold, 2 * m_StateObjects.size());
}

// Drawing

static PassState::ChosenPrograms GetErrorShaderPrograms() {
    PassState::ChosenPrograms chosen = {};
    const Shader* errorShader = Shader::GetErrorShader();
    const RuntimeShader* runtime = errorShader ? errorShader->GetRuntimeShader() : nullptr;
    if (!runtime) return chosen;
    const PassState& state = runtime->GetActiveSubShader().GetPass(0).state;
    for (int slot = 0; slot < kShaderStageCount; ++slot)
        if (state.programs[slot] && !state.programs[slot]->GetVariants().empty())
            chosen[slot] = state.programs[slot]->GetVariants().front().compiled;
    return chosen;
}

PassState::ChosenPrograms PassState::ChoosePrograms(Shader* shader) const {
    ChosenPrograms chosen = {};
    for (int slot = 0; slot < kShaderStageCount; ++slot)
        if (programs[slot]) chosen[slot] = programs[slot]->SelectVariant(gShaderKeywords);

    // OpenGL ES has both stages in the text of the vertex slot: the fragment slot alone can't draw.
    const CompiledPassProgram* fragment = chosen[kShaderStageFragment];
    if (chosen[kShaderStageVertex] || !fragment || !fragment->gpuProgram ||
        fragment->gpuProgram->GetType() != kGpuProgramGLES)
        return chosen;
    Shader::QueueForRelease(shader);
    return GetErrorShaderPrograms();
}

void PassState::ApplyStateObjects(GfxDevice& device, uint32_t key, const PropertySheet& sheet) {
    if (m_NeedsPerDrawKey) {
        key = ComputeStateKey(sheet);
        CreateStateObjects(key, sheet);
    }
    const StateObjects* found = FindStateObjects(key);
    const StateObjects& objects = found ? *found : m_StateObjects.front();
    GraphicsHelper::SetBlendState(device, objects.blend, alphaTestRef, sheet);
    device.SetDepthState(objects.depth);
    device.SetRasterState(objects.raster);
    if (ShaderStencilEnabled) device.SetStencilState(objects.stencil, FloatToInt(sheet.Resolve(stencilRef)));
}

const VertexChannelBindings* PassState::Apply(uint32_t key, const PropertySheet& sheet, Shader* shader) {
    GfxDevice& device = GetGfxDevice();
    const FogMode mode = fogMode == kFogUnknown ? GetGlobalFogMode() : fogMode;
    if (mode == kFogDisabled)
        device.DisableFog();
    else
        GraphicsHelper::EnableFog(device, mode, fogStart, fogEnd, fogDensity, fogColor, sheet);

    const ChosenPrograms chosen = ChoosePrograms(shader);
    GraphicsHelper::SetShaders(device, chosen.data(), &sheet);

    device.SetFFLighting(lighting, separateSpecular, colorMaterial);
    if (lighting || programs[kShaderStageVertex])
        GraphicsHelper::SetMaterial(device, ambient, diffuse, specular, emission, shininess, sheet);
    GraphicsHelper::SetColor(device, constantColor, sheet);

    ApplyStateObjects(device, key, sheet);
    return chosen[kShaderStageVertex] ? &chosen[kShaderStageVertex]->channels : nullptr;
}
} // namespace ShadeWork
