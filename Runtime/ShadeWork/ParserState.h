#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"
#include "Runtime/GfxDevice/Properties/ShaderTags.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include "Runtime/ShadeWork/ParserChannelBindings.h"
#include <string>

namespace ShadeWork {
/// A literal, or 0 and the property that supplies the value. Enumerated settings are their numbers, as floats.
using ParserValue = FloatPropertyRef;
/// Four values, or four zeros and the property that supplies them all.
using ParserVectorValue = VectorPropertyRef;

template <class T> ParserValue Literal(T value) { return {float(value), {}}; }

/// What the render-state statements of a pass say. The defaults hold where the text says nothing. A new value joins one
/// of the lists in Runtime/Shaders/Passes/PassState.cpp too, or passes don't follow a property that supplies it.
struct RenderStateValues {
    ParserValue zTest = Literal(CompareFunction::LessEqual);
    ParserValue zWrite = Literal(true);
    ParserValue cullMode = Literal(CullMode::Back);
    ParserValue offsetFactor, offsetUnits;

    ParserValue alphaTestFunc = Literal(CompareFunction::Disabled);
    ParserValue alphaTestRef;
    ParserValue alphaToMask;
    ParserValue blendSrc = Literal(BlendMode::One), blendDst = Literal(BlendMode::Zero);
    ParserValue blendSrcAlpha = Literal(BlendMode::One), blendDstAlpha = Literal(BlendMode::Zero);
    ParserValue blendOp = Literal(BlendOp::Add), blendOpAlpha = Literal(BlendOp::Add);
    ParserValue colorMask = Literal(kWriteAll);

    ParserValue stencilRef;
    ParserValue stencilReadMask = Literal(255), stencilWriteMask = Literal(255);
    ParserValue stencilComp = Literal(CompareFunction::Always), stencilPass, stencilFail, stencilZFail;
    ParserValue stencilCompFront = stencilComp, stencilPassFront, stencilFailFront, stencilZFailFront;
    ParserValue stencilCompBack = stencilComp, stencilPassBack, stencilFailBack, stencilZFailBack;

    // Fixed-function lighting
    bool lighting = false;
    bool separateSpecular = false;
    ColorMaterialMode colorMaterial = kColorMaterialNone;
    ParserVectorValue constantColor = {{}, {}, {}, Literal(1), {}};
    ParserVectorValue diffuse = constantColor, ambient = constantColor;
    ParserVectorValue specular = constantColor, emission = constantColor;
    ParserValue shininess;

    // The parser's root state binds these four to the scene's fog properties.
    ParserValue fogStart, fogEnd, fogDensity;
    ParserVectorValue fogColor;
    FogMode fogMode = kFogUnknown; // kFogUnknown means the scene's mode
};

/// All that a Category, SubShader or Pass block inherits from the block around it.
struct ParserState : RenderStateValues {
    std::string name; // in upper case
    Tags tags;
    ParserChannelBindings channelBindings;
    int lod = 0;
    int gpuProgramID = -1;
};
} // namespace ShadeWork
