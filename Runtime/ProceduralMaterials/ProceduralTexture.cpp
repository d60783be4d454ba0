#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <utility>

template <class Kind> void ProceduralTexture::Transfer(Kind& transfer) {
    auto transferUID = [&](UID& uid, const char* name) {
        transfer.TransferProperty(
            name, [&] { return uint64_t(uid.package) << 32 | uid.linked; },
            [&](uint64_t both) {
                uid = {uint32_t(both), uint32_t(both >> 32)};
            });
    };
    Super::Transfer(transfer);
    transfer.Transfer(m_SubstanceMaterial, "m_SubstanceMaterial");
    transferUID(m_TextureUID, "m_SubstanceTextureUID");
    transfer.Transfer(m_Type, "Type");
    transfer.Transfer(m_AlphaSource, "AlphaSource");
    transferUID(m_AlphaSourceUID, "m_AlphaSourceUID");
    transfer.Transfer(m_AlphaSourceIsGrayscale, "AlphaSourceIsGrayscale");
    transfer.Align();
    transfer.Transfer(m_Mipmaps, "m_Mipmaps");
    transfer.Transfer(m_Format, "Format");
    if (m_Format < 0 || m_Format > 3) m_Format = 0;
    transfer.Transfer(m_Settings, "m_TextureSettings");
    transfer.Transfer(m_BakedData, "m_BakedData");
    transfer.Transfer(m_BakedParameters, "m_BakedParameters");
    transfer.Transfer(m_UsageMode, "m_LightmapFormat");
    transfer.Transfer(m_ColorSpace, "m_ColorSpace");
}
IMPLEMENT_TRANSFER(ProceduralTexture)

TextureFormat SubstanceFormatToTextureFormat(int format) {
    return format == 0 ? PVRTC_RGBA4 : format == 2 ? PVRTC_RGB4 : RGBA32;
}

void ProceduralTexture::ResolveUploadFormat() {
    m_UploadFormat = SubstanceFormatToTextureFormat(m_Format);
    if (m_UsageMode == kSwizzledNormals) m_UsageMode = kNormals;
}

void ProceduralTexture::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (!(mode & kAwakeThreadedPartHasRun)) m_SubstanceMaterial.Deref(); // loads the material, which makes the image
    if (m_UploadState <= kPlaceholder && !m_BakedData.empty() && !UploadBakedData()) {
        ReportErrorAbout(GetInstanceID(),
                         "The image stored in the procedural texture '%s' is damaged: %zu bytes are no "
                         "%d x %d pixels. It is left out.",
                         GetName(), m_BakedData.size(), m_BakedParameters.width, m_BakedParameters.height);
        m_BakedData.clear();
        m_BakedParameters = {};
    }
    if (m_UploadState == kNothingUploaded) UploadPlaceholder();
    ResolveUploadFormat();
}

// The device

void ProceduralTexture::Upload(const uint8_t* pixels, const TextureParameters& parameters, int skippedLevels,
                               UploadState state) {
    const bool replacesPixels = m_UploadState != kNothingUploaded && parameters == m_Uploaded;
    if (!replacesPixels) UnloadFromGfxDevice(true);
    const auto format = TextureFormat(parameters.textureFormat);
    const int64_t size = CalculateImageMipMapSize(parameters.width, parameters.height, format, parameters.mipLevels);
    GetGfxDevice().UploadTexture2D(GetTextureID(), kTexDim2D, pixels, int(size), parameters.width, parameters.height,
                                   format, parameters.mipLevels, replacesPixels ? 0 : 1, skippedLevels, m_UsageMode,
                                   GetDeviceColorSpace());
    m_UploadState = state;
    m_Uploaded = parameters;
    SetTexelSizeFrom(parameters.width, parameters.height);
    ApplySettings();
}

void ProceduralTexture::UploadPlaceholder() {
    static constexpr uint8_t kPixel[] = {0xFF, 0, 0, 0xFF};
    Upload(kPixel, {1, 1, 1, ARGB32}, 0, kPlaceholder);
}

bool ProceduralTexture::UploadBakedData() {
    const auto [width, height, mipLevels, textureFormat] = m_BakedParameters;
    const int64_t size = CalculateImageMipMapSize(width, height, TextureFormat(textureFormat), mipLevels);
    if (size <= 0 || size > int64_t(m_BakedData.size()) || mipLevels > CalculateMipMapCount(width, height, 1))
        return false;
    ResetUploadedParameters();
    Upload(m_BakedData.data(), m_BakedParameters, 0, kBaked);
    m_BakedData.clear();
    return true;
}

