#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Textures/PowerOfTwo.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <bit>

template <class Kind> void RenderTexture::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Width, "m_Width");
    transfer.Transfer(m_Height, "m_Height");
    transfer.Transfer(m_AntiAliasing, "m_AntiAliasing");
    transfer.Transfer(m_DepthFormat, "m_DepthFormat");
    transfer.Transfer(m_ColorFormat, "m_ColorFormat");
    transfer.Transfer(m_MipMap, "m_MipMap");
    transfer.Transfer(m_GenerateMips, "m_GenerateMips");
    transfer.Transfer(m_SRGB, "m_SRGB");
    transfer.Align();
    transfer.Transfer(m_Settings, "m_TextureSettings");
}
IMPLEMENT_TRANSFER(RenderTexture)

RenderTexture::RenderTexture() : m_DepthTextureID(GetGfxDevice().CreateTextureID()) {
    m_Settings.wrapMode = kTexWrapClamp;
}
RenderTexture::~RenderTexture() { RenderTexture::ReleaseMainThreadResources(); }

void RenderTexture::ReleaseMainThreadResources() {
    if (m_DepthTextureID != TextureID::None) {
        Release();
        GetGfxDevice().FreeTextureID(std::exchange(m_DepthTextureID, TextureID::None));
    }
    Super::ReleaseMainThreadResources();
}

/// A damaged file may state formats that don't exist.
void RenderTexture::CheckConsistency() {
    Super::CheckConsistency();
    if (m_ColorFormat < 0 || m_ColorFormat >= kRTFormatCount) m_ColorFormat = kRTFormatRGBA8;
    m_DepthFormat = std::clamp(m_DepthFormat, kDepthFormatNone, kDepthFormat24);
}

void RenderTexture::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    m_Width = std::max(m_Width, 1);
    m_Height = m_Dimension == kTexDimCube ? m_Width : std::max(m_Height, 1);
    m_VolumeDepth = std::max(m_VolumeDepth, 1);
    m_AntiAliasing = std::clamp(m_AntiAliasing, 1, 8);
    if (IsDepthRTFormat(m_ColorFormat)) m_MipMap = false;
    FitSettingsToFormat();
    SetTexelSizeFrom(m_Width, m_Height);
}

void RenderTexture::FitSettingsToFormat() {
    if (IsDepthRTFormat(m_ColorFormat) || !IsPowerOfTwo(m_Width) || !IsPowerOfTwo(m_Height))
        m_Settings.wrapMode = kTexWrapClamp;
    if (IsUnfilteredRTFormat(m_ColorFormat) && !gGraphicsCaps.hasHalfFloatLinearFilter)
        m_Settings.filterMode = kTexFilterPoint;
}

void RenderTexture::ResetSettings() {
    m_Settings = {.aniso = 0, .wrapMode = kTexWrapClamp};
    FitSettingsToFormat();
    ApplySettings();
}

void RenderTexture::ApplySettings() {
    if (IsDepthRTFormat(m_ColorFormat) || m_HasDepthTexture) m_Settings.aniso = 0;
    if (!IsCreated()) return NotifyMipBiasChanged(); // Create applies them once the texture exists on the device
    if (m_HasDepthTexture) m_Settings.Apply(m_DepthTextureID, m_Dimension, m_MipMap, GetDeviceColorSpace());
    Super::ApplySettings();
}

// Setters

bool RenderTexture::RefuseWhenCreated(const char* complaint) const {
    if (IsCreated()) ReportError("%s", complaint);
    return IsCreated();
}
void RenderTexture::SetWidth(int width) {
    if (RefuseWhenCreated("Resizing of render texture that is loaded not supported!")) return;
    m_Width = width;
    SetTexelSizeFrom(m_Width, m_Height);
}
void RenderTexture::SetHeight(int height) {
    if (RefuseWhenCreated("Resizing of render texture that is loaded not supported!")) return;
    m_Height = height;
    SetTexelSizeFrom(m_Width, m_Height);
}
void RenderTexture::SetDepthFormat(DepthBufferFormat format) {
    if (!RefuseWhenCreated("Setting depth of render texture that is loaded not supported!")) m_DepthFormat = format;
}
void RenderTexture::SetColorFormat(RenderTextureFormat format) {
    if (RefuseWhenCreated("Changing format of render texture that is loaded not supported!")) return;
    m_ColorFormat = format == kRTFormatDefault ? GetGfxDevice().GetDefaultRenderTextureFormat() : format;
    if (IsDepthRTFormat(m_ColorFormat)) m_Settings.aniso = 0;
}
void RenderTexture::SetDimension(TextureDimension dimension) {
    if (dimension == m_Dimension) return;
    if (!RefuseWhenCreated("Setting dimension of already created render texture is not supported!"))
        m_Dimension = dimension;
}
void RenderTexture::SetAntiAliasing(int samples) {
    if (samples < 1 || samples > 8 || !IsPowerOfTwo(samples))
        return ReportError("Invalid antiAliasing value (must be 1, 2, 4 or 8)");
    if (samples == m_AntiAliasing) return;
    if (!RefuseWhenCreated("Setting anti-aliasing of already created render texture is not supported!"))
        m_AntiAliasing = samples;
}

