#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Screen/WindowRect.h"
#include "Runtime/Textures/RenderTexture.h"
#include <algorithm>
#include <cassert>
#include <utility>

// RenderTexture's functions that select render targets.

RenderTexture* GetActiveRenderTexture() {
    const auto active = GetGfxDevice().GetActiveRenderTextures();
    return active.empty() ? nullptr : active[0];
}

bool RenderTexture::SetActive(RenderTexture* texture, int mipLevel, int cubeFace, uint32_t flags) {
    GfxDevice& device = GetGfxDevice();
    if (texture) texture = texture->EnsureCreated();
    const RenderSurfaceHandle color = texture ? texture->m_ColorSurface : device.GetBackBufferColorSurface();
    const RenderSurfaceHandle depth = texture ? texture->m_DepthSurface : device.GetBackBufferDepthSurface();
    return SetActiveTargets({&color, 1}, depth, {&texture, 1}, texture && texture->m_MipMap ? mipLevel : 0, cubeFace,
                            flags);
}

static bool IsRenderTexture(RenderSurfaceHandle surface) { return surface && !surface->backBuffer; }

/// Resolves multisampled textures that are no longer render targets, or all of them.
static void ResolveActiveTargets(GfxDevice& device, std::span<const RenderSurfaceHandle> newColors, bool all) {
    int index = 0;
    for (RenderTexture* texture : device.GetActiveRenderTextures()) {
        const RenderSurfaceHandle surface = device.GetActiveRenderColorSurface(index++);
        const bool stays = std::find(newColors.begin(), newColors.end(), surface) != newColors.end();
        if (texture && (all || !stays)) texture->ResolveAntiAliasedSurface();
    }
}

/// The game's part of the screen, as the device counts rows: from the top, unless it uses OpenGL's coordinates.
static RectInt GetScreenViewport(GfxDevice& device) {
    RectInt window = GetWindowRect();
    if (!device.UsesOpenGLTextureCoords())
        window.y = std::max(0, device.GetActiveTargetHeight() - window.y - window.height);
    return window;
}

bool RenderTexture::SetActiveTargets(std::span<const RenderSurfaceHandle> colors, RenderSurfaceHandle depth,
                                     std::span<RenderTexture* const> textures, int mipLevel, int cubeFace,
                                     uint32_t flags) {
    assert(!colors.empty());
    GfxDevice& device = GetGfxDevice();
    const RenderSurfaceHandle screen = device.GetBackBufferColorSurface();
    if (!RenderTexturesAvailable()) {
        colors = {&screen, 1};
        depth = device.GetBackBufferDepthSurface();
        textures = {};
    }
    const RenderSurfaceHandle color = colors[0];
    const bool isTexture = IsRenderTexture(color);
    const int mipCount = isTexture ? CalculateMipMapCount(color->width, color->height, 1) : 1;
    mipLevel = std::clamp(mipLevel, 0, mipCount - 1);

    const bool wasActive =
        isTexture && color == device.GetActiveRenderColorSurface(0) && depth == device.GetActiveRenderDepthSurface();
    ResolveActiveTargets(device, colors, flags & kResolveAll);
    constexpr uint32_t kDeviceResolveAll = 8;
    const uint32_t restoring = (flags & (kDontRestoreColor | kDontRestoreDepth)) >> 2; // the device's lowest two bits
    const uint32_t deviceFlags = restoring | (flags & kResolveAll ? kDeviceResolveAll : 0);
    device.SetRenderTargetsWithFlags(int(colors.size()), colors.data(), depth, mipLevel, cubeFace, deviceFlags);
    device.SetActiveRenderTextures(textures);
    if (wasActive) return false;

    if (!(flags & kKeepViewport)) {
        if (isTexture)
            device.SetViewport({0, 0, std::max(color->width >> mipLevel, 1), std::max(color->height >> mipLevel, 1)});
        else
            device.SetViewport(GetScreenViewport(device));
    }
    RenderTexture* texture = textures.empty() ? nullptr : textures[0];
    device.SetInvertProjectionMatrix(isTexture && texture && texture->flipsProjection &&
                                     !device.UsesOpenGLTextureCoords());
    // Undefined depths may hide all that a camera draws which never clears.
    const bool isUntouched = texture && std::exchange(texture->m_IsUntouched, false);
    if (isUntouched && colors.size() == 1 && depth == texture->m_DepthSurface)
        device.Clear(kClearAll, {0, 0, 0, 0}, 1, 0);
    return true;
}
