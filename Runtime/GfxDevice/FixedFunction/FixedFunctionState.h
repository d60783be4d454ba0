#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/RenderStates.h"

struct FixedFunctionInputs;

constexpr int kMaxFixedFunctionStages = 8;

/// What decides how a material without programs is drawn: for each of these there is a generated program. The values
/// that such a program reads are not part of it.
struct FixedFunctionState {
    uint32_t colorCombiners[kMaxFixedFunctionStages]; // see TextureCombiner.h
    uint32_t alphaCombiners[kMaxFixedFunctionStages];
    int32_t texGenModes[kMaxFixedFunctionStages];
    uint32_t lightTypes;         // four bits a light
    uint32_t textureMatrixModes; // two bits a stage: has a matrix; coordinates are divided by w
    uint16_t flags;
    uint8_t cubeMask; // stages with a cube map
    uint8_t stageCount;
    uint8_t lightCount;
    int8_t fogMode;
    uint8_t alphaFunc; // CompareFunction of the test in the program; 0 for none

    enum Flags : uint16_t {
        kLighting = 1,
        kSeparateSpecular = 2,
        kDirectionalLightsOnly = 4,
        kPointSize = 8,
        kConstantColor = 16, // vertices have none
        kColorIsAmbientAndDiffuse = 32,
        kColorIsEmission = 64,
        kHasNormals = 256, // only the Metal device tells
    };
    bool Has(Flags flag) const { return flags & flag; }
    bool IsCube(int stage) const { return cubeMask >> stage & 1; }
    bool HasTextureMatrix(int stage) const { return textureMatrixModes >> (2 * stage) & 1; }
    bool IsProjected(int stage) const { return textureMatrixModes >> (2 * stage) & 2; }
    int GetLightType(int light) const { return int(lightTypes >> (4 * light) & 15); }
    bool HasAlphaTest() const;
    bool NeedsEyePosition() const;
    bool UsesTexGen(TexGenMode mode) const;
};

FixedFunctionState BuildFixedFunctionState(const FixedFunctionInputs& inputs, FogMode fogMode);

// States that are equal under one of these orders share a vertex shader, a fragment shader or a whole program.
struct FixedFunctionVertexKeyLess {
    bool operator()(const FixedFunctionState& a, const FixedFunctionState& b) const;
};
struct FixedFunctionFragmentKeyLess {
    bool operator()(const FixedFunctionState& a, const FixedFunctionState& b) const;
};
struct FixedFunctionProgramKeyLess {
    bool operator()(const FixedFunctionState& a, const FixedFunctionState& b) const;
};