static bool CanHaveMips(TextureDimension dimension) {
    return gGraphicsCaps.renderTextureMipMapFlag &&
           !(dimension == kTexDimCube && gGraphicsCaps.noCubeRenderTextureMips) &&
           !(dimension == kTexDim3D && gGraphicsCaps.noVolumeRenderTextureMips);
}
void RenderTexture::SetMipMap(bool hasMipMap) {
    if (hasMipMap == m_MipMap) return;
    if (!RefuseWhenCreated("Setting mipmap mode of render texture that is loaded not supported!"))
        m_MipMap = hasMipMap && CanHaveMips(m_Dimension);
}
void RenderTexture::SetSRGBReadWrite(bool isSRGB) {
    if (!RefuseWhenCreated("Changing srgb mode of render texture that is loaded not supported!"))
        m_SRGB = isSRGB && GetActiveColorSpace() == kLinearColorSpace &&
                 m_ColorFormat != GetGfxDevice().GetDefaultHDRRenderTextureFormat();
}

// Surfaces

bool RenderTexturesAvailable() { return gGraphicsCaps.hasRenderToTexture; }

/// Whether depths are stored in a real depth texture, and not as the colours of an ordinary one.
static bool IsNativeDepth(RenderTextureFormat format) {
    return (format == kRTFormatDepth && gGraphicsCaps.hasNativeDepthTexture) ||
           (format == kRTFormatShadowMap && gGraphicsCaps.hasNativeShadowMap);
}

bool RenderTexture::FitSizeToDevice() {
    GfxDevice& device = GetGfxDevice();
    if (device.IsRenderTargetSizeSupported(m_Width, m_Height)) return true;
    if (!IsPowerOfTwo(m_Width) || !IsPowerOfTwo(m_Height)) {
        ReportError("RenderTexture.Create failed: requested size is too large.");
        return false;
    }
    constexpr int kSmallest = 4;
    int width = m_Width, height = m_Height;
    while (!device.IsRenderTargetSizeSupported(width, height)) {
        if (gGraphicsCaps.maxRenderTextureSize < kSmallest || std::max(width, height) <= kSmallest) {
            ReportError("RenderTexture.Create failed: maxRenderTextureSize is too small");
            return false;
        }
        width = std::max(width / 2, kSmallest);
        height = std::max(height / 2, kSmallest);
    }
    m_Width = width;
    m_Height = height;
    return true;
}

const char* RenderTexture::FindObstacle() const {
    const GraphicsCaps& caps = gGraphicsCaps;
    if (!caps.supportsRenderTextureFormat[m_ColorFormat]) return "format unsupported.";
    if (caps.npotRenderTextureSupport == NPOTSupport::None && !(IsPowerOfTwo(m_Width) && IsPowerOfTwo(m_Height)))
        return "non-power-of-two sizes not supported.";
    if (m_Dimension == kTexDimCube && (!caps.hasRenderToCubemap || IsDepthRTFormat(m_ColorFormat)))
        return "cubemap not supported.";
    if (m_Dimension == kTexDim3D && !(caps.hasTexture3D && caps.hasRenderToVolume))
        return "volume texture not supported.";
    return nullptr;
}

