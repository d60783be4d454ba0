#pragma once
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"

class GpuProgram;
class GpuProgramParameters;

// What both OpenGL ES devices remember: the values that materials without programs are drawn with, and what was last
// told to the library, so that nothing is told twice. Assigning {} forgets it all.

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

    FixedFunctionInputs fixedFunction;
    KnownStateGLES known;
    RectInt viewport, scissorRect;

    // Null while materials without programs are drawn.
    GpuProgram* gpuProgram = nullptr;
    const GpuProgramParameters* parameters = nullptr;
    Vector<uint8_t, MemLabel::GfxDevice> parameterValues; // as PrepareValues wrote them
};

/// That of the device that runs; the device's constructor sets it, and its destructor clears it.
extern DeviceStateGLES* gDeviceStateGLES;
