#include "Runtime/Terrain/Details/DetailDatabase.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Textures/TextureAtlas.h"

bool DetailDatabase::IsPatchSound(const DetailPatch& patch) const {
    return patch.numberOfObjects.size() == patch.layerIndices.size() * size_t(patchSamples * patchSamples) &&
           std::ranges::all_of(patch.layerIndices, [this](uint8_t index) { return index < prototypes.size(); });
}

void DetailDatabase::CheckConsistency() {
    if (patchCount < 0 || patches.size() != size_t(patchCount) * size_t(patchCount) || patchSamples < 1 ||
        patchSamples > kMaxPatchSamples) {
        m_Owner.ReportDamage("its detail patches do not fit their count or their resolution");
        patches.clear();
        patchCount = 0;
        patchSamples = 1;
    }
    bool isAnyDamaged = false;
    for (DetailPatch& patch : patches)
        if (!IsPatchSound(patch)) {
            patch = {};
            isAnyDamaged = true;
        }
    if (isAnyDamaged) m_Owner.ReportDamage("detail patches name missing prototypes or have the wrong size");
    if (!preloadTextures.empty() && preloadTextures.size() != prototypes.size()) {
        m_Owner.ReportDamage("its preloaded textures do not fit its detail prototypes");
        preloadTextures.clear();
    }
}

// ---- Prototypes

static constexpr Vector3f kUp = {0, 1, 0};
static constexpr ColorRGBA32 kWhite = {255, 255, 255, 255};

static DetailGeometry MakeQuad() {
    constexpr ColorRGBA32 kFoot = {160, 160, 160, 0}; // darkened; alpha 0 keeps the foot from waving
    return {.vertices = {{-0.5f, 0, 0}, {-0.5f, 1, 0}, {0.5f, 1, 0}, {0.5f, 0, 0}},
            .normals = {kUp, kUp, kUp, kUp},
            .uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}},
            .colors = {kFoot, kWhite, kWhite, kFoot},
            .indices = {0, 1, 2, 2, 3, 0}};
}

static DetailGeometry CopyGeometry(const Mesh& mesh) {
    if (!mesh.HasVertexData() || !mesh.HasIndexData() || !mesh.HasChannel(kShaderChannelTexCoord0)) return {};
    Mesh::Triangles triangles;
    mesh.GetTriangles(triangles);
    const size_t count = mesh.GetVertexCount();
    DetailGeometry geometry = {.vertices = TerrainVector<Vector3f>(count),
                               .normals = TerrainVector<Vector3f>(count, kUp),
                               .uvs = TerrainVector<Vector2f>(count),
                               .colors = TerrainVector<ColorRGBA32>(count, kWhite),
                               .indices = TerrainVector<uint16_t>(triangles.begin(), triangles.end())};
    mesh.ExtractVertexArray(geometry.vertices.data());
    mesh.GetVertexData().ReadChannel(kShaderChannelNormal, geometry.normals.data());
    mesh.ExtractUvArray(0, geometry.uvs.data());
    mesh.ExtractColorArray(geometry.colors.data());
    return geometry;
}

/// Fills in the prototype's geometry. Returns its texture, or null.
static Texture2D* RefreshPrototype(const DetailPrototype& prototype, DetailGeometry& geometry) {
    geometry = {};
    if (!prototype.usePrototypeMesh) {
        Texture2D* texture = prototype.prototypeTexture;
        if (texture) geometry = MakeQuad();
        return texture;
    }
    const GameObject* object = prototype.prototype;
    if (!object || prototype.renderMode == kDetailBillboard) return nullptr; // only a quad can face the camera
    const Renderer* renderer = object->FindComponent<Renderer>();
    const MeshFilter* filter = object->FindComponent<MeshFilter>();
    Material* material = renderer && renderer->GetMaterialCount() == 1 ? renderer->GetMaterial(0).Deref() : nullptr;
    const Mesh* mesh = filter ? filter->GetMeshPPtr().Deref() : nullptr;
    if (material && mesh) geometry = CopyGeometry(*mesh);
    if (geometry.indices.empty()) return nullptr;
    return DynamicCast<Texture2D>(material->GetTexture(TerrainProperty::mainTex));
}

void DetailDatabase::PackAtlas(std::span<Texture2D* const> textures) {
    constexpr int kMaxAtlasSize = 2048;
    Texture2D& atlas = m_Atlas.GetOrCreate();
    // The atlas stays white if no prototype has a texture.
    if (atlas.InitTexture(2, 2, ARGB32, Texture2D::kInitMipMaps | Texture2D::kInitKeepsDeviceCopy))
        memset(atlas.GetImageData(), 0xFF, atlas.GetExtraMemoryUsed());
    atlas.SetStoredColorSpace(
        std::ranges::any_of(textures, [](Texture2D* texture) { return texture && texture->GetStoredColorSpace(); }));
    m_AtlasRectangles.assign(textures.size(), {});
    PackTexturesIntoAtlas(atlas, kMaxAtlasSize, textures, m_AtlasRectangles, 0, false, false);
    if (!IsCompressedTextureFormat(atlas.GetTextureFormat())) atlas.RebuildMipMap();
}

void DetailDatabase::BuildAtlasFromPreload() {
    TerrainVector<Texture2D*> textures(preloadTextures.begin(), preloadTextures.end());
    const auto isUsable = [](Texture2D* texture) { return texture && CanReadPixelsOnThisThread(*texture); };
    if (!textures.empty() && std::ranges::all_of(textures, isUsable)) PackAtlas(textures);
}

void DetailDatabase::UpdateIfDirty() {
    if (!std::exchange(m_IsDirty, false)) return;
    m_Geometry.resize(prototypes.size());
    if (prototypes.empty()) return;
    TerrainVector<Texture2D*> textures(prototypes.size());
    for (size_t i = 0; i < prototypes.size(); ++i) textures[i] = RefreshPrototype(prototypes[i], m_Geometry[i]);

    const bool wasPackedWhileLoading = m_Atlas.IsUnregistered();
    if (!wasPackedWhileLoading) PackAtlas(textures);
    m_Atlas.Upload();
    // The pictures touch in the atlas. Half a texel of inset keeps filtering from reading a neighbour.
    const Texture2D& atlas = *m_Atlas.Get();
    const Vector2f inset = {0.5f / float(atlas.GetDataWidth()), 0.5f / float(atlas.GetDataHeight())};
    for (size_t i = 0; i < prototypes.size(); ++i) {
        const Rectf& place = m_AtlasRectangles[i];
        const Vector2f corner = {place.x, place.y}, size = {place.width, place.height};
        for (Vector2f& uv : m_Geometry[i].uvs)
            uv = Max(corner + inset, Min(corner + Scale(size, uv), corner + size - inset));
    }
}
