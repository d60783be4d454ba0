#pragma once
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"
#include <array>

class GpuProgram;
class GpuProgramParameters;

// State that both OpenGL ES devices cache: fixed-function values, and the GL state as last set, so that redundant calls
// are skipped. Assigning {} marks GL state as unknown.

/// GL state as last set. The initial values are impossible ones, which mean unknown.
struct KnownStateGLES {
    const DeviceBlendState* blend = nullptr;
    const DeviceDepthState* depth = nullptr;
    const DeviceStencilState* stencil = nullptr;
    const DeviceRasterState* raster = nullptr;
    int stencilReference = -1;
    int colorMask = -1;
    int blending = -1;
    std::array<uint32_t, 4> blendFactors = {~0u, ~0u, ~0u, ~0u}; // source, destination, source alpha, destination alpha
    std::array<uint32_t, 2> blendEquations = {~0u, ~0u};         // colour, alpha
    int cullMode = -1;
    float polygonOffsetFactor = -1000, polygonOffsetUnits = -1000;
    int scissor = -1;
    bool userBackface = false, oddNegativeScale = false;
    int activeTextureUnit = -1;
    int program = -1;
};

struct DeviceStateGLES {
    Matrix4x4f worldMatrix, projectionMatrix;
    Matrix4x4f worldViewMatrix;      // read it through UpdateWorldView
    bool isWorldViewCurrent = false; // false when the world or view matrix has changed
    NormalizationMode normalization = kNormalsKeep;

    FixedFunctionInputs fixedFunction;
    KnownStateGLES known;
    RectInt viewport, scissorRect;

    // The shader's program; null while fixed-function materials are drawn.
    GpuProgram* gpuProgram = nullptr;
    const GpuProgramParameters* parameters = nullptr;
    Vector<uint8_t, MemLabel::GfxDevice> parameterValues; // as PrepareValues wrote them

    const Matrix4x4f& UpdateWorldView(const Matrix4x4f& viewMatrix);
};

/// The state of the one OpenGL ES device, from its constructor to its destructor; null without one.
extern DeviceStateGLES* gDeviceStateGLES;
