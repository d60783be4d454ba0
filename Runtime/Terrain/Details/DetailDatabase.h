#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Terrain/GeneratedTexture.h"
#include "Runtime/Terrain/TerrainVector.h"

class GameObject;
class Mesh;
class TerrainData;
class TreeDatabase;

enum DetailRenderMode : int { kDetailBillboard, kDetailVertexLit, kDetailWaving, kDetailRenderModeCount };

/// One kind of grass or small mesh. Perlin noise over the ground blends its instances between dry, with the minimum
/// size and the dry colour, and healthy, with the maximum size and the healthy colour.
struct DetailPrototype {
    static constexpr const char* kTypeName = "DetailPrototype";
    PPtr<GameObject> prototype{0};
    PPtr<Texture2D> prototypeTexture{0};
    float minWidth = 1, maxWidth = 2, minHeight = 1, maxHeight = 2;
    float noiseSpread = 10; // noise cells per world unit
    float bendFactor = 1;
    ColorRGBAf healthyColor = ColorRGBA32{67, 249, 42, 255}.ToColorRGBAf();
    ColorRGBAf dryColor = ColorRGBA32{205, 188, 26, 255}.ToColorRGBAf();
    float lightmapFactor = 1;
    int renderMode = kDetailWaving;
    int usePrototypeMesh = 0; // 0 means a quad with prototypeTexture

    template <class Kind> void Transfer(Kind& transfer);
};

/// The geometry of a prototype, with texture coordinates in the atlas. Empty if the prototype is unusable.
struct DetailGeometry {
    TerrainVector<Vector3f> vertices, normals;
    TerrainVector<Vector2f> uvs;
    TerrainVector<ColorRGBA32> colors; // alpha is how much the vertex waves
    TerrainVector<uint16_t> indices;
};

/// A square of ground, and how many details stand on each of its samples.
struct DetailPatch {
    static constexpr const char* kTypeName = "DetailPatch";
    AABB bounds;
    TerrainVector<uint8_t> layerIndices;    // the prototypes that grow here
    TerrainVector<uint8_t> numberOfObjects; // a grid of counts for each of those, row by row along z
    bool isDirty = false;                   // its meshes are outdated

    template <class Kind> void Transfer(Kind& transfer);
};

/// A terrain's grass and small meshes. No instance is stored: each is placed by random numbers that are seeded with
/// its sample, so a patch's mesh is the same whenever it is built.
class DetailDatabase {
public:
    static constexpr const char* kTypeName = "DetailDatabase";
    static constexpr int kMaxPatchVertices = 50000;
    static constexpr int kMaxPatchSamples = 1024;

    /// The trees are stored among its fields.
    DetailDatabase(TerrainData& owner, TreeDatabase& trees) : m_Owner(owner), m_Trees(trees) {}

    const DetailPatch& GetPatch(int x, int y) const { return patches[size_t(x + y * patchCount)]; }
    bool IsPatchEmpty(int x, int y) const { return GetPatch(x, y).numberOfObjects.empty(); }
    bool IsPatchDirty(int x, int y) const { return GetPatch(x, y).isDirty; }

    // The prototypes' geometry, and the atlas of their textures
    void MarkDirty() { m_IsDirty = true; }
    void UpdateIfDirty();
    void BuildAtlasFromPreload(); // called on the loading thread
    Texture2D* GetAtlas() const { return m_Atlas.Get(); }
    void ReleaseAtlas() { m_Atlas.Release(); }

    /// Makes a mesh of the patch's details of one mode, in the terrain's space, which the caller owns. Returns null if
    /// there are none. The density runs from 0 to 1.
    Mesh* BuildPatchMesh(int x, int y, DetailRenderMode mode, float density) const;

    void CheckConsistency();
    template <class Kind> void Transfer(Kind& transfer);

    // Stored fields
    TerrainVector<DetailPatch> patches;
    TerrainVector<DetailPrototype> prototypes;
    int patchCount = 0;   // along one side of the terrain
    int patchSamples = 8; // along one side of a patch
    TerrainVector<Vector3f> randomRotations;
    ColorRGBAf wavingGrassTint = {0.7f, 0.6f, 0.5f, 0};
    float wavingGrassStrength = 0.5f, wavingGrassAmount = 0.5f, wavingGrassSpeed = 0.5f;
    TerrainVector<PPtr<Texture2D>> preloadTextures; // one for each prototype, or empty

private:
    bool IsPatchSound(const DetailPatch& patch) const;
    void PackAtlas(std::span<Texture2D* const> textures);

    TerrainData& m_Owner;
    TreeDatabase& m_Trees;
    bool m_IsDirty = true;
    TerrainVector<DetailGeometry> m_Geometry; // one for each prototype
    TerrainVector<Rectf> m_AtlasRectangles;
    GeneratedTexture m_Atlas;
};
