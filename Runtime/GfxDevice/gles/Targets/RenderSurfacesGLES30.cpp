#include "Runtime/GfxDevice/gles/Targets/RenderSurfacesGLES30.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Textures/FormatsGLES30.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include <algorithm>

static int ClampFace(int cubeFace) { return std::clamp(cubeFace, 0, 5); }

RenderSurfaceGLES30::RenderSurfaceGLES30(Kind surfaceKind, uint32_t format, int surfaceWidth, int surfaceHeight,
                                         int sampleCount)
    : kind(surfaceKind),
      glFormat(format) {
    width = surfaceWidth;
    height = surfaceHeight;
    samples = sampleCount;
}

void RenderSurfaceGLES30::AttachColor(int index, int cubeFace) {
    Attach(GL_COLOR_ATTACHMENT0 + GLenum(index), cubeFace);
}
void RenderSurfaceGLES30::AttachDepth(int cubeFace) {
    Attach(GL_DEPTH_ATTACHMENT, cubeFace);
    if (HasStencilGLES30(glFormat)) Attach(GL_STENCIL_ATTACHMENT, cubeFace);
}

// Textures

static void AllocateImage(GLenum target, const RenderSurfaceGLES30& surface) {
    FormatAndTypeGLES pixels = GetGLES3FormatAndType(surface.glFormat);
    gl.TexImage2D(target, 0, GLint(surface.glFormat), surface.width, surface.height, 0, pixels.format, pixels.type,
                  nullptr);
}

RenderTexture2DGLES30::RenderTexture2DGLES30(TextureID texture, uint32_t format, int width, int height)
    : RenderSurfaceGLES30(kTexture2D, format, width, height, 1) {
    textureID = texture;
    BindTextureForUpload(texture, kTexDim2D);
    AllocateImage(GL_TEXTURE_2D, *this);
}
RenderTexture2DGLES30::~RenderTexture2DGLES30() { GetExecutingGfxDevice().DeleteTexture(textureID); }
void RenderTexture2DGLES30::Attach(uint32_t attachment, int) {
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, GLuint(FindNativeTexture(textureID)), 0);
}

RenderTextureCubeGLES30::RenderTextureCubeGLES30(TextureID texture, uint32_t format, int width, int height)
    : RenderSurfaceGLES30(kTextureCube, format, width, height, 1) {
    textureID = texture;
    BindTextureForUpload(texture, kTexDimCube);
    for (GLenum face = 0; face < 6; ++face) AllocateImage(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face, *this);
}
RenderTextureCubeGLES30::~RenderTextureCubeGLES30() { GetExecutingGfxDevice().DeleteTexture(textureID); }
void RenderTextureCubeGLES30::Attach(uint32_t attachment, int cubeFace) {
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, attachment, GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + ClampFace(cubeFace)),
                            GLuint(FindNativeTexture(textureID)), 0);
}

// Renderbuffers

RenderBufferGLES30::RenderBufferGLES30(uint32_t format, int width, int height, int samples)
    : RenderSurfaceGLES30(kRenderBuffer, format, width, height, samples) {
    gl.GenRenderbuffers(1, &m_RenderBuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, m_RenderBuffer);
    if (samples > 1)
        gl.RenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    else
        gl.RenderbufferStorage(GL_RENDERBUFFER, format, width, height);
}
RenderBufferGLES30::~RenderBufferGLES30() {
    if (m_RenderBuffer) gl.DeleteRenderbuffers(1, &m_RenderBuffer);
}
void RenderBufferGLES30::Attach(uint32_t attachment, int) {
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, m_RenderBuffer);
}

RenderBufferCubeGLES30::RenderBufferCubeGLES30(uint32_t format, int width, int height, int samples)
    : RenderSurfaceGLES30(kRenderBufferCube, format, width, height, samples) {
    for (auto& face : m_Faces) face.reset(new RenderBufferGLES30(format, width, height, samples));
}
void RenderBufferCubeGLES30::MarkLost() {
    for (auto& face : m_Faces) face->MarkLost();
}
void RenderBufferCubeGLES30::Attach(uint32_t attachment, int cubeFace) {
    m_Faces[ClampFace(cubeFace)]->Attach(attachment, 0);
}

// Surfaces of the shell

ShellSurfaceGLES30::ShellSurfaceGLES30() : RenderSurfaceGLES30(kNoStorage, 0, 0, 0, 1) {
    textureID = GetExecutingGfxDevice().CreateTextureID();
}
ShellSurfaceGLES30::~ShellSurfaceGLES30() { EraseNativeTexture(textureID); }
void ShellSurfaceGLES30::Update(const ShellBufferGLES& buffer, uint32_t format) {
    kind = buffer.texture ? kTexture2D : buffer.renderBuffer ? kRenderBuffer : kNoStorage;
    glFormat = format;
    width = buffer.width;
    height = buffer.height;
    samples = buffer.texture ? 1 : std::max(buffer.samples, 1);
    backBuffer = true;
    SetNativeTexture(textureID, buffer.texture);
    m_RenderBuffer = buffer.renderBuffer;
}
void ShellSurfaceGLES30::Attach(uint32_t attachment, int) {
    if (kind == kTexture2D)
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, GLuint(FindNativeTexture(textureID)), 0);
    else
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, m_RenderBuffer);
}
