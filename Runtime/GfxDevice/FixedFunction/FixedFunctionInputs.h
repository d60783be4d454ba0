#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"

// The state of fixed-function materials, as a device keeps it. The initial values stand for unknown state, so assigning
// {} makes a device set everything again.

struct BuiltinShaderParamValues;

constexpr int kMaxTextureUnits = 32;
constexpr int kMaxFixedFunctionLights = 8; // materials use the first gGraphicsCaps.maxLights of them

struct TextureUnitState {
    Matrix4x4f matrix;
    Vector4f constantColor{-1, -1, -1, -1}; // read by the combiners
    uint32_t texture = ~0u;                 // OpenGL ES texture name; ~0 means unknown
    uint32_t colorCombiner = ~0u, alphaCombiner = ~0u;
    TextureDimension dimension = kTexDimNone;
    int texGen = -1; // TexGenMode; -1 means unknown
    bool identityMatrix = true;
    bool projected = false;                          // coordinates are divided by their last component
    bool needsPosition = false, needsNormal = false; // vertex channels that texGen reads
};

/// What generated programs read, and what BuildFixedFunctionState selects them by.
struct FixedFunctionInputs {
    bool lighting = false, separateSpecular = false;
    uint8_t colorMaterial = 255; // ColorMaterialMode; 255 means unknown
    Vector4f ambient{-1, -1, -1, -1}, diffuse{-1, -1, -1, -1}, specular{-1, -1, -1, -1}, emission{-1, -1, -1, -1};
    float shininess = -1;
    Vector4f color{-1, -1, -1, -1};
    int lightCount = 0;
    VertexLightType lightTypes[kMaxFixedFunctionLights] = {
        kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional,
        kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional};

    uint8_t alphaFunction = 255; // CompareFunction; 255 means unknown
    float alphaReference = -1;

    TextureUnitState units[kMaxTextureUnits];
    int stageCount = 0;                        // how many units are in use
    uint32_t positionMask = 0, normalMask = 0; // bit i: the texGen of unit i reads positions or normals

    // Vertex buffers set these before each draw call.
    bool vertexColorPresent = true;
    PrimitiveTopology topology = kPrimitiveTriangles;

    void SetMaterial(const ColorRGBAf& ambientColor, const ColorRGBAf& diffuseColor, const ColorRGBAf& specularColor,
                     const ColorRGBAf& emissiveColor, float shininess01);
    void SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                             const Matrix4x4f& matrix);
    void RefreshTexGenMasks(int unit);
    /// Copies the material to the built-in values that programs read. Does nothing while lighting is off.
    void PublishMaterial(BuiltinShaderParamValues& values) const;
};

/// The inputs of the matrices that devices compute for each draw call.
struct InstanceTransforms {
    const Matrix4x4f &world, &worldView, &projection;
    NormalizationMode normalization;
    float inverseScale;
    const FixedFunctionInputs& fixedFunction;

    Matrix4x4f GetMatrix(int index) const; // index into kBuiltinInstanceMatrixNames
};
