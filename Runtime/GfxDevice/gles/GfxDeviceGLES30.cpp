#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/Buffers/GLES3VBO.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/GfxDevice/gles/Skinning/TransformFeedbackSkinningInfo.h"
#include "Runtime/GfxDevice/gles/Textures/FormatsGLES30.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include "Runtime/Screen/GlesContextGlue.h"

GfxDevice* CreateGfxDeviceGLES30() {
    if (!InitializeGLESContext()) return nullptr;
    gGraphicsCaps = {};
    InitGLES30Caps(gGraphicsCaps);
    return new GfxDeviceGLES30;
}

GfxDeviceGLES30::GfxDeviceGLES30() : GfxDeviceGLES(kGfxRendererOpenGLES30) {
    PrintToConsole("Creating OpenGL ES 3.0 graphics device\n");
    GetDataBufferPoolGLES30().ForgetAll(); // names from an earlier device's context
    InvalidateState();

    m_FirstColor.colorSurface = m_FirstColor.backBuffer = m_FirstDepth.backBuffer = true;
    m_FirstColor.glFormat = GetGLES3CurrentColorFormat();
    GLint samples = 0;
    gl.GetIntegerv(GL_SAMPLES, &samples);
    m_FirstColor.samples = std::max(samples, 1);
    SetBackBufferColorSurface(&m_FirstColor);
    SetBackBufferDepthSurface(&m_FirstDepth);
    TakeBoundFramebuffer();
}

GfxDeviceGLES30::~GfxDeviceGLES30() {
    m_DynamicVBO.Recreate(); // returns its buffers to the pool
    GetDataBufferPoolGLES30().Clear();
}

void GfxDeviceGLES30::InvalidateState() {
    GfxDeviceGLES::InvalidateState();
    if (m_Current) gl.BindFramebuffer(GL_FRAMEBUFFER, m_Current->name);
}

void GfxDeviceGLES30::SetViewport(const RectInt& rect) {
    if (rect == m_State.viewport) return;
    m_State.viewport = rect;
    gl.Viewport(rect.x, rect.y, rect.width, rect.height);
}

void GfxDeviceGLES30::SetScissorRect(const RectInt& rect) {
    if (IsScissorEnabled() && rect == m_State.scissorRect) return;
    if (m_State.known.scissor != 1) gl.Enable(GL_SCISSOR_TEST);
    m_State.known.scissor = 1;
    m_State.scissorRect = rect;
    gl.Scissor(rect.x, rect.y, rect.width, rect.height);
}

void GfxDeviceGLES30::SetTexture(ShaderStage, int unit, int, TextureID texture, TextureDimension dimension, float) {
    BindTexture(unit, dimension, GLuint(FindNativeTexture(texture))); // 0 samples as black: nothing was uploaded yet
}

void GfxDeviceGLES30::UploadTexture3D(TextureID texture, const uint8_t* data, int, int width, int height, int depth,
                                      TextureFormat format, int mipCount, uint32_t) {
    UploadTexture3DGLES(texture, data, width, height, depth, format, mipCount);
}

void GfxDeviceGLES30::DeleteTexture(TextureID texture) {
    const bool isThere = FindNativeTexture(texture);
    GfxDeviceGLES::DeleteTexture(texture);
    if (!isThere || !gGraphicsCaps.isMaliEmulator) return;
    GLuint unused; // takes the freed name: the emulator mixes textures up when a name is reused at once
    gl.GenTextures(1, &unused);
}

// Drawing

VBO* GfxDeviceGLES30::CreateVBO() {
    auto* buffer = new GLES3VBO;
    RegisterVBO(buffer);
    return buffer;
}

GPUSkinningInfo* GfxDeviceGLES30::CreateGPUSkinningInfo() {
    return gGraphicsCaps.hasTransformFeedbackSkinning ? new TransformFeedbackSkinningInfo(m_Skinning) : nullptr;
}

void GfxDeviceGLES30::DrawImmediate(std::span<const ImmediateVertexGLES> vertices, PrimitiveTopology topology) {
    if (vertices.size() <= 4) return GfxDeviceGLES::DrawImmediate(vertices, topology); // not worth a buffer
    const int size = int(vertices.size_bytes());
    PooledBufferGLES30 buffer = GetDataBufferPoolGLES30().AcquireBuffer(size, kDataBufferDynamicVertex);
    buffer->Update(0, size, vertices.data());
    DrawImmediateFrom(buffer->GetName(), 0, int(vertices.size()), topology);
    buffer->RecordUse();
}

// Frames

void GfxDeviceGLES30::BeginFrame() {
    m_InsideFrame = true;
    if (!gGraphicsCaps.clearBackBufferAtFrameStart) return;
    BindFramebuffer(GetBackBuffer());
    if (IsScissorEnabled()) gl.Disable(GL_SCISSOR_TEST);
    Clear(kClearAll, {0, 0, 0, 1}, 1, 0);
    if (IsScissorEnabled()) gl.Enable(GL_SCISSOR_TEST);
}

void GfxDeviceGLES30::EndFrame() {
    if (m_Current == &GetBackBuffer()) { // the shell needs only its colours
        constexpr GLenum kDepth = GL_DEPTH_ATTACHMENT;
        gl.InvalidateFramebuffer(GL_FRAMEBUFFER, 1, &kDepth);
    }
    GetDataBufferPoolGLES30().AdvanceFrame();
    m_InsideFrame = false;
}

/// All names of the old context are forgotten before the first new one is made: they may be the same numbers.
void GfxDeviceGLES30::RecreateResourcesAfterContextLoss() {
    EraseAllNativeTextures();
    GetDataBufferPoolGLES30().ForgetAll();
    m_QuadIndices.Forget();
    m_Skinning.ForgetAll();
    m_Framebuffers.ForgetAll();
    m_Surfaces.ForEach([](RenderSurfaceGLES30& surface) { surface.MarkLost(); });
    m_FixedFunctionPrograms.ForgetAll();
    GlslGpuProgramGLES::ForgetAll();
    m_ConstantBuffers.ForgetAll();
    TakeBoundFramebuffer();
    InvalidateState();

    RecreateAllVBOs();
    m_DynamicVBO.Recreate();
    RecreateGraphicsResources(kAllGraphicsResources);
    InvalidateState();
}
