#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include <cstdint>

// The small values that pass through the graphics device. Stored files, shaders and scripts know the numbers.

/// Which graphics library runs. Shaders carry one text for each.
enum GfxRenderer : int {
    kGfxRendererNone = 4, // builds and loads everything, draws nothing
    kGfxRendererOpenGLES20 = 8,
    kGfxRendererOpenGLES30 = 11,
    kGfxRendererMetal = 16,
};

/// Handles. The device gives them out, and never the same one twice.
enum class TextureID : uint64_t { None = 0 };
enum class GfxBufferID : uint64_t { None = 0 };

/// What the graphics library calls a texture: a name on OpenGL, a pointer to an object on Metal.
using NativeTexture = uintptr_t;

enum TextureDimension : int {
    kTexDimNone,
    kTexDim1D, // nobody makes these
    kTexDim2D,
    kTexDim3D,
    kTexDimCube,
    kTexDimAny, // of a shader's property: takes them all
};

enum TextureFilterMode : int { kTexFilterPoint, kTexFilterBilinear, kTexFilterTrilinear };
enum TextureWrapMode : int { kTexWrapRepeat, kTexWrapClamp };
enum TextureFormat : int; // Runtime/Textures

/// Where texture coordinates come from when no program says so.
enum TexGenMode : int {
    kTexGenNone, // the mesh
    kTexGenSphereMap,
    kTexGenObjectLinear,
    kTexGenEyeLinear,
    kTexGenCubeReflect,
    kTexGenCubeNormal,
};
constexpr bool NeedsPosition(TexGenMode mode) { return mode == kTexGenObjectLinear || mode == kTexGenEyeLinear; }
constexpr bool NeedsNormal(TexGenMode mode) {
    return mode == kTexGenSphereMap || mode == kTexGenCubeReflect || mode == kTexGenCubeNormal;
}

enum ShaderStage : int { kShaderStageNone, kShaderStageVertex, kShaderStageFragment, kShaderStageCount = 6 };

enum PrimitiveTopology : int {
    kPrimitiveTriangles,
    kPrimitiveTriangleStrip,
    kPrimitiveQuads, // two triangles each
    kPrimitiveLines,
    kPrimitiveLineStrip,
    kPrimitivePoints,
};
int GetPrimitiveCount(int indexCount, PrimitiveTopology topology); // a quad counts as two

enum ClearFlags : uint32_t { kClearColor = 1, kClearDepth = 2, kClearStencil = 4, kClearAll = 7 };

/// What a world matrix does to normals and to the order of a triangle's corners.
enum NormalizationMode : int { kNormalsKeep, kNormalsNormalize, kNormalsRescale };
enum TransformType : int {
    kNoScaleTransform = kNormalsKeep,
    kUniformScaleTransform = kNormalsNormalize,
    kNonUniformScaleTransform = kNormalsRescale,
    kNormalizationMask = 3,
    kOddNegativeScaleTransform = 4, // a flag: mirrored, so triangles turn the other way
};

enum ColorMaterialMode : int { kColorMaterialNone, kColorMaterialEmission, kColorMaterialAmbientAndDiffuse };

enum FogMode : int { kFogUnknown = -1, kFogDisabled, kFogLinear, kFogExp, kFogExp2, kFogModeCount };
struct GfxFogParams {
    FogMode mode = kFogDisabled;
    ColorRGBAf color;
    float density = 0, start = 0, end = 0;
};

enum VertexLightType : int { kVertexLightSpot, kVertexLightDirectional, kVertexLightPoint };
struct GfxVertexLight {
    Vector3f position; // of a directional light: where it shines to
    Vector3f spotDirection;
    ColorRGBAf color;
    float range = 0, quadraticAttenuation = 0;
    float spotAngle = 0; // degrees; 0 for lights that are no spots
    VertexLightType type = kVertexLightDirectional;
};