bool RenderTexture::Create() {
    if (!RenderTexturesAvailable()) return false;
    DestroySurfaces();
    if (m_Width <= 0 || m_Height <= 0) {
        ReportError("RenderTexture.Create failed: width & height must be larger than 0");
        return false;
    }
    if (m_Dimension == kTexDimCube && (!IsPowerOfTwo(m_Width) || m_Width != m_Height)) {
        ReportError("RenderTexture.Create failed: cube maps must be power of two and width must match height");
        return false;
    }
    if (!FitSizeToDevice()) return false;
    if (const char* obstacle = FindObstacle()) {
        ReportError("RenderTexture.Create failed: %s", obstacle);
        return false;
    }
    if (IsNativeDepth(m_ColorFormat) && m_DepthFormat == kDepthFormatNone) {
        ReportFormatted(__FILE__, __LINE__, kReportWarning, GetInstanceID(),
                        "RenderTexture.Create: Depth|ShadowMap RenderTexture requested without a depth buffer. "
                        "Changing to a 16 bit depth buffer.");
        m_DepthFormat = kDepthFormat16;
    }

    GfxDevice& device = GetGfxDevice();
    CreateSurfaces(device);
    if (!m_ColorSurface || !m_DepthSurface) {
        ReportError("RenderTexture.Create failed");
        DestroySurfaces();
        return false;
    }
    if (!keepsContents) SetRestoring(Restoring::Never);
    m_IsUntouched = keepsContents;
    SetStoredColorSpace(m_SRGB);
    ApplySettings();
    SetUVScale({1, 1});
    SetTexelSizeFrom(m_Width, m_Height);
    return true;
}

static int64_t s_MemoryOfCreated;
int64_t RenderTexture::GetMemoryOfCreated() { return s_MemoryOfCreated; }

void RenderTexture::CreateSurfaces(GfxDevice& device) {
    const GraphicsCaps& caps = gGraphicsCaps;
    const bool isNativeDepth = IsNativeDepth(m_ColorFormat), is2D = m_Dimension == kTexDim2D;
    const int samples = caps.hasMultiSample && is2D ? std::clamp(m_AntiAliasing, 1, 8) : 1;
    const bool needsResolve = samples > 1 && !caps.hasMultiSampleAutoResolve && !isNativeDepth;
    // A texture that claims mip maps and has none would be read as black.
    m_MipMap = m_MipMap && samples == 1 && CanHaveMips(m_Dimension) && IsPowerOfTwo(m_Width) && IsPowerOfTwo(m_Height);
    m_HasDepthTexture = !isNativeDepth && is2D && samples == 1 && m_DepthFormat != kDepthFormatNone &&
                        caps.hasRenderToDepthTexture && !caps.noReadableDepthOfColorTextures;

    const TextureID colorTexture = isNativeDepth || needsResolve ? TextureID::None : GetTextureID();
    uint32_t flags = 0;
    if (m_MipMap) flags |= kSurfaceMipMaps;
    if (m_GenerateMips) flags |= kSurfaceAutoGenerateMips;
    if (m_SRGB) flags |= kSurfaceSRGB;
    if (hasColorOption) flags |= kSurfaceColorOption;
    if (isNativeDepth) flags |= kSurfaceNoTexture;
    auto createColorSurface = [&](TextureID texture, int sampleCount) {
        return device.CreateRenderColorSurface(texture, m_Width, m_Height, sampleCount, m_VolumeDepth, m_Dimension,
                                               m_ColorFormat, flags);
    };
    m_ColorSurface = createColorSurface(colorTexture, samples);
    if (needsResolve) m_ResolveSurface = createColorSurface(GetTextureID(), 1);

    TextureID depthTexture = m_HasDepthTexture ? m_DepthTextureID : TextureID::None;
    if (isNativeDepth && samples == 1) depthTexture = GetTextureID();
    flags = 0;
    if (m_ColorFormat == kRTFormatShadowMap) flags |= kSurfaceShadowCompare;
    if (hasDepthOption) flags |= kSurfaceDepthOption;
    if (depthTexture == TextureID::None && m_DepthFormat == kDepthFormatNone) flags |= kSurfaceNoTexture;
    m_DepthSurface =
        device.CreateRenderDepthSurface(depthTexture, m_Width, m_Height, samples, m_Dimension, m_DepthFormat, flags);
    m_MemorySize = int64_t(GetExtraMemoryUsed());
    s_MemoryOfCreated += m_MemorySize;
}

void RenderTexture::DestroySurfaces() {
    s_MemoryOfCreated -= std::exchange(m_MemorySize, 0);
    for (RenderSurfaceHandle* surface : {&m_ColorSurface, &m_ResolveSurface, &m_DepthSurface})
        if (*surface) GetGfxDevice().DestroyRenderSurface(*surface);
}

RenderTexture* RenderTexture::EnsureCreated() {
    if (!RenderTexturesAvailable()) return nullptr;
    if (!IsCreated()) Create();
    return IsCreated() ? this : nullptr;
}

void RenderTexture::Release() {
    GfxDevice& device = GetGfxDevice();
    const auto active = device.GetActiveRenderTextures();
    if (std::find(active.begin(), active.end(), this) != active.end()) {
        ReportError("Releasing render texture that is set to be RenderTexture.active!");
        device.SetActiveRenderTextures({});
    }
    DestroySurfaces();
}