void ProceduralTexture::UploadSubstanceResult(SubstanceOutputImage& image) {
    if (!image.mipCount) image.mipCount = uint8_t(CalculateMipMapCount(image.width, image.height, 1));
    Upload(image.pixels.data(), {image.width, image.height, image.mipCount, m_UploadFormat},
           std::min(GetGlobalMipLimit(), image.mipCount - 1), kGenerated);
    if (m_Material && m_Material->KeepsPixels() && m_UploadFormat == RGBA32) {
        m_BakedData.assign(image.pixels.begin(), image.pixels.end());
        m_BakedParameters = m_Uploaded;
    }
    if (m_SourceTextureID != TextureID::None) RebindToMaterial();
}

void ProceduralTexture::UnloadFromGfxDevice(bool) {
    if (std::exchange(m_UploadState, kNothingUploaded) != kNothingUploaded)
        GetGfxDevice().DeleteTexture(GetTextureID());
}

bool ProceduralTexture::CanBeUploadedAgain() const {
    if (m_BakedParameters.width == 0) return m_UploadState != kGenerated;
    return !m_BakedData.empty() || IsInFile();
}

void ProceduralTexture::UploadToGfxDevice() {
    if (m_BakedParameters.width == 0) {
        if (m_UploadState > kPlaceholder) return;
        ResetUploadedParameters();
        return UploadPlaceholder();
    }
    if (!m_BakedData.empty()) {
        UploadBakedData();
        return;
    }
    // Only the pixels are wanted: the rest may have changed since.
    const auto kept = std::tuple(m_Settings, m_TextureUID, m_AlphaSourceUID);
    GetPersistentManager().ReloadFromDisk(*this);
    std::tie(m_Settings, m_TextureUID, m_AlphaSourceUID) = kept;
    ApplySettings();
}

// The material

bool ProceduralTexture::SetSubstanceMaterial(ProceduralMaterial& material) {
    if (!m_Material) m_Material = &material;
    return m_Material == &material;
}
void ProceduralTexture::ForgetSubstanceMaterial(ProceduralMaterial& material) {
    if (m_Material == &material) m_Material = nullptr;
}

void ProceduralTexture::ReleaseMainThreadResources() {
    if (m_Material) {
        InstanceIDMap::Unlock worker; // the worker may need the map to finish
        if (SubstanceSystem* system = GetSubstanceSystem()) system->NotifyTextureDestruction(*this);
        std::exchange(m_Material, nullptr)->ForgetTexture(*this);
    }
    if (GetTextureID() != TextureID::None) ProceduralTexture::UnloadFromGfxDevice(true);
    Super::ReleaseMainThreadResources();
}

void ProceduralTexture::RebindToMaterial() {
    const TextureID source = std::exchange(m_SourceTextureID, TextureID::None);
    const ShadeWork::PropertySheet* sheet = m_Material ? m_Material->GetProperties() : nullptr;
    if (!sheet || source == TextureID::None) return;
    for (const auto& [name, slot] : sheet->GetTexEnvs())
        if (slot.textureID == source) m_Material->SetTexture(name, this);
}

ProceduralTexture* ProceduralTexture::Clone(ProceduralTexture& source, ProceduralMaterial* material) {
    auto* texture = CreateObject<ProceduralTexture>();
    texture->m_SubstanceMaterial = material;
    texture->m_Material = material;
    texture->m_TextureUID = source.m_TextureUID;
    texture->m_Type = source.m_Type;
    texture->m_AlphaSource = source.m_AlphaSource;
    texture->m_AlphaSourceUID = source.m_AlphaSourceUID;
    texture->m_AlphaSourceIsGrayscale = source.m_AlphaSourceIsGrayscale;
    texture->m_Mipmaps = source.m_Mipmaps;
    texture->m_Format = source.m_Format;
    texture->m_UploadFormat = source.GetUploadFormat();
    texture->m_SourceTextureID = source.GetTextureID();
    texture->SetName(source.GetName());
    texture->SetUsageMode(source.m_UsageMode);
    texture->SetColorSpace(source.m_ColorSpace);
    return texture;
}
