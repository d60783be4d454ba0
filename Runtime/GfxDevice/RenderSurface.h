#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

/// How a render texture stores its colours.
enum RenderTextureFormat : int {
    kRTFormatRGBA8,
    kRTFormatDepth, // no colours
    kRTFormatRGBAHalf,
    kRTFormatShadowMap, // no colours; the depth is read by comparison
    kRTFormatRGB565,
    kRTFormatRGBA4444,
    kRTFormatRGBA5551,
    kRTFormatDefault, // as the device likes it: see GfxDevice::GetDefaultRenderTextureFormat
    kRTFormatRGB10A2,
    kRTFormatDefaultHDR,
    kRTFormatRGBA64,
    kRTFormatRGBAFloat,
    kRTFormatRGFloat,
    kRTFormatRGHalf,
    kRTFormatRFloat,
    kRTFormatRHalf,
    kRTFormatR8,
    kRTFormatRGBAInt,
    kRTFormatRGInt,
    kRTFormatRInt,
    kRTFormatBGRA8,
    kRTFormatCount,
};
constexpr bool IsDepthRTFormat(RenderTextureFormat format) {
    return format == kRTFormatDepth || format == kRTFormatShadowMap;
}
/// Devices can filter these only if their capabilities say so.
constexpr bool IsUnfilteredRTFormat(RenderTextureFormat format) {
    return IsDepthRTFormat(format) || format == kRTFormatRGBAHalf || format == kRTFormatRGHalf ||
           format == kRTFormatRHalf;
}

enum DepthBufferFormat : int { kDepthFormatNone, kDepthFormat16, kDepthFormat24 }; // the last with stencil, if it can

enum RenderSurfaceFlags : uint32_t {
    kSurfaceMipMaps = 0x02,
    kSurfaceSRGB = 0x04,
    kSurfaceShadowCompare = 0x08,
    kSurfaceColorOption = 0x10, // render textures store these two; no device reads them
    kSurfaceDepthOption = 0x20,
    kSurfaceNoTexture = 0x40, // no storage: the colour side of a depth texture, or a missing depth buffer
    kSurfaceAutoGenerateMips = 0x80,
};

/// Something to draw into: the colours or the depth of a render texture, or the shell's own. Devices derive from it.
struct RenderSurfaceBase {
    TextureID textureID = TextureID::None; // what it draws into, if that can be read as a texture
    int width = 0, height = 0;
    int samples = 1;
    uint32_t flags = 0; // RenderSurfaceFlags
    uint8_t loadAction = 0, storeAction = 0;
    bool colorSurface = false; // or depth
    bool backBuffer = false;   // its storage is the shell's: nobody else frees it
    bool discardPending = false;
    bool clearPending = false;
};
using RenderSurfaceHandle = RenderSurfaceBase*;
