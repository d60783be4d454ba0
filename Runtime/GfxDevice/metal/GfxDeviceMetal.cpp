#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Platform/App/Device.h"
#include "Platform/Metal/Device.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/metal/Geometry/MetalVBO.h"
#include "Runtime/GfxDevice/metal/GraphicsCapsMetal.h"
#include "Runtime/GfxDevice/metal/Textures/PixelFormatsMTL.h"
#include "Runtime/Screen/DisplaySurfaceMTL.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Runtime/Screen/Shell.h"
#include <cassert>

constexpr size_t kScratchIndexBytes = 0x20000, kFogRecordBytes = 0x8000;

static GfxDeviceMetal* s_Device;

GfxDeviceMetal* GetMetalGfxDevice() { return s_Device; }

GfxDevice* CreateGfxDeviceMetal() {
    if (!IShell::installed) return nullptr;
    int width = 0, height = 0;
    IShell::installed->InitMainScreenRendering(width, height);
    PrintToConsole("Init: screen size %ix%i\n", width, height);
    NotifyRenderingSize(width, height);

    const std::shared_ptr<Mtl::Device> device = GetMetalDevice();
    if (!device) return nullptr;
    InitMetalDeviceCaps(gGraphicsCaps, *device);
    return new GfxDeviceMetal(device, GetMetalCommandQueue(),
                              App::IsVersionAtLeast(App::GetDevice().interfaceVersion, "8.1"));
}

GfxDeviceMetal::GfxDeviceMetal(std::shared_ptr<Mtl::Device> device, std::shared_ptr<Mtl::CommandQueue> queue,
                               bool isAtLeastVersion81)
    : m_Device(std::move(device)),
      m_Passes(std::move(queue)),
      m_Pipelines(!isAtLeastVersion81),
      m_Textures(m_Device),
      m_Quads(m_Device, m_Frames),
      m_Uniforms(m_Frames),
      m_ScratchIndices(m_Frames, kScratchIndexBytes),
      m_FogRecords(m_Frames, kFogRecordBytes, "FogConstantBuffer"),
      m_DynamicVBO(*this, m_Frames) {
    assert(!s_Device);
    s_Device = this;
    m_Renderer = kGfxRendererMetal;
    m_Device->onRefusal = [](const char* reason) { ReportError("Metal refuses a call: %s.", reason); };
    m_Device->decodePVRTC = DecodePVRTCForMetal;

    m_BackBufferColor.colorSurface = m_BackBufferColor.backBuffer = m_BackBufferDepth.backBuffer = true;
    GfxDevice::SetBackBufferColorSurface(&m_BackBufferColor);
    GfxDevice::SetBackBufferDepthSurface(&m_BackBufferDepth);
    const Vector4f ones(1, 1, 1, 1);
    m_DefaultAttributes = Mtl::Buffer::Create(&ones, sizeof ones);
    m_BuiltinParamValues.vectors[BuiltinVector("_glesFFColor")] = ones;
    m_FixedFunction.colorMaterial = kColorMaterialNone;
    InvalidateState();
}

GfxDeviceMetal::~GfxDeviceMetal() { s_Device = nullptr; }

void GfxDeviceMetal::InvalidateState() {
    m_ImmediateVertices.clear();
    m_ImmediateVertex = {};
    m_Blend = nullptr;
    m_Depth = nullptr;
    m_Stencil = nullptr;
    m_Raster = nullptr;
    m_StencilReference = -1;
    m_Programs = m_DrawingPrograms = {};
    std::fill_n(m_FixedFunction.units, kMaxFixedFunctionStages, TextureUnitState());
    m_FixedFunction.stageCount = 0;
    m_FixedFunction.positionMask = m_FixedFunction.normalMask = 0;
    m_Textures.UnbindAll();
    ForgetEncoderState();
}

// Frames

void GfxDeviceMetal::StartFrameMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth, int frameIndex) {
    assert(frameIndex > 0);
    m_Passes.SetRenderTargetMTL({}); // ends a pass that began between frames; the back buffer may change its size
    m_Passes.EnsureCommandBufferMTL();
    m_Passes.ForgetUntouched();
    SetBackBufferSurfacesMTL(color, depth);
    m_BackBufferColor.loadAction = m_BackBufferDepth.loadAction = RenderSurfaceMTL::kDontLoad;
    const RenderSurfaceHandle target = &m_BackBufferColor;
    SetRenderTargets(1, &target, &m_BackBufferDepth, 0, 0);
    OnFrameStarted(frameIndex);
}

