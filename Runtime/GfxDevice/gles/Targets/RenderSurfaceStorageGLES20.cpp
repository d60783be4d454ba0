// Creates the surfaces of the OpenGL ES 2 device: textures and renderbuffers.
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Targets/FramebuffersGLES20.h"
#include "Runtime/GfxDevice/gles/Targets/RenderSurfacesGLES20.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include <algorithm>

namespace {
struct FormatGLES20 {
    GLenum format = 0, type = 0;
};
FormatGLES20 GetStorage(RenderTextureFormat format, bool isSRGB) {
    const GLenum half = gGraphicsCaps.halfFloatType;
    switch (format) {
    case kRTFormatRGBA8: return {GLenum(isSRGB ? GL_SRGB_ALPHA_EXT : GL_RGBA), GL_UNSIGNED_BYTE};
    case kRTFormatRGBAHalf: return {GL_RGBA, half};
    case kRTFormatRGB565: return {GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
    case kRTFormatRGBA4444: return {GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4};
    case kRTFormatRGBA5551: return {GL_RGBA, GL_UNSIGNED_SHORT_5_5_5_1};
    case kRTFormatRGBAFloat: return {GL_RGBA, GL_FLOAT};
    case kRTFormatRGFloat: return {GL_RG_EXT, GL_FLOAT};
    case kRTFormatRGHalf: return {GL_RG_EXT, half};
    case kRTFormatRFloat: return {GL_RED_EXT, GL_FLOAT};
    case kRTFormatRHalf: return {GL_RED_EXT, half};
    case kRTFormatR8: return {GL_RED_EXT, GL_UNSIGNED_BYTE};
    default: return {};
    }
}

void MakeRenderbuffer(RenderSurfaceGLES20& surface, GLenum format) {
    gl.GenRenderbuffers(1, &surface.renderbuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.renderbuffer);
    if (surface.samples > 1 && gGraphicsCaps.hasMultiSample)
        gl.RenderbufferStorageMultisample(GL_RENDERBUFFER, surface.samples, format, surface.width, surface.height);
    else
        gl.RenderbufferStorage(GL_RENDERBUFFER, format, surface.width, surface.height);
}

/// Generates the mip levels of the bound texture. Some drivers can't do so for formats of one or two channels; the
/// texture goes without then, since an incomplete one samples as black.
void MakeMipMaps(RenderSurfaceGLES20& surface, GLenum target) {
    while (gl.GetError() != GL_NO_ERROR) {}
    gl.GenerateMipmap(target);
    if (gl.GetError() == GL_NO_ERROR) return;
    surface.flags &= ~uint32_t(kSurfaceMipMaps);
    if (gGraphicsCaps.hasMipMaxLevel) gl.TexParameteri(target, GL_TEXTURE_MAX_LEVEL, 0);
}

RenderSurfaceGLES20* NewSurface(TextureID texture, int width, int height, int samples, uint32_t flags) {
    auto* surface = new RenderSurfaceGLES20;
    surface->textureID = texture;
    surface->width = width;
    surface->height = height;
    surface->samples = std::max(std::min(samples, gGraphicsCaps.maxSamples), 1);
    surface->flags = flags;
    return surface;
}
} // namespace

RenderSurfaceHandle CreateRenderColorSurfaceGLES20(TextureID texture, int width, int height, int samples,
                                                   TextureDimension dimension, RenderTextureFormat format,
                                                   uint32_t createFlags) {
    if (!gGraphicsCaps.hasRenderToTexture || !gGraphicsCaps.supportsRenderTextureFormat[format]) return nullptr;
    const FormatGLES20 storage = GetStorage(format, createFlags & kSurfaceSRGB && gGraphicsCaps.hasSRGBReadWrite);
    if (!storage.format && !IsDepthRTFormat(format)) return nullptr; // a placeholder, or missing in OpenGL ES 2
    RenderSurfaceGLES20* surface = NewSurface(texture, width, height, samples, createFlags);
    surface->colorSurface = true;
    surface->colorFormat = format;
    surface->dimension = dimension;
    if (IsDepthRTFormat(format)) return surface;

    if (texture == TextureID::None) {
        MakeRenderbuffer(*surface, format == kRTFormatRGB565 ? GL_RGB565 : GL_RGBA8_OES);
        return surface;
    }
    BindTextureForUpload(texture, dimension);
    auto allocate = [&](GLenum target) {
        gl.TexImage2D(target, 0, GLint(storage.format), width, height, 0, storage.format, storage.type, nullptr);
    };
    if (dimension == kTexDimCube) {
        for (GLenum face = 0; face < 6; ++face) allocate(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face);
    } else {
        SetPlainSamplingGLES(GL_NEAREST);
        allocate(GL_TEXTURE_2D);
    }
    if (createFlags & kSurfaceMipMaps)
        MakeMipMaps(*surface, dimension == kTexDimCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D);
    return surface;
}

RenderSurfaceHandle CreateRenderDepthSurfaceGLES20(TextureID texture, int width, int height, int samples,
                                                   DepthBufferFormat format, uint32_t createFlags) {
    if (!gGraphicsCaps.hasRenderToTexture) return nullptr;
    RenderSurfaceGLES20* surface = NewSurface(texture, width, height, samples, createFlags);
    surface->depthFormat = format;

    GLenum renderbufferFormat =
        gGraphicsCaps.hasNVDepthNonlinear ? GL_DEPTH_COMPONENT16_NONLINEAR_NV : GL_DEPTH_COMPONENT16;
    FormatGLES20 storage = {GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT};
    if (format == kDepthFormat24 && gGraphicsCaps.hasPackedDepthStencil) {
        surface->packedDepthStencil = true;
        renderbufferFormat = GL_DEPTH24_STENCIL8_OES;
        storage = {GL_DEPTH_STENCIL_OES, GL_UNSIGNED_INT_24_8_OES};
    } else if (format == kDepthFormat24 && gGraphicsCaps.hasDepth24) {
        renderbufferFormat = GL_DEPTH_COMPONENT24_OES;
        storage = {GL_DEPTH_COMPONENT, GL_UNSIGNED_INT};
    }

    if (texture != TextureID::None) {
        BindTextureForUpload(texture, kTexDim2D);
        gl.TexImage2D(GL_TEXTURE_2D, 0, GLint(storage.format), width, height, 0, storage.format, storage.type, nullptr);
        SetPlainSamplingGLES(GL_LINEAR);
        if (createFlags & kSurfaceShadowCompare) {
            gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE_EXT, GL_COMPARE_REF_TO_TEXTURE_EXT);
            gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC_EXT, GL_LEQUAL);
        }
        GetExecutingGfxDevice().SetTexture(kShaderStageFragment, 0, 0, TextureID::None, kTexDim2D, 0);
    } else if (format != kDepthFormatNone) {
        MakeRenderbuffer(*surface, renderbufferFormat);
    }
    return surface;
}
