#include "Runtime/GfxDevice/gles/Targets/RenderTextureProbe.h"
#include "Runtime/GfxDevice/gles/GLExtensions.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"

namespace {
/// A small framebuffer that tries one texture after the other.
class Probe {
public:
    Probe() {
        gl.GetIntegerv(GL_FRAMEBUFFER_BINDING, &m_BoundFramebuffer);
        gl.GetIntegerv(GL_RENDERBUFFER_BINDING, &m_BoundRenderbuffer);
        gl.GenFramebuffers(1, &m_Framebuffer);
        gl.GenRenderbuffers(1, &m_Depth);
        gl.GenTextures(1, &m_Texture);
        gl.BindRenderbuffer(GL_RENDERBUFFER, m_Depth);
        gl.RenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT16, kSize, kSize);
        gl.BindFramebuffer(GL_FRAMEBUFFER, m_Framebuffer);
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_Depth);
    }
    ~Probe() {
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, 0);
        gl.BindFramebuffer(GL_FRAMEBUFFER, GLuint(m_BoundFramebuffer));
        gl.DeleteFramebuffers(1, &m_Framebuffer);
        gl.BindRenderbuffer(GL_RENDERBUFFER, GLuint(m_BoundRenderbuffer));
        gl.DeleteRenderbuffers(1, &m_Depth);
        gl.DeleteTextures(1, &m_Texture);
        while (gl.GetError() != GL_NO_ERROR) {} // clears the errors of formats that the driver doesn't know
    }

    bool CanDrawInto(GLenum format, GLenum type) {
        gl.BindTexture(GL_TEXTURE_2D, m_Texture);
        SetPlainSamplingGLES(GL_NEAREST);
        while (gl.GetError() != GL_NO_ERROR) {}
        gl.TexImage2D(GL_TEXTURE_2D, 0, GLint(format), kSize, kSize, 0, format, type, nullptr);
        bool isKnown = gl.GetError() == GL_NO_ERROR; // otherwise the texture keeps its last format
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_Texture, 0);
        bool isComplete = gl.CheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
        gl.BindTexture(GL_TEXTURE_2D, 0);
        return isKnown && isComplete;
    }

private:
    static constexpr int kSize = 8;
    GLint m_BoundFramebuffer = 0, m_BoundRenderbuffer = 0;
    GLuint m_Framebuffer = 0, m_Depth = 0, m_Texture = 0;
};
} // namespace

void ProbeRenderTextureFormats(GraphicsCaps& caps) {
    auto& supports = caps.supportsRenderTextureFormat;
    bool hasRG = IsGLExtensionSupported("GL_EXT_texture_rg");
    supports[kRTFormatRGBA8] = true;
    supports[kRTFormatR8] = hasRG;
    supports[kRTFormatDepth] = caps.hasNativeDepthTexture;
    supports[kRTFormatShadowMap] = caps.hasNativeShadowMap;

    Probe probe;
    supports[kRTFormatRGB565] = probe.CanDrawInto(GL_RGB, GL_UNSIGNED_SHORT_5_6_5);
    supports[kRTFormatRGBA4444] = probe.CanDrawInto(GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4);
    supports[kRTFormatRGBA5551] = probe.CanDrawInto(GL_RGBA, GL_UNSIGNED_SHORT_5_5_5_1);
    auto tryFloats = [&](GLenum type, RenderTextureFormat rgba, RenderTextureFormat rg, RenderTextureFormat r) {
        supports[rgba] = probe.CanDrawInto(GL_RGBA, type);
        supports[rg] = hasRG && probe.CanDrawInto(GL_RG_EXT, type);
        supports[r] = hasRG && probe.CanDrawInto(GL_RED_EXT, type);
    };
    if (IsGLExtensionSupported("GL_OES_texture_float") && IsGLExtensionSupported("GL_EXT_color_buffer_float"))
        tryFloats(GL_FLOAT, kRTFormatRGBAFloat, kRTFormatRGFloat, kRTFormatRFloat);
    if (IsGLExtensionSupported("GL_OES_texture_half_float") && IsGLExtensionSupported("GL_EXT_color_buffer_half_float"))
        tryFloats(caps.halfFloatType, kRTFormatRGBAHalf, kRTFormatRGHalf, kRTFormatRHalf);
}
