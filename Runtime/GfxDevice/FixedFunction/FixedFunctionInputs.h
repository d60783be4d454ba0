#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"

// The values that materials without programs are drawn with, as a device keeps them. Assigning {} forgets them.

struct BuiltinShaderParamValues;

constexpr int kMaxTextureUnits = 32;
constexpr int kMaxFixedFunctionLights = 8; // places for lights; materials use the first gGraphicsCaps.maxLights

struct TextureUnitState {
    Matrix4x4f matrix;
    Vector4f constantColor{-1, -1, -1, -1}; // of the combiner
    uint32_t texture = ~0u;                 // its name in OpenGL ES; ~0 when unknown
    uint32_t colorCombiner = ~0u, alphaCombiner = ~0u;
    TextureDimension dimension = kTexDimNone;
    int texGen = -1; // TexGenMode; -1 when unknown
    bool identityMatrix = true;
    bool projected = false;
    bool needsPosition = false, needsNormal = false; // for texGen
};

/// The inputs of the generated programs. See BuildFixedFunctionState.
struct FixedFunctionInputs {
    bool lighting = false, separateSpecular = false;
    uint8_t colorMaterial = 255; // ColorMaterialMode; 255 when unknown
    Vector4f ambient{-1, -1, -1, -1}, diffuse{-1, -1, -1, -1}, specular{-1, -1, -1, -1}, emission{-1, -1, -1, -1};
    float shininess = -1;
    Vector4f color{-1, -1, -1, -1};
    int lightCount = 0;
    VertexLightType lightTypes[kMaxFixedFunctionLights] = {
        kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional,
        kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional};

    uint8_t alphaFunction = 255; // CompareFunction; 255 when unknown
    float alphaReference = -1;

    TextureUnitState units[kMaxTextureUnits];
    int stageCount = 0;                        // of units in use
    uint32_t positionMask = 0, normalMask = 0; // units whose texGen needs them

    // Of the coming draw call; the vertex buffers write these.
    bool vertexColorPresent = true;
    int topology = 0; // 1 strips, 3 lines, 5 points, 0 all others

    void SetMaterial(const ColorRGBAf& ambientColor, const ColorRGBAf& diffuseColor, const ColorRGBAf& specularColor,
                     const ColorRGBAf& emissiveColor, float shininess01);
    void SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                             const Matrix4x4f& matrix);
    void RefreshTexGenMasks(int unit);
    /// Copies the material to where programs read it, while lighting is on.
    void PublishMaterial(BuiltinShaderParamValues& values) const;
};

/// What the matrices that a device works out for each draw call are made of.
struct InstanceTransforms {
    const Matrix4x4f &world, &worldView, &projection;
    NormalizationMode normalization;
    float inverseScale;
    const FixedFunctionInputs& fixedFunction;

    Matrix4x4f GetMatrix(int index) const; // of kBuiltinInstanceMatrixNames
};
