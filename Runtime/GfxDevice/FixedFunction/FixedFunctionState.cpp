#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include <cstring>
#include <tuple>

bool FixedFunctionState::HasAlphaTest() const {
    return alphaFunc != uint8_t(CompareFunction::Disabled) && alphaFunc != uint8_t(CompareFunction::Always);
}
bool FixedFunctionState::UsesTexGen(TexGenMode mode) const {
    for (int i = 0; i < stageCount; ++i)
        if (texGenModes[i] == mode) return true;
    return false;
}
bool FixedFunctionState::NeedsEyePosition() const {
    return (Has(kLighting) && lightCount && !Has(kDirectionalLightsOnly)) || UsesTexGen(kTexGenSphereMap) ||
           UsesTexGen(kTexGenCubeReflect);
}

static void SetLighting(FixedFunctionState& state, const FixedFunctionInputs& inputs) {
    state.flags |= FixedFunctionState::kLighting | FixedFunctionState::kDirectionalLightsOnly;
    if (inputs.separateSpecular) state.flags |= FixedFunctionState::kSeparateSpecular;
    state.lightCount = uint8_t(inputs.lightCount);
    for (int i = 0; i < inputs.lightCount; ++i) {
        VertexLightType type = inputs.lightTypes[i];
        state.lightTypes = (state.lightTypes & ~(15u << (4 * i))) | uint32_t(type) << (4 * i);
        if (type != kVertexLightDirectional) state.flags &= ~FixedFunctionState::kDirectionalLightsOnly;
    }
    switch (inputs.colorMaterial) {
    case kColorMaterialNone: break;
    case kColorMaterialEmission: state.flags |= FixedFunctionState::kColorIsEmission; break;
    case kColorMaterialAmbientAndDiffuse: state.flags |= FixedFunctionState::kColorIsAmbientAndDiffuse; break;
    default: ReportError("Unsupported color material mode");
    }
}

FixedFunctionState BuildFixedFunctionState(const FixedFunctionInputs& inputs, FogMode fogMode) {
    FixedFunctionState state;
    memset(&state, 0xFF, sizeof state);
    memset(state.texGenModes, 0, sizeof state.texGenModes);
    state.cubeMask = 0;
    state.textureMatrixModes = 0;
    state.flags = 0;
    state.lightCount = 0;
    if (inputs.lighting) SetLighting(state, inputs);
    if (!inputs.vertexColorPresent) state.flags |= FixedFunctionState::kConstantColor;
    if (inputs.topology == kPrimitivePoints) state.flags |= FixedFunctionState::kPointSize;

    state.stageCount = uint8_t(std::min(inputs.stageCount, kMaxFixedFunctionStages));
    for (int i = 0; i < state.stageCount; ++i) {
        const TextureUnitState& unit = inputs.units[i];
        if (unit.dimension == kTexDimCube) state.cubeMask |= uint8_t(1 << i);
        state.colorCombiners[i] = unit.colorCombiner;
        state.alphaCombiners[i] = unit.alphaCombiner;
        state.texGenModes[i] = std::max<int>(unit.texGen, kTexGenNone);
        if (unit.texGen > kTexGenNone || !unit.identityMatrix) state.textureMatrixModes |= 1u << (2 * i);
        if (unit.projected) state.textureMatrixModes |= 2u << (2 * i);
    }

    state.fogMode = int8_t(std::max(fogMode, kFogDisabled));
    state.alphaFunc = inputs.alphaFunction;
    bool isUnknown = state.alphaFunc == 255;
    if (isUnknown || !state.HasAlphaTest() || gGraphicsCaps.hasAlphaTestQCOM) state.alphaFunc = 0;
    return state;
}

/// Compares two states with equal stage counts.
static bool AreStagesLess(const FixedFunctionState& a, const FixedFunctionState& b) {
    for (int i = 0; i < a.stageCount; ++i) {
        auto stageOf = [i](const FixedFunctionState& s) {
            return std::tie(s.texGenModes[i], s.colorCombiners[i], s.alphaCombiners[i]);
        };
        if (stageOf(a) != stageOf(b)) return stageOf(a) < stageOf(b);
    }
    return false;
}
template <class Fields> static bool IsLess(const FixedFunctionState& a, const FixedFunctionState& b, Fields fieldsOf) {
    return fieldsOf(a) != fieldsOf(b) ? fieldsOf(a) < fieldsOf(b) : AreStagesLess(a, b);
}

bool FixedFunctionVertexKeyLess::operator()(const FixedFunctionState& a, const FixedFunctionState& b) const {
    return IsLess(a, b, [](const FixedFunctionState& s) {
        return std::tie(s.lightTypes, s.textureMatrixModes, s.cubeMask, s.stageCount, s.lightCount, s.fogMode, s.flags);
    });
}
bool FixedFunctionFragmentKeyLess::operator()(const FixedFunctionState& a, const FixedFunctionState& b) const {
    return IsLess(
        a, b, [](const FixedFunctionState& s) { return std::tie(s.cubeMask, s.stageCount, s.fogMode, s.alphaFunc); });
}
bool FixedFunctionProgramKeyLess::operator()(const FixedFunctionState& a, const FixedFunctionState& b) const {
    return IsLess(a, b, [](const FixedFunctionState& s) {
        return std::tie(s.lightTypes, s.textureMatrixModes, s.cubeMask, s.stageCount, s.lightCount, s.fogMode,
                        s.alphaFunc, s.flags);
    });
}
