#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include <cstdint>

// Enumerations and small structures of the graphics device. The numbers are also used in stored files, shaders and
// scripts.

/// The graphics library of a device. Shaders contain a program text for each.
enum GfxRenderer : int {
    kGfxRendererNone = 4, // shaders in every dialect load, and nothing is drawn
    kGfxRendererOpenGLES20 = 8,
    kGfxRendererOpenGLES30 = 11,
    kGfxRendererMetal = 16,
};

/// Handles that a device gives out. They are never reused.
enum class TextureID : uint64_t { None = 0 };
enum class GfxBufferID : uint64_t { None = 0 };

/// The graphics library's own handle of a texture: a name in OpenGL, a pointer to an object in Metal.
using NativeTexture = uintptr_t;

enum TextureDimension : int {
    kTexDimNone,
    kTexDim1D, // no texture has it
    kTexDim2D,
    kTexDim3D,
    kTexDimCube,
    kTexDimAny, // for shader properties that accept all of these
};

enum TextureFilterMode : int { kTexFilterPoint, kTexFilterBilinear, kTexFilterTrilinear };
enum TextureWrapMode : int { kTexWrapRepeat, kTexWrapClamp };
enum TextureFormat : int; // Runtime/Textures

/// Texture-coordinate generation of fixed-function materials.
enum TexGenMode : int {
    kTexGenNone, // the mesh's own coordinates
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
    kPrimitiveQuads, // drawn as two triangles each
    kPrimitiveLines,
    kPrimitiveLineStrip,
    kPrimitivePoints,
};
int GetPrimitiveCount(int indexCount, PrimitiveTopology topology); // a quad counts as two

enum ClearFlags : uint32_t { kClearColor = 1, kClearDepth = 2, kClearStencil = 4, kClearAll = 7 };

/// How a world matrix changes the length of normals and the winding of triangles.
enum NormalizationMode : int { kNormalsKeep, kNormalsNormalize, kNormalsRescale };
enum TransformType : int {
    kNoScaleTransform = kNormalsKeep,
    kUniformScaleTransform = kNormalsNormalize,
    kNonUniformScaleTransform = kNormalsRescale,
    kNormalizationMask = 3,
    kOddNegativeScaleTransform = 4, // a flag: the matrix mirrors, which reverses the winding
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
    Vector3f position; // for directional lights, the direction in which they shine
    Vector3f spotDirection;
    ColorRGBAf color;
    float range = 0, quadraticAttenuation = 0;
    float spotAngle = 0; // the whole cone, in degrees; 0 or less unless it is a spot light
    VertexLightType type = kVertexLightDirectional;
};