void RenderTexture::ReleaseAll() {
    SetActive(nullptr);
    for (RenderTexture* texture : FindObjectsOfClass<RenderTexture>()) texture->Release();
}

// Contents

void RenderTexture::SetRestoring(Restoring restoring) {
    constexpr uint32_t kRestoringBits = 3;
    for (RenderSurfaceHandle surface : {m_ColorSurface, m_DepthSurface})
        if (surface) GetGfxDevice().SetSurfaceFlags(surface, uint32_t(restoring), ~kRestoringBits);
}

void RenderTexture::DiscardContents(RenderTexture* texture, bool discardColor, bool discardDepth) {
    GfxDevice& device = GetGfxDevice();
    auto discard = [&](RenderSurfaceHandle surface) {
        if (surface) device.DiscardContents(surface);
    };
    if (discardColor) discard(texture ? texture->m_ColorSurface : device.GetBackBufferColorSurface());
    if (discardColor && texture) discard(texture->m_ResolveSurface);
    if (discardDepth) discard(texture ? texture->m_DepthSurface : device.GetBackBufferDepthSurface());
}

void RenderTexture::ResolveAntiAliasedSurface() {
    if (m_ResolveSurface) GetGfxDevice().ResolveColorSurface(m_ColorSurface, m_ResolveSurface);
}

void RenderTexture::GrabPixels(int left, int bottom, int grabWidth, int grabHeight) {
    if (!IsCreated()) Create();
    const RenderSurfaceHandle surface = m_ResolveSurface ? m_ResolveSurface : m_ColorSurface;
    if (!surface) return;
    auto clip = [](int position, int size, int room) {
        return int(std::min<int64_t>(int64_t(size) + std::min(position, 0), room));
    };
    const int width = clip(left, grabWidth, m_Width), height = clip(bottom, grabHeight, m_Height);
    if (width <= 0 || height <= 0) return;
    m_IsUntouched = false;
    GfxDevice& device = GetGfxDevice();
    device.GrabIntoRenderTexture(surface, m_DepthSurface, std::max(left, 0), std::max(bottom, 0), width, height);
    ++device.GetLiveStats().renderTargetChanges;
}

void RenderTexture::GrabDepth() {
    m_IsUntouched = false;
    GetGfxDevice().ResolveDepthIntoTexture(m_ColorSurface, m_DepthSurface);
}

void RenderTexture::ApplySRGBWrite(const RenderTexture* texture) {
    GetGfxDevice().SetSRGBWrite(GetActiveColorSpace() == kLinearColorSpace && (!texture || texture->m_SRGB));
}

ShadeWork::TexEnv& RenderTexture::SetupProperties(FastPropertyName property) {
    ShadeWork::TexEnv& texEnv = ShadeWork::GetGlobalPropertySheet().SetTexture(property, this);
    texEnv.ResetTransform();
    return texEnv;
}

// Memory

size_t RenderTexture::GetExtraMemoryUsed() const {
    return size_t(m_AntiAliasing * RenderTextureMemoryEstimate(m_Width, m_Height, m_VolumeDepth, m_ColorFormat,
                                                               m_DepthFormat, m_Dimension, m_MipMap));
}

static int GetBytesPerPixel(RenderTextureFormat format) {
    switch (format) {
    case kRTFormatR8: return 1;
    case kRTFormatRGB565:
    case kRTFormatRGBA4444:
    case kRTFormatRGBA5551:
    case kRTFormatRHalf: return 2;
    case kRTFormatRGBAHalf:
    case kRTFormatRGBA64:
    case kRTFormatDefaultHDR:
    case kRTFormatRGFloat:
    case kRTFormatRGInt: return 8;
    case kRTFormatRGBAFloat:
    case kRTFormatRGBAInt: return 16;
    default: return 4;
    }
}

int64_t RenderTextureMemoryEstimate(int width, int height, int depth, RenderTextureFormat colorFormat,
                                    DepthBufferFormat depthFormat, TextureDimension dimension, bool hasMipMap) {
    static constexpr int kDepthBytesPerPixel[] = {0, 2, 4}; // of each DepthBufferFormat
    const int64_t pixels = int64_t(width) * height;
    int64_t size = IsNativeDepth(colorFormat) ? 0 : GetBytesPerPixel(colorFormat) * pixels;
    if (dimension == kTexDimCube) size *= 6;
    if (dimension == kTexDim3D) size *= depth;
    if (hasMipMap && gGraphicsCaps.renderTextureMipMapFlag) size += size / 3;
    return size + kDepthBytesPerPixel[depthFormat] * pixels;
}
