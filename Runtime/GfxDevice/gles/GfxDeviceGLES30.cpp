#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Runtime/GfxDevice/gles/FormatsGLES30.h"
#include "Runtime/GfxDevice/gles/GLES3VBO.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/GfxDevice/gles/Programs/BeforeDrawCallGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/GfxDevice/gles/Skinning/TransformFeedbackSkinningInfo.h"
#include "Runtime/GfxDevice/gles/TextureUploadGLES.h"
#include "Runtime/GfxDevice/gles/VertexAttributesGLES.h"
#include "Runtime/Screen/GlesContextGlue.h"
#include "Runtime/Shaders/CompiledPassProgram.h"
#include <cstddef>

GfxDevice* CreateGfxDeviceGLES30() {
    if (!InitializeGLESContext()) return nullptr;
    InitGLES30Caps(gGraphicsCaps);
    return new GfxDeviceGLES30;
}

GfxDeviceGLES30::GfxDeviceGLES30() : GfxDeviceGLES(kGfxRendererOpenGLES30) {
    PrintToConsole("Creating OpenGL ES 3.0 graphics device\n");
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
    m_DynamicVBO.Recreate(); // gives its buffers back
    GetDataBufferPoolGLES30().Clear();
}

void GfxDeviceGLES30::SetViewport(const RectInt& rect) {
    m_State.viewport = rect;
    gl.Viewport(rect.x, rect.y, rect.width, rect.height);
}

void GfxDeviceGLES30::SetScissorRect(const RectInt& rect) {
    if (m_State.known.scissor != 1) gl.Enable(GL_SCISSOR_TEST);
    m_State.known.scissor = 1;
    m_State.scissorRect = rect;
    gl.Scissor(rect.x, rect.y, rect.width, rect.height);
}

void GfxDeviceGLES30::SetTexture(ShaderStage, int unit, int, TextureID texture, TextureDimension dimension, float) {
    if (auto name = GLuint(FindNativeTexture(texture))) BindTexture(unit, dimension, name);
}

void GfxDeviceGLES30::UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int,
                                      int width, int height, TextureFormat format, int mipCount, uint32_t,
                                      int skipMipLevels, int, int colorSpace) {
    UploadTexture2DGLES(texture, dimension, data, width, height, format, mipCount, skipMipLevels, colorSpace);
}
void GfxDeviceGLES30::UploadTextureSubData2D(TextureID texture, const uint8_t* data, int, int mipLevel, int x, int y,
                                             int width, int height, TextureFormat format, int colorSpace) {
    UploadTextureSubData2DGLES(texture, data, mipLevel, x, y, width, height, format, colorSpace);
}
void GfxDeviceGLES30::UploadTextureCube(TextureID texture, const uint8_t* data, int, int faceDataSize, int size,
                                        TextureFormat format, int mipCount, uint32_t, int colorSpace) {
    UploadTextureCubeGLES(texture, data, faceDataSize, size, format, mipCount, colorSpace);
}
void GfxDeviceGLES30::UploadTexture3D(TextureID texture, const uint8_t* data, int, int width, int height, int depth,
                                      TextureFormat format, int mipCount, uint32_t) {
    UploadTexture3DGLES(texture, data, width, height, depth, format, mipCount);
}

void GfxDeviceGLES30::DeleteTexture(TextureID texture) {
    const bool isThere = FindNativeTexture(texture);
    GfxDeviceGLES::DeleteTexture(texture);
    if (!isThere || !gGraphicsCaps.isMaliEmulator) return;
    GLuint unused; // the emulator mixes textures up when a name comes back at once
    gl.GenTextures(1, &unused);
}

// Drawing

void GfxDeviceGLES30::BeforeDrawCall(bool) {
    BeforeDrawCallGLES({m_State,
                        m_BuiltinParamValues,
                        m_FogParams,
                        m_FixedFunctionPrograms,
                        &m_ConstantBuffers,
                        {m_MaterialProperties, m_MaterialPropertyValues}});
    m_MaterialProperties.clear();
    m_MaterialPropertyValues.clear();
}

void GfxDeviceGLES30::CreateShaderParameters(CompiledPassProgram* program, FogMode fogMode) {
    if (program->gpuProgram && program->gpuProgram->GetType() == kGpuProgramGLES)
        static_cast<GlslGpuProgramGLES*>(program->gpuProgram)
            ->PrepareFogVariant(std::max(fogMode, kFogDisabled), program->GetParameters(kFogDisabled));
}

VBO* GfxDeviceGLES30::CreateVBO() {
    auto* buffer = new GLES3VBO;
    RegisterVBO(buffer);
    return buffer;
}

GPUSkinningInfo* GfxDeviceGLES30::CreateGPUSkinningInfo() {
    return gGraphicsCaps.hasTransformFeedbackSkinning ? new TransformFeedbackSkinningInfo(m_Skinning) : nullptr;
}

void GfxDeviceGLES30::DrawImmediate(std::span<const ImmediateVertexGLES> vertices, PrimitiveTopology topology) {
    // A few vertices aren't worth a buffer.
    PooledBufferGLES30 buffer;
    if (vertices.size() > 4) {
        buffer = GetDataBufferPoolGLES30().AcquireBuffer(int(vertices.size_bytes()), kDataBufferDynamicVertex);
        buffer->Update(0, int(vertices.size_bytes()), vertices.data());
    }
    const uint32_t name = buffer ? buffer->GetName() : 0;
    const auto start = buffer ? 0 : reinterpret_cast<uintptr_t>(vertices.data());
    constexpr int kStride = sizeof(ImmediateVertexGLES);
    VertexAttributeGLES attributes[kVertexAttributeCount] = {
        {name, start + offsetof(ImmediateVertexGLES, position), kStride, GL_FLOAT, 3, false},
        {name, start + offsetof(ImmediateVertexGLES, color), kStride, GL_UNSIGNED_BYTE, 4, true},
        {name, start + offsetof(ImmediateVertexGLES, normal), kStride, GL_FLOAT, 3, false},
    };
    for (int i = 0; i < kImmediateTexCoordCount; ++i)
        attributes[kFirstTexCoordAttribute + i] = {
            name, start + offsetof(ImmediateVertexGLES, texCoords) + i * sizeof(Vector3f), kStride, GL_FLOAT, 3, false};
    SetVertexAttributesGLES(attributes);
    SetVertexColorPresent(true);

    const int count = int(vertices.size());
    if (topology == kPrimitiveQuads)
        DrawIndicesGLES(kPrimitiveTriangles, m_QuadIndices.Bind(count), nullptr, count, true);
    else
        DrawVerticesGLES(topology, count, true);
    if (buffer) buffer->RecordUse();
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
    if (m_Current == &GetBackBuffer()) { // only its colours are shown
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
