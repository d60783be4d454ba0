#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES.h"
#include "Runtime/GfxDevice/gles/State/TranslationGLES.h"

// Blending, alpha test, culling, depth, stencil and scissor.

static void SetEnabled(GLenum capability, bool on) { (on ? gl.Enable : gl.Disable)(capability); }

void GfxDeviceGLES::SetColorMask(int mask) {
    if (mask == m_State.known.colorMask) return;
    gl.ColorMask(bool(mask & kWriteRed), bool(mask & kWriteGreen), bool(mask & kWriteBlue), bool(mask & kWriteAlpha));
    m_State.known.colorMask = mask;
}

static void SetBlendFactors(const GfxBlendState& state, KnownStateGLES& known) {
    const std::array factors = {ToGL(state.srcBlend), ToGL(state.dstBlend), ToGL(state.srcBlendAlpha),
                                ToGL(state.dstBlendAlpha)};
    if (factors == known.blendFactors) return;
    gl.BlendFuncSeparate(factors[0], factors[1], factors[2], factors[3]);
    known.blendFactors = factors;
}

/// Ignores equations that the driver lacks.
static void SetBlendEquations(const GfxBlendState& state, KnownStateGLES& known) {
    const BlendOp last = gGraphicsCaps.hasBlendMinMax ? BlendOp::Max : BlendOp::ReverseSubtract;
    if (std::max(state.blendOp, state.blendOpAlpha) > last) return;
    const std::array equations = {ToGL(state.blendOp), ToGL(state.blendOpAlpha)};
    if (equations == known.blendEquations) return;
    gl.BlendEquationSeparate(equations[0], equations[1]);
    known.blendEquations = equations;
}

void GfxDeviceGLES::SetBlending(const GfxBlendState& state) {
    KnownStateGLES& known = m_State.known;
    const bool isBlending = state.IsBlending();
    if (isBlending) {
        SetBlendFactors(state, known);
        SetBlendEquations(state, known);
    }
    if (known.blending != isBlending) SetEnabled(GL_BLEND, isBlending);
    known.blending = isBlending;
}

void GfxDeviceGLES::SetAlphaTest(CompareFunction function, float reference) {
    FixedFunctionInputs& known = m_State.fixedFunction;
    // Some GPUs draw much slower with an alpha test, and pixels of so little alpha are next to invisible anyway.
    if (function == CompareFunction::Greater && reference <= 0.01f && gGraphicsCaps.skipAlphaTestAtZero)
        function = CompareFunction::Disabled;
    bool changed = known.alphaFunction != uint8_t(function) || known.alphaReference != reference;
    known.alphaFunction = uint8_t(function);
    known.alphaReference = reference;
    if (!changed || !gGraphicsCaps.hasAlphaTestQCOM) return; // without the extension, shaders do the test

    if (function != CompareFunction::Disabled) gl.AlphaFuncQCOM(ToGL(function), reference);
    SetEnabled(GL_ALPHA_TEST_QCOM, function != CompareFunction::Disabled);
}

void GfxDeviceGLES::SetBlendState(const DeviceBlendState* state, float alphaRef) {
    if (state == m_State.known.blend && alphaRef == m_State.fixedFunction.alphaReference) return;
    m_State.known.blend = state;
    if (!state) return;

    int mask = state->description.renderTargetWriteMask;
    if (!HasTargetColor())
        mask = 0;
    else if (gGraphicsCaps.disableColorMaskWithBlend && mask && state->description.IsBlending() &&
             IsTargetMultisampled())
        mask = kWriteAll;
    SetColorMask(mask);
    SetBlending(state->description);
    SetAlphaTest(state->description.alphaTest, alphaRef);
}

void GfxDeviceGLES::SetRasterState(const DeviceRasterState* state) {
    KnownStateGLES& known = m_State.known;
    known.raster = state;
    if (!state) return;

    const GfxRasterState& wanted = state->description;
    if (known.cullMode != int(wanted.cullMode)) {
        bool isCulling = wanted.cullMode != CullMode::Off;
        if (isCulling) gl.CullFace(wanted.cullMode == CullMode::Front ? GL_FRONT : GL_BACK);
        if (known.cullMode <= int(CullMode::Off) || !isCulling) SetEnabled(GL_CULL_FACE, isCulling);
        known.cullMode = int(wanted.cullMode);
    }
    if (known.polygonOffsetFactor != wanted.slopeScaledDepthBias || known.polygonOffsetUnits != wanted.depthBias) {
        gl.PolygonOffset(wanted.slopeScaledDepthBias, wanted.depthBias);
        SetEnabled(GL_POLYGON_OFFSET_FILL, wanted.slopeScaledDepthBias != 0 || wanted.depthBias != 0);
        known.polygonOffsetFactor = wanted.slopeScaledDepthBias;
        known.polygonOffsetUnits = wanted.depthBias;
    }
}

