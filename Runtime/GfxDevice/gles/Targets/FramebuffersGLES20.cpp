#include "Runtime/GfxDevice/gles/Targets/FramebuffersGLES20.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <algorithm>

uint32_t RenderSurfaceGLES20::GetTexture() const { return uint32_t(FindNativeTexture(textureID)); }

bool RenderTargetSetGLES20::Holds(const RenderSurfaceGLES20* surface) const {
    return depth == surface || std::find(colors, colors + count, surface) != colors + count;
}

static void AttachRenderbuffer(GLenum attachment, GLuint name) {
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, name);
}

/// Returns false if the depth attachment can't be a texture beside this colour.
static bool AttachColor(GLenum attachment, const RenderSurfaceGLES20& color, int mipLevel, int cubeFace) {
    GLuint texture = color.GetTexture();
    if (!texture || !color.HasColor()) {
        AttachRenderbuffer(attachment, color.renderbuffer);
        return color.samples <= 1 || gGraphicsCaps.hasMultiSampleAutoResolve;
    }
    if (color.dimension == kTexDimCube) {
        GLenum face = GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + std::clamp(cubeFace, 0, 5));
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, attachment, face, texture, mipLevel);
    } else if (color.samples > 1 && gGraphicsCaps.hasMultisampledRenderToTexture) {
        gl.FramebufferTexture2DMultisampleEXT(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, texture, mipLevel,
                                              color.samples);
        return false;
    } else {
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, texture, mipLevel);
    }
    return true;
}

static void AttachDepth(const RenderSurfaceGLES20& depth, bool canBeTexture) {
    GLuint texture = canBeTexture ? depth.GetTexture() : 0;
    if (texture) {
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
        if (depth.packedDepthStencil && gGraphicsCaps.depthTextureHasStencil)
            gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
    } else {
        AttachRenderbuffer(GL_DEPTH_ATTACHMENT, depth.renderbuffer);
        AttachRenderbuffer(GL_STENCIL_ATTACHMENT, depth.packedDepthStencil ? depth.renderbuffer : 0);
    }
}

uint32_t FramebuffersGLES20::Get(const RenderTargetSetGLES20& targets) {
    auto [place, isNew] = m_Framebuffers.try_emplace(targets);
    GLuint& name = place->second.name;
    if (!isNew) return name;
    gl.GenFramebuffers(1, &name);
    gl.BindFramebuffer(GL_FRAMEBUFFER, name);

    bool depthCanBeTexture = true;
    GLenum drawBuffers[kMaxRenderTargets] = {};
    for (int i = 0; i < targets.count; ++i) {
        GLenum attachment = GL_COLOR_ATTACHMENT0 + GLenum(i);
        const RenderSurfaceGLES20* color = targets.colors[i];
        drawBuffers[i] = color && color->HasColor() ? attachment : GL_NONE;
        if (color) depthCanBeTexture &= AttachColor(attachment, *color, targets.mipLevel, targets.cubeFace);
    }
    if (gGraphicsCaps.hasDrawBuffersNV) gl.DrawBuffersNV(targets.count, drawBuffers);
    if (targets.depth) AttachDepth(*targets.depth, depthCanBeTexture);
    return name;
}

void FramebuffersGLES20::Adopt(const RenderTargetSetGLES20& targets, uint32_t framebuffer) {
    Framebuffer& place = m_Framebuffers[targets];
    if (place.name && !place.isAdopted) gl.DeleteFramebuffers(1, &place.name);
    place = {framebuffer, true};
}

void FramebuffersGLES20::ForgetSurface(const RenderSurfaceGLES20* surface) {
    std::erase_if(m_Framebuffers, [&](const auto& entry) {
        if (!entry.first.Holds(surface)) return false;
        if (!entry.second.isAdopted) gl.DeleteFramebuffers(1, &entry.second.name);
        return true;
    });
}