void GfxDeviceMetal::OnFrameStarted(int frameIndex) {
    m_Frames.current = m_StartedFrame = frameIndex;
    m_Uniforms.StartFrame();
    m_ScratchIndices.SetFrame();
    m_FogRecords.SetFrame();
    m_DynamicVBO.SetFrame();
    m_Quads.StartFrame();
    InvalidateState(); // program values were in the last frame's buffer
}

std::shared_ptr<Mtl::CommandBuffer> GfxDeviceMetal::TakeCommandBufferMTL() {
    m_Frames.current = m_StartedFrame + 1; // draws between frames belong to the next one
    return m_Passes.TakeCommandBufferMTL();
}

void GfxDeviceMetal::BeginFrame() {
    if (m_BegunFrame != m_StartedFrame) {
        m_BegunFrame = m_StartedFrame;
        UlmarStartFrameRendering();
    }
    m_InsideFrame = true;
    m_Passes.EnsureCommandBufferMTL();
}

void GfxDeviceMetal::PresentFrame() {
    if (m_Passes.IsUntouched(m_BackBufferColor)) { // no camera has drawn
        m_Passes.SetRenderTargetMTL({.colors = {&m_BackBufferColor}, .depth = &m_BackBufferDepth, .colorCount = 1});
        m_Passes.EnsureRenderEncoderMTL();
    }
    m_Passes.ResolvePendingMipmapsMTL();
    InvalidateState();
    EnginePresentFrame();
}

// Render state

void GfxDeviceMetal::SetBlendState(const DeviceBlendState* state, float alphaRef) {
    m_Blend = state;
    m_BuiltinParamValues.vectors[BuiltinVector("_glesAlphaTestReference")] = {alphaRef, alphaRef, alphaRef, alphaRef};
}

void GfxDeviceMetal::SetStencilState(const DeviceStencilState* state, int stencilRef) {
    Change(m_Stencil, state, m_Sent.depthStencil);
    Change(m_StencilReference, stencilRef, m_Sent.depthStencil);
}

void GfxDeviceMetal::SetNormalizationBackface(NormalizationMode mode, bool backface) {
    m_Normalization = mode;
    Change(m_IsMirrored, backface, m_Sent.raster);
}

void GfxDeviceMetal::SetViewport(const RectInt& rect) {
    m_Viewport = rect;
    m_Passes.SetViewportMTL(rect);
}

void GfxDeviceMetal::SetScissorRect(const RectInt& rect) {
    m_ScissorRect = rect;
    m_Passes.SetScissorRectMTL(rect);
}

// Transforms

void GfxDeviceMetal::SetWorldMatrix(const Matrix4x4f& matrix) {
    m_World = matrix;
    m_IsWorldViewCurrent = false;
}

void GfxDeviceMetal::SetViewMatrix(const Matrix4x4f& matrix) {
    m_BuiltinParamValues.View() = matrix;
    m_BuiltinParamValues.ViewProjection() = m_BuiltinParamValues.Projection() * matrix;
    SetWorldMatrix({});
}

void GfxDeviceMetal::SetProjectionMatrix(const Matrix4x4f& matrix) {
    m_Projection = matrix;
    Matrix4x4f& adjusted = m_BuiltinParamValues.Projection();
    adjusted = matrix;
    AdjustProjectionForZeroToOneDepth(adjusted, false, m_InvertProjection);
    m_BuiltinParamValues.ViewProjection() = adjusted * m_BuiltinParamValues.View();
}

void GfxDeviceMetal::SetInvertProjectionMatrix(bool invert) {
    if (invert == m_InvertProjection) return;
    GfxDevice::SetInvertProjectionMatrix(invert);
    SetProjectionMatrix(m_Projection);
    m_Sent.raster = m_Sent.depthStencil = false;
}

const Matrix4x4f& GfxDeviceMetal::UpdateWorldView() {
    if (!m_IsWorldViewCurrent) m_WorldView = m_BuiltinParamValues.View() * m_World;
    m_IsWorldViewCurrent = true;
    return m_WorldView;
}

// Geometry

VBO* GfxDeviceMetal::CreateVBO() {
    auto* buffer = new MetalVBO(*this);
    RegisterVBO(buffer);
    return buffer;
}

void GfxDeviceMetal::DeleteVBO(VBO* buffer) {
    if (buffer) UnregisterVBO(buffer);
    delete buffer;
}
