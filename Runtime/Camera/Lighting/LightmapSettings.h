#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Vector4.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"

class LightProbes;
class Texture2D;

enum LightmapsMode : int { kSingleLightmaps, kDualLightmaps, kDirectionalLightmaps };

struct LightmapData {
    static constexpr const char* kTypeName = "LightmapData";
    PPtr<Texture2D> lightmap{InstanceID()};
    PPtr<Texture2D> indirectLightmap{InstanceID()};

    template <class Kind> void Transfer(Kind& transfer);
};

/// A level's baked light: lightmaps, which renderers name by index, and light probes.
class LightmapSettings : public LevelGameManager {
    ENGINE_CLASS(LightmapSettings, LevelGameManager, 157)
public:
    static constexpr int kMaxLightmaps = 254; // renderers give the indices 254 and 255 other meanings

    struct LightmapTextures {
        TextureID lightmap = TextureID::None, indirect = TextureID::None;
    };

    LightmapsMode GetLightmapsMode() const { return LightmapsMode(m_LightmapsMode); }
    bool HasDualLightmaps() const { return m_LightmapsMode == kDualLightmaps; }
    bool UseDualLightmapsInForward() const { return HasDualLightmaps() && m_UseDualLightmapsInForward; }
    LightProbes* GetLightProbes() const;

    std::span<const LightmapData> GetLightmaps() const { return m_Lightmaps; }
    void AppendLightmaps(std::span<const LightmapData> lightmaps); // reports and drops those beyond the limit
    /// Null when there is no such lightmap, or its texture is missing.
    const LightmapTextures* FindLightmapTextures(size_t index) const {
        return index < m_Textures.size() && m_Textures[index].lightmap != TextureID::None ? &m_Textures[index]
                                                                                          : nullptr;
    }

    void AwakeAfterLoad(AwakeMode mode) override;

private:
    void RebuildTextureTable();

    PPtr<LightProbes> m_LightProbes{InstanceID()};
    Vector<LightmapData, MemLabel::Manager> m_Lightmaps;
    int m_LightmapsMode = kDualLightmaps;
    int m_BakedColorSpace = 0;
    bool m_UseDualLightmapsInForward = false;

    Vector<LightmapTextures, MemLabel::Manager> m_Textures; // parallel to m_Lightmaps
};

/// The current level's settings. Before any level has brought some, default ones are made.
LightmapSettings& GetLightmapSettings();

/// Binds a renderer's lightmap and sets the lightmap keywords; false, with the keywords off, when it has none.
/// alsoMatrix: fixed-function passes read the tiling and offset as a texture matrix.
bool SetupLightmapKeywordsAndTextures(const LightmapSettings& settings, int lightmapIndex, const Vector4f& tilingOffset,
                                      bool alsoMatrix);
