#include "Runtime/Shaders/Passes/Pass.h"
#include "Runtime/Core/Hash/MurmurHash.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Passes/GrabPass.h"
#include "Runtime/Shaders/Passes/UnsupportedWarning.h"

namespace ShadeWork {
static constinit StaticShaderTag s_LightModeTag("LIGHTMODE"), s_RequireOptionsTag("REQUIREOPTIONS");
static constexpr const char* kLightModeNames[kLightModeCount] = {
    "ALWAYS",     "VERTEX",      "VERTEXLM",     "VERTEXLMRGBM", "FORWARDBASE",
    "FORWARDADD", "PREPASSBASE", "PREPASSFINAL", "SHADOWCASTER", "SHADOWCOLLECTOR",
};

Pass::~Pass() { ReleaseDeviceResources(); }

void Pass::Release() {
    if (--m_ReferenceCount == 0) delete this;
}

void Pass::ReleaseDeviceResources() {
    state.ReleasePrograms();
    if (m_TextureCombiners) GetGfxDevice().DeleteTextureCombiners(m_TextureCombiners);
}

// Drawing

const VertexChannelBindings* Pass::Apply(uint32_t stateKey, const PropertySheet& sheet, Shader* shader) {
    if (type == kGrab) {
        GrabScreenTexture(grabTextureName);
        return nullptr;
    }
    const VertexChannelBindings* programChannels = state.Apply(stateKey, sheet, shader);
    GfxDevice& device = GetGfxDevice();
    if (!device.IsShaderActive(kShaderStageFragment)) device.SetTextureCombiners(m_TextureCombiners, &sheet);
    return programChannels ? programChannels : &channelBindings;
}

bool Pass::IsEnabledByQuality() const {
    return !(requiredOptions & kPassOptionSoftVegetation) || GetQualitySettings().GetCurrent().softVegetation;
}

uint32_t Pass::ComputeParameterKey(ShaderKeywordSet keywords, const PropertySheet& sheet) const {
    MurmurHash2A hash(kShaderKeySeed);
    auto add = [&hash](const auto& value) { hash.Add(&value, sizeof value); };
    add(this);
    add(keywords);
    for (const CountedRef<Program>& program : state.programs) {
        CompiledPassProgram* variant = program ? program->SelectVariant(gShaderKeywords | keywords) : nullptr;
        if (!variant) continue;
        GpuProgramParameters& parameters = variant->GetParameters(kFogDisabled);
        TempVector<uint8_t> values(size_t(parameters.GetValueBufferSize()));
        const uint8_t* end = parameters.PrepareValues(&sheet, values.data());
        if (!values.empty()) hash.Add(values.data(), size_t(end - values.data()));
    }
    // Cut-outs without programs differ in these.
    add(state.ComputeStateKey(sheet));
    add(sheet.Resolve(state.alphaTestRef));
    for (const TextureStage& stage : stages) {
        add(sheet.GetTexEnvAnyDimension(stage.texture)->PrepareBinding(0, stage.matrix, &sheet));
        add(sheet.Resolve(stage.constantColor));
    }
    return hash.Finish();
}

// Light modes

bool Pass::HasLightModeTag(LightMode mode) const {
    const int value = FindTag(tags, s_LightModeTag);
    return value != kNoTag && StrICmp(TagMap::GetTagName(value), kLightModeNames[mode]) == 0;
}

static LightMode ParseLightMode(const char* text) {
    for (int mode = 0; mode < kLightModeCount; ++mode)
        if (StrICmp(text, kLightModeNames[mode]) == 0) return LightMode(mode);
    ReportError("Invalid lightMode: %s", text);
    return kLightModeAlways;
}

LightMode Pass::ComputeLightMode() {
    if (const int value = FindTag(tags, s_LightModeTag); value != kNoTag)
        lightMode = ParseLightMode(TagMap::GetTagName(value));
    else
        lightMode = state.lighting ? kLightModeVertex : kLightModeAlways;

    const int options = FindTag(tags, s_RequireOptionsTag);
    if (options != kNoTag && ToLower(TagMap::GetTagName(options)).find("softvegetation") != std::string::npos)
        requiredOptions |= kPassOptionSoftVegetation;
    return lightMode;
}

// Support

bool Pass::IsSupported(const PropertySheet& defaults) {
    if (type == kGrab) return AreGrabPassesSupported();
    const bool hasPrograms = state.programs[kShaderStageVertex] && state.programs[kShaderStageFragment];
    if (!gGraphicsCaps.supportsFixedFunction && !hasPrograms) {
        WarnUnsupported("Unsupported: '%s' - Pass '%s' has no shader programs (Fixed-Function not supported)\n",
                        name.c_str());
        return false;
    }
    if (!state.IsSupported()) {
        WarnUnsupported("Unsupported: '%s' - Pass '%s' shader state not supported\n", name.c_str());
        return false;
    }
    if (!m_TextureCombiners && !CreateTextureCombiners(defaults)) {
        WarnUnsupported("Unsupported: '%s' - Invalid texture combiner\n");
        return false;
    }
    return true;
}

bool Pass::CreateTextureCombiners(const PropertySheet& defaults) {
    const bool needsVertexData = state.lighting || state.programs[kShaderStageVertex] ||
                                 channelBindings.GetSource(kVertexInputColor) != kShaderChannelNone ||
                                 state.colorMaterial != kColorMaterialNone;
    m_TextureCombiners = GetGfxDevice().CreateTextureCombiners(int(stages.size()), stages.data(), &defaults,
                                                               needsVertexData, state.separateSpecular);
    return m_TextureCombiners != nullptr;
}

// Vertex channels

static constexpr int kTexCoordInputCount = kVertexInputTexCoord7 - kVertexInputTexCoord0 + 1;

uint32_t Pass::GetChannelMask(const PropertySheet& defaults) {
    if (channelBindings.GetTargetMask() != 0)
        CompleteChannelBindings(defaults);
    else
        DeriveChannelBindings(defaults);
    channelBindings.Bind(kShaderChannelVertex, kVertexInputPosition);
    return channelBindings.GetSourceMask() | programChannelMask;
}

/// A channel that the text binds to all texture coordinates goes to each stage that doesn't generate its own.
void Pass::CompleteChannelBindings(const PropertySheet& defaults) {
    const ShaderChannel channel = channelBindings.GetSource(kVertexInputTexCoords);
    channelBindings.Unbind(kVertexInputTexCoords);
    if (channel == kShaderChannelNone || state.programs[kShaderStageVertex]) return;
    for (int unit = 0; unit < std::min(int(stages.size()), kTexCoordInputCount); ++unit) {
        const TexEnv* texEnv = defaults.GetTexEnv(stages[unit].texture);
        if (texEnv && texEnv->texGenMode == kTexGenNone) channelBindings.Bind(channel, kVertexInputTexCoord0 + unit);
    }
}

void Pass::DeriveChannelBindings(const PropertySheet& defaults) {
    if (state.lighting) channelBindings.Bind(kShaderChannelNormal, kVertexInputNormal);
    if (state.colorMaterial != kColorMaterialNone) channelBindings.Bind(kShaderChannelColor, kVertexInputColor);

    auto bindTexture = [&](FastPropertyName texture, int unit) {
        const TexEnv* texEnv = defaults.FindDeclaredTexEnv(texture);
        const TexGenMode texGen = texEnv ? texEnv->texGenMode : kTexGenNone;
        if (NeedsNormal(texGen))
            channelBindings.Bind(kShaderChannelNormal, kVertexInputNormal);
        else if (texGen != kTexGenObjectLinear && unit < kTexCoordInputCount)
            channelBindings.Bind(kShaderChannelTexCoord0, kVertexInputTexCoord0 + unit);
    };
    for (int unit = 0; const TextureStage& stage : stages) bindTexture(stage.texture, unit++);

    if (state.programs[kShaderStageVertex] || !state.programs[kShaderStageFragment]) return;
    for (const Program::Variant& variant : state.programs[kShaderStageFragment]->GetVariants())
        for (int unit = 0; const auto& texture : variant.compiled->GetParameters(kFogDisabled).GetTextureParams())
            bindTexture(texture.name, unit++);
}
} // namespace ShadeWork