void GfxDeviceGLES::SetDepthState(const DeviceDepthState* state) {
    const DeviceDepthState* previous = m_State.known.depth; // null when unknown
    if (!state || state == previous) return;
    m_State.known.depth = state;

    const GfxDepthState& wanted = state->description;
    if (!previous || previous->description.depthFunc != wanted.depthFunc) {
        bool isOn = wanted.depthFunc != CompareFunction::Disabled;
        if (!previous || !isOn || previous->description.depthFunc == CompareFunction::Disabled)
            SetEnabled(GL_DEPTH_TEST, isOn);
        if (isOn) gl.DepthFunc(ToGL(wanted.depthFunc));
    }
    if (!previous || previous->description.depthWrite != wanted.depthWrite) gl.DepthMask(wanted.depthWrite);
}

void GfxDeviceGLES::SetStencilState(const DeviceStencilState* state, int stencilRef) {
    KnownStateGLES& known = m_State.known;
    if (state == known.stencil && stencilRef == known.stencilReference) return;
    const DeviceStencilState* previous = known.stencil; // null when unknown
    known.stencil = state;
    known.stencilReference = stencilRef;
    if (!state) return;

    const GfxStencilState& wanted = state->description;
    if (!previous || previous->description.stencilEnable != wanted.stencilEnable)
        SetEnabled(GL_STENCIL_TEST, wanted.stencilEnable);
    GLenum front = ToGL(wanted.stencilFuncFront);
    const GLenum frontOps[] = {ToGL(wanted.stencilFailOpFront), ToGL(wanted.stencilZFailOpFront),
                               ToGL(wanted.stencilPassOpFront)};
    if (gGraphicsCaps.hasTwoSidedStencil) {
        gl.StencilFuncSeparate(GL_FRONT, front, stencilRef, wanted.readMask);
        gl.StencilOpSeparate(GL_FRONT, frontOps[0], frontOps[1], frontOps[2]);
        gl.StencilFuncSeparate(GL_BACK, ToGL(wanted.stencilFuncBack), stencilRef, wanted.readMask);
        gl.StencilOpSeparate(GL_BACK, ToGL(wanted.stencilFailOpBack), ToGL(wanted.stencilZFailOpBack),
                             ToGL(wanted.stencilPassOpBack));
    } else {
        gl.StencilFunc(front, stencilRef, wanted.readMask);
        gl.StencilOp(frontOps[0], frontOps[1], frontOps[2]);
    }
    gl.StencilMask(wanted.writeMask);
}

void GfxDeviceGLES::Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) {
    GLbitfield bits = 0;
    if (clearFlags & kClearColor && HasTargetColor()) {
        if (m_State.known.colorMask != kWriteAll) ForgetBlendState();
        SetColorMask(kWriteAll);
        gl.ClearColor(color.r, color.g, color.b, color.a);
        bits |= GL_COLOR_BUFFER_BIT;
    }
    if (clearFlags & kClearDepth) {
        SetDepthState(CreateDepthState({true, CompareFunction::Disabled}));
        gl.ClearDepthf(depth);
        bits |= GL_DEPTH_BUFFER_BIT;
    }
    if (clearFlags & kClearStencil) {
        m_State.known.stencil = nullptr;
        m_State.known.stencilReference = -1;
        gl.Disable(GL_STENCIL_TEST);
        gl.StencilMask(0xFF);
        gl.ClearStencil(stencil);
        bits |= GL_STENCIL_BUFFER_BIT;
    }
    gl.Clear(bits);
}

// An odd number of negative scales reverses the winding order of triangles, and so does the user's backface mode.
void GfxDeviceGLES::SetFrontFace(bool userBackface, bool oddNegativeScale) {
    KnownStateGLES& known = m_State.known;
    if (userBackface == known.userBackface && oddNegativeScale == known.oddNegativeScale) return;
    known.userBackface = userBackface;
    known.oddNegativeScale = oddNegativeScale;
    gl.FrontFace(userBackface == oddNegativeScale ? GL_CW : GL_CCW);
}
void GfxDeviceGLES::SetUserBackfaceMode(bool flipped) { SetFrontFace(flipped, m_State.known.oddNegativeScale); }
void GfxDeviceGLES::SetNormalizationBackface(NormalizationMode mode, bool backface) {
    m_State.normalization = mode;
    SetFrontFace(m_State.known.userBackface, backface);
}

void GfxDeviceGLES::DisableScissor() {
    if (m_State.known.scissor) gl.Disable(GL_SCISSOR_TEST); // also when the state is unknown
    m_State.known.scissor = 0;
}
