#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector4.h"

class GpuProgram;
class GpuProgramParameters;

// What both OpenGL ES devices remember: the values that materials without programs are drawn with, and what was last
// told to the library, so that nothing is told twice. Assigning {} forgets it all.

constexpr int kMaxTextureUnitsGLES = 32;
constexpr int kMaxLightsGLES = 8; // places for lights; materials use the first gGraphicsCaps.maxLights

struct TextureUnitGLES {
    Matrix4x4f matrix;
    Vector4f constantColor{-1, -1, -1, -1}; // of the combiner
    uint32_t texture = ~0u;                 // the library's name; ~0 when unknown
    uint32_t colorCombiner = ~0u, alphaCombiner = ~0u;
    TextureDimension dimension = kTexDimNone;
    int texGen = -1; // TexGenMode; -1 when unknown
    bool identityMatrix = true;
    bool projected = false;
    bool needsPosition = false, needsNormal = false; // for texGen
};

/// The inputs of the generated programs. See BuildFixedFunctionState.
struct FixedFunctionInputsGLES {
    bool lighting = false, separateSpecular = false;
    uint8_t colorMaterial = 255; // ColorMaterialMode; 255 when unknown
    Vector4f ambient{-1, -1, -1, -1}, diffuse{-1, -1, -1, -1}, specular{-1, -1, -1, -1}, emission{-1, -1, -1, -1};
    float shininess = -1;
    Vector4f color{-1, -1, -1, -1};
    Vector4f ambientLight;
    int lightCount = 0;
    VertexLightType lightTypes[kMaxLightsGLES] = {
        kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional,
        kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional, kVertexLightDirectional};

    uint8_t alphaFunction = 255; // CompareFunction; 255 when unknown
    float alphaReference = -1;

    TextureUnitGLES units[kMaxTextureUnitsGLES];
    int stageCount = 0;                        // of units in use
    uint32_t positionMask = 0, normalMask = 0; // units whose texGen needs them

    // Of the coming draw call; the vertex buffers write these.
    bool vertexColorPresent = true;
    int topology = 0; // 1 strips, 3 lines, 5 points, 0 all others
};

/// What the library was last told. -1 and the like stand for values that it can't have.
struct KnownStateGLES {
    const DeviceBlendState* blend = nullptr;
    const DeviceDepthState* depth = nullptr;
    const DeviceStencilState* stencil = nullptr;
    const DeviceRasterState* raster = nullptr;
    int stencilReference = -1;
    int colorMask = -1;
    int blending = -1;
    int blendFactors[4] = {-1, -1, -1, -1}; // source, destination, and both for alpha
    int blendEquations[2] = {-1, -1};       // colour, alpha
    int cullMode = -1;
    float polygonOffsetFactor = -1000, polygonOffsetUnits = -1000;
    int scissor = -1;
    bool userBackface = false, oddNegativeScale = false;
    int activeTextureUnit = -1;
    int program = -1;
};

struct DeviceStateGLES {
    Matrix4x4f worldMatrix, projectionMatrix;
    Matrix4x4f worldViewMatrix; // when neither of its sources is dirty
    enum DirtyMatrix : uint32_t { kWorldDirty = 1, kViewDirty = 2, kProjectionDirty = 4, kAllDirty = 7 };
    uint32_t dirtyMatrices = kAllDirty;
    NormalizationMode normalization = kNormalsKeep;

    FixedFunctionInputsGLES fixedFunction;
    KnownStateGLES known;
    RectInt viewport, scissorRect;

    // Null while materials without programs are drawn.
    GpuProgram* gpuProgram = nullptr;
    const GpuProgramParameters* parameters = nullptr;
    Vector<uint8_t, MemLabel::GfxDevice> parameterValues; // as PrepareValues wrote them
};

/// That of the device that runs; the device's constructor sets it, and its destructor clears it.
extern DeviceStateGLES* gDeviceStateGLES;
