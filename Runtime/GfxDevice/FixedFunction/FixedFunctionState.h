#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/RenderStates.h"

struct FixedFunctionInputs;

constexpr int kMaxFixedFunctionStages = 8;

/// The key of a generated program: everything about a fixed-function material that changes the program's text, but none
/// of the values that the program reads.
struct FixedFunctionState {
    uint32_t colorCombiners[kMaxFixedFunctionStages]; // see TextureCombiner.h
    uint32_t alphaCombiners[kMaxFixedFunctionStages];
    int32_t texGenModes[kMaxFixedFunctionStages];
    uint32_t lightTypes;         // four bits for each light: its VertexLightType
    uint32_t textureMatrixModes; // two bits for each stage: 1 if it has a matrix, 2 if coordinates are divided by w
    uint16_t flags;
    uint8_t cubeMask; // bit i: stage i has a cube map
    uint8_t stageCount;
    uint8_t lightCount;
    int8_t fogMode;
    uint8_t alphaFunc; // CompareFunction of an alpha test in the program; 0 means none

    enum Flags : uint16_t {
        kLighting = 1,
        kSeparateSpecular = 2,
        kDirectionalLightsOnly = 4,
        kPointSize = 8,
        kConstantColor = 16, // vertices have no colours
        kColorIsAmbientAndDiffuse = 32,
        kColorIsEmission = 64,
        kHasNormals = 256, // set by the Metal device only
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

// Orders for maps of vertex shaders, fragment shaders and whole programs. States that compare equal share one.
struct FixedFunctionVertexKeyLess {
    bool operator()(const FixedFunctionState& a, const FixedFunctionState& b) const;
};
struct FixedFunctionFragmentKeyLess {
    bool operator()(const FixedFunctionState& a, const FixedFunctionState& b) const;
};
struct FixedFunctionProgramKeyLess {
    bool operator()(const FixedFunctionState& a, const FixedFunctionState& b) const;
};
