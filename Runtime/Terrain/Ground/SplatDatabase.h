#pragma once
#include "Runtime/Math/Vector2.h"
#include "Runtime/Terrain/GeneratedTexture.h"
#include "Runtime/Terrain/TerrainVector.h"

class TerrainData;

/// One of the textures that the ground is painted with.
struct SplatPrototype {
    static constexpr const char* kTypeName = "SplatPrototype";
    PPtr<Texture2D> texture{0}, normalMap{0};
    Vector2f tileSize = {15, 15}; // in world units
    Vector2f tileOffset;

    template <class Kind> void Transfer(Kind& transfer);
};

/// The ground's textures, the alphamaps that weigh them, and the base map: all of them blended at a low resolution,
/// for the distance. Alphamap k holds the weights of the splats 4k to 4k + 3 in its four channels.
class SplatDatabase {
public:
    static constexpr const char* kTypeName = "SplatDatabase";
    static constexpr int kSplatsPerAlphamap = 4, kMaxSplats = 128;
    static constexpr int kDefaultResolution = 512, kMaxResolution = 4096;

    explicit SplatDatabase(TerrainData& owner) : m_Owner(owner) {}

    int GetNeededAlphamapCount() const { return (int(splats.size()) + kSplatsPerAlphamap - 1) / kSplatsPerAlphamap; }
    Texture2D* GetAlphaTexture(int index) const; // null if it is missing
    void CreateMissingAlphamaps();               // new ones give all weight to the first splat
    /// Writes a byte for each splat of each texel. Missing alphamaps are reported, and have the weight 0.
    void GetAlphamapWeights(TerrainVector<uint8_t>& weights);

    Texture2D* GetBaseMap() const { return m_BaseMap.Get(); }
    bool UpdateBaseMapIfDirty();
    void RecalculateBaseMap(bool upload); // the loading thread may call it without the upload
    void UploadBaseMap() { m_BaseMap.Upload(); }
    void ReleaseBaseMap() { m_BaseMap.Release(); }

    void CheckConsistency();
    template <class Kind> void Transfer(Kind& transfer);

    // Stored fields
    TerrainVector<SplatPrototype> splats;
    TerrainVector<PPtr<Texture2D>> alphaTextures;
    int alphamapResolution = kDefaultResolution, baseMapResolution = kDefaultResolution;

private:
    void ValidateAlphamaps();

    TerrainData& m_Owner;
    GeneratedTexture m_BaseMap;
    bool m_IsBaseMapDirty = true;
};
