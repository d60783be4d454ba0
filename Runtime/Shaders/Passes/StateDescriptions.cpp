#include "Runtime/Shaders/Passes/StateDescriptions.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/ShadeWork/ParserState.h"
#include <algorithm>

namespace ShadeWork {
namespace {
template <auto last> decltype(last) ResolveUpTo(const FloatPropertyRef& value, const PropertySheet& sheet) {
    return decltype(last)(std::clamp(FloatToInt(sheet.Resolve(value)), 0, int(last)));
}
constexpr auto ResolveFactor = ResolveUpTo<BlendMode::OneMinusSrcAlpha>;
constexpr auto ResolveBlendOp = ResolveUpTo<BlendOp::LogicalOrInverted>;
constexpr auto ResolveCompare = ResolveUpTo<CompareFunction::Always>;
constexpr auto ResolveStencilOp = ResolveUpTo<StencilOp::DecrementWrap>;
constexpr auto ResolveCullMode = ResolveUpTo<CullMode::Back>;

struct StencilOperations {
    FloatPropertyRef compare, pass, fail, zFail;

    bool IsDefault() const {
        auto is = [](const FloatPropertyRef& value, auto literal) {
            return !value.name.IsValid() && value.value == float(literal);
        };
        return is(compare, CompareFunction::Always) && is(pass, StencilOp::Keep) && is(fail, StencilOp::Keep) &&
               is(zFail, StencilOp::Keep);
    }
};
} // namespace

GfxBlendState DescribeBlendState(const RenderStateValues& values, const PropertySheet& sheet) {
    return {
        .srcBlend = ResolveFactor(values.blendSrc, sheet),
        .dstBlend = ResolveFactor(values.blendDst, sheet),
        .srcBlendAlpha = ResolveFactor(values.blendSrcAlpha, sheet),
        .dstBlendAlpha = ResolveFactor(values.blendDstAlpha, sheet),
        .blendOp = ResolveBlendOp(values.blendOp, sheet),
        .blendOpAlpha = ResolveBlendOp(values.blendOpAlpha, sheet),
        .renderTargetWriteMask = ResolveUpTo<kWriteAll>(values.colorMask, sheet),
        .alphaTest = ResolveCompare(values.alphaTestFunc, sheet),
        .alphaToMask = sheet.Resolve(values.alphaToMask) != 0,
    };
}

GfxDepthState DescribeDepthState(const RenderStateValues& values, const PropertySheet& sheet) {
    return {.depthWrite = sheet.Resolve(values.zWrite) != 0, .depthFunc = ResolveCompare(values.zTest, sheet)};
}

GfxRasterState DescribeRasterState(const RenderStateValues& values, const PropertySheet& sheet) {
    return {
        .cullMode = ResolveCullMode(values.cullMode, sheet),
        .depthBias = float(FloatToInt(sheet.Resolve(values.offsetUnits))),
        .slopeScaledDepthBias = sheet.Resolve(values.offsetFactor),
    };
}

GfxStencilState DescribeStencilState(const RenderStateValues& values, const PropertySheet& sheet) {
    const StencilOperations general = {values.stencilComp, values.stencilPass, values.stencilFail, values.stencilZFail};
    StencilOperations front = {values.stencilCompFront, values.stencilPassFront, values.stencilFailFront,
                               values.stencilZFailFront};
    StencilOperations back = {values.stencilCompBack, values.stencilPassBack, values.stencilFailBack,
                              values.stencilZFailBack};
    if (!general.IsDefault()) { // it applies to the faces that aren't culled
        const CullMode culled = ResolveCullMode(values.cullMode, sheet);
        if (culled != CullMode::Front) front = general;
        if (culled != CullMode::Back) back = general;
    }
    return {
        .stencilEnable = !front.IsDefault() || !back.IsDefault(),
        .readMask = uint8_t(FloatToInt(sheet.Resolve(values.stencilReadMask))),
        .writeMask = uint8_t(FloatToInt(sheet.Resolve(values.stencilWriteMask))),
        .stencilFuncFront = ResolveCompare(front.compare, sheet),
        .stencilPassOpFront = ResolveStencilOp(front.pass, sheet),
        .stencilFailOpFront = ResolveStencilOp(front.fail, sheet),
        .stencilZFailOpFront = ResolveStencilOp(front.zFail, sheet),
        .stencilFuncBack = ResolveCompare(back.compare, sheet),
        .stencilPassOpBack = ResolveStencilOp(back.pass, sheet),
        .stencilFailOpBack = ResolveStencilOp(back.fail, sheet),
        .stencilZFailOpBack = ResolveStencilOp(back.zFail, sheet),
    };
}

bool IsBlendStateSupported(const GfxBlendState& blend) {
    auto usesOperation = [&](BlendOp operation) {
        return blend.blendOp == operation || blend.blendOpAlpha == operation;
    };
    const bool squaresColor = blend.dstBlend == BlendMode::DstColor || blend.dstBlend == BlendMode::OneMinusDstColor ||
                              blend.srcBlend == BlendMode::SrcColor || blend.srcBlend == BlendMode::OneMinusSrcColor;
    const bool separatesAlpha = blend.srcBlend != blend.srcBlendAlpha || blend.dstBlend != blend.dstBlendAlpha ||
                                blend.blendOp != blend.blendOpAlpha;
    const bool subtracts = usesOperation(BlendOp::Subtract) || usesOperation(BlendOp::ReverseSubtract);
    const bool takesMinOrMax = usesOperation(BlendOp::Min) || usesOperation(BlendOp::Max);
    const bool isLogical = blend.blendOp >= BlendOp::LogicalClear;

    const GraphicsCaps& caps = gGraphicsCaps;
    if (squaresColor && !caps.hasFullBlendFactors) return false;
    if (separatesAlpha && !caps.hasSeparateAlphaBlend) return false;
    if (subtracts && !caps.hasBlendSub) return false;
    if (takesMinOrMax && !caps.hasBlendMinMax) return false;
    return !isLogical || caps.hasBlendLogicOps;
}
} // namespace ShadeWork
