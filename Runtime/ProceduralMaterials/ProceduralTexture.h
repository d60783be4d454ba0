#pragma once
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/ProceduralMaterials/SubstanceOutputImage.h"
#include "Runtime/Textures/Texture.h"
#include <atomic>

class ProceduralMaterial;

/// Describes an image on the device or in a file. Format 60, which doesn't exist, means no image.
struct TextureParameters {
    static constexpr const char* kTypeName = "TextureParameters";
    int width = 0, height = 0, mipLevels = 0, textureFormat = 60;

    bool operator==(const TextureParameters&) const = default;
    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(width, "width");
        transfer.Transfer(height, "height");
        transfer.Transfer(mipLevels, "mipLevels");
        transfer.Transfer(textureFormat, "textureFormat");
    }
};

/// Files hold a choice: 0 is PVRTC with alpha, 2 without, and 1 and 3 are uncompressed.
TextureFormat SubstanceFormatToTextureFormat(int format);

/// An image that a procedural material makes. Until then, the texture shows the image that was stored with it, or a
/// placeholder of one pixel.
class ProceduralTexture : public Texture {
    ENGINE_CLASS(ProceduralTexture, Texture, 186)
public:
    enum UploadState { kNothingUploaded, kPlaceholder, kBaked = 3, kGenerated = 4 };
    /// Usages whose channels are stored in another order.
    enum Usage { kSwizzledNormals = 3, kNormals = 4 };

    static ProceduralTexture* Clone(ProceduralTexture& source, ProceduralMaterial* material);

    void UploadSubstanceResult(SubstanceOutputImage& image);
    void ResetUploadedParameters() { m_Uploaded = {}; } // the next image makes a new texture on the device
    bool CanBeUploadedAgain() const;                    // false if only the device has the image
    UploadState GetUploadState() const { return m_UploadState; }
    TextureFormat GetUploadFormat() const { return m_UploadFormat; }

    /// The first material that claims the texture makes its images. False for any other.
    bool SetSubstanceMaterial(ProceduralMaterial& material);
    ProceduralMaterial* GetSubstanceMaterial() const { return m_Material; }
    void ForgetSubstanceMaterial(ProceduralMaterial& material);

    // An output has one UID in the package, and another in the linked graph.
    struct UID {
        uint32_t linked = 0, package = 0;
    };
    UID GetSubstanceTextureUID() const { return m_TextureUID; }
    void SetSubstanceTextureUID(uint32_t linked) { m_TextureUID.linked = linked; }
    UID GetAlphaSourceUID() const { return m_AlphaSourceUID; }
    void SetAlphaSourceUID(UID uid) { m_AlphaSourceUID = uid; }
    uint32_t linkedUID = 0; // UID of the output from which PackSubstances derives the texture's own

    int GetType() const { return m_Type; }
    int GetAlphaSource() const { return m_AlphaSource; } // the type of the texture that gives the alpha; 0 for none
    bool IsAlphaSourceGrayscale() const { return m_AlphaSourceIsGrayscale; }
    int GetMipSetting() const { return m_Mipmaps; } // the most mip levels; 0 means all

    TextureDimension GetDimension() const override { return kTexDim2D; }
    bool ExtractImage(const ImageView&, int) override { return false; }
    int GetDataWidth() const override { return m_Uploaded.width; }
    int GetDataHeight() const override { return m_Uploaded.height; }
    bool HasMipMap() const override { return m_Uploaded.mipLevels > 1; }
    int CountMipmaps() const override { return m_Uploaded.mipLevels; }
    void UnloadFromGfxDevice(bool forceUnloadAll) override;
    void UploadToGfxDevice() override;

    void AwakeAfterThreadedLoad() override { ResolveUploadFormat(); }
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

protected:
    ~ProceduralTexture() override { ProceduralTexture::ReleaseMainThreadResources(); }

private:
    void ResolveUploadFormat();
    void UploadPlaceholder();
    bool UploadBakedData(); // false when the stored bytes are no such image
    void Upload(const uint8_t* pixels, const TextureParameters& parameters, int skippedLevels, UploadState state);
    void RebindToMaterial();

    PPtr<ProceduralMaterial> m_SubstanceMaterial;
    ProceduralMaterial* m_Material = nullptr; // each clears the other's pointer when it is destroyed
    UID m_TextureUID, m_AlphaSourceUID;
    int m_Type = 0, m_AlphaSource = 0;
    bool m_AlphaSourceIsGrayscale = true;
    int m_Mipmaps = 0, m_Format = 0;
    std::atomic<TextureFormat> m_UploadFormat = PVRTC_RGBA4; // the worker may read it while the texture wakes
    UploadState m_UploadState = kNothingUploaded;
    TextureParameters m_Uploaded, m_BakedParameters;
    Vector<uint8_t, MemLabel::Texture> m_BakedData; // all mip levels
    TextureID m_SourceTextureID = TextureID::None;  // texture that this copy will replace in its material
};
