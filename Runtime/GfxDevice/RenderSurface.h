#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

/// The pixel format of a render texture.
enum RenderTextureFormat : int {
    kRTFormatRGBA8,
    kRTFormatDepth, // no colours
    kRTFormatRGBAHalf,
    kRTFormatShadowMap, // no colours; the depth is read by comparison
    kRTFormatRGB565,
    kRTFormatRGBA4444,
    kRTFormatRGBA5551,
    kRTFormatDefault, // the device's choice: see GfxDevice::GetDefaultRenderTextureFormat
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
/// Formats that may not support filtering. For halves, see gGraphicsCaps.hasHalfFloatLinearFilter.
constexpr bool IsUnfilteredRTFormat(RenderTextureFormat format) {
    return IsDepthRTFormat(format) || format == kRTFormatRGBAHalf || format == kRTFormatRGHalf ||
           format == kRTFormatRHalf;
}

/// In bits. The 24-bit format includes 8 bits of stencil where the device supports it.
enum DepthBufferFormat : int { kDepthFormatNone, kDepthFormat16, kDepthFormat24 };

enum RenderSurfaceFlags : uint32_t {
    kSurfaceMipMaps = 0x02,
    kSurfaceSRGB = 0x04,
    kSurfaceShadowCompare = 0x08,
    kSurfaceColorOption = 0x10, // set by render textures, and ignored by all devices, as is the next flag
    kSurfaceDepthOption = 0x20,
    kSurfaceNoTexture = 0x40, // has no storage: the colour surface of a depth texture, or an absent depth buffer
    kSurfaceAutoGenerateMips = 0x80,
};

/// A colour or depth buffer to draw into: a render texture's, or the shell's back buffer. Devices derive from it.
struct RenderSurfaceBase {
    TextureID textureID = TextureID::None; // the texture that shows its contents, if there is one
    int width = 0, height = 0;
    int samples = 1;
    uint32_t flags = 0; // RenderSurfaceFlags
    uint8_t loadAction = 0, storeAction = 0;
    bool colorSurface = false; // false for depth surfaces
    bool backBuffer = false;   // the shell owns the storage, and frees it
    bool discardPending = false;
    bool clearPending = false;

    /// Whether its mip maps are generated again after each time it was drawn into.
    bool HasAutoMips() const { return flags & kSurfaceMipMaps && flags & kSurfaceAutoGenerateMips; }
};
using RenderSurfaceHandle = RenderSurfaceBase*;
