// The mesh of one detail patch.
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/VegetationMath.h"
#include <cassert>
#include <numbers>

namespace {
/// An ordered dither from 0 to 1, which spreads fractions of instances evenly over the samples.
float GetDither(int column, int row) {
    static constexpr uint8_t kMatrix[8][8] = {{1, 49, 13, 61, 4, 52, 16, 64}, {33, 17, 45, 29, 36, 20, 48, 32},
                                              {9, 57, 5, 53, 12, 60, 8, 56},  {41, 25, 37, 21, 44, 28, 40, 24},
                                              {3, 51, 15, 63, 2, 50, 14, 62}, {35, 19, 47, 31, 34, 18, 46, 30},
                                              {11, 59, 7, 55, 10, 58, 6, 54}, {43, 27, 39, 23, 42, 26, 38, 22}};
    return (kMatrix[column % 8][row % 8] - 0.5f) / 64;
}

/// From 0 to less than 1, so that an instance stays within its sample.
float DrawFraction(Rand& random) { return float(random.Next() & 0x7FFFFF) * 0x1p-23f; }

class DetailMeshBuilder {
public:
    DetailMeshBuilder(const Heightmap& heightmap, DetailRenderMode mode)
        : m_Heightmap(heightmap),
          m_Size(heightmap.TerrainSize()),
          m_Mode(mode) {}

    int CountInstancesThatFit(const DetailGeometry& geometry) const {
        return (DetailDatabase::kMaxPatchVertices - int(m_All.vertices.size())) / int(geometry.vertices.size());
    }

    /// `place` runs from 0 to 1 across the terrain.
    void AddInstance(const DetailPrototype& prototype, const DetailGeometry& geometry, Vector2f place, Rand& random) {
        const Vector3f foot = {place.x * m_Size.x, m_Heightmap.InterpolatedHeightAt(place.x, place.y),
                               place.y * m_Size.z};
        const float health = TerrainNoise(prototype.noiseSpread * foot.x, prototype.noiseSpread * foot.z);
        const Vector2f size = Lerp(Vector2f{prototype.minWidth, prototype.minHeight},
                                   Vector2f{prototype.maxWidth, prototype.maxHeight}, health);
        const ColorRGBA32 tint = ColorRGBA32::FromColorRGBAf(Lerp(prototype.dryColor, prototype.healthyColor, health));

        for (uint16_t index : geometry.indices) m_All.indices.push_back(uint16_t(index + m_All.vertices.size()));
        for (ColorRGBA32 color : geometry.colors) m_All.colors.push_back(ModulateColor(color, tint));
        m_All.uvs.insert(m_All.uvs.end(), geometry.uvs.begin(), geometry.uvs.end());
        m_LightmapUvs.resize(m_All.uvs.size(), place);
        if (m_Mode == kDetailBillboard)
            AddBillboard(foot, size);
        else
            AddTurned(geometry, foot, size, DrawFraction(random));
        // Grass is lit like the ground, so it has the ground's normals.
        if (m_Mode != kDetailVertexLit)
            m_All.normals.resize(m_All.vertices.size(), m_Heightmap.InterpolatedNormalAt(place.x, place.y));
    }

    Mesh* MakeMesh() const {
        if (m_All.indices.empty()) return nullptr;
        uint32_t channels = kPositionChannel | kNormalChannel | kColorChannel | kUv0Channel | kUv1Channel;
        if (m_Mode == kDetailBillboard) channels |= kTangentChannel;

        Mesh* mesh = CreateObject<Mesh>();
        mesh->SetHideFlags(kHideAndDontSave);
        mesh->ResizeVertexChannels(uint32_t(m_All.vertices.size()), channels);
        VertexData& vertices = mesh->GetVertexData();
        vertices.WriteChannel(kShaderChannelVertex, m_All.vertices.data());
        vertices.WriteChannel(kShaderChannelNormal, m_All.normals.data());
        vertices.WriteChannel(kShaderChannelColor, m_All.colors.data());
        vertices.WriteChannel(kShaderChannelTexCoord0, m_All.uvs.data());
        vertices.WriteChannel(kShaderChannelTexCoord1, m_LightmapUvs.data());
        vertices.WriteChannel(kShaderChannelTangent, m_Corners.data());
        mesh->SetIndices(m_All.indices.data(), uint32_t(m_All.indices.size()), 0, kPrimitiveTriangles,
                         kIndicesAre16Bit);
        mesh->SetChannelsDirty(channels, true);
        mesh->RecalculateBounds();

        AABB bounds = mesh->GetBounds();
        const float reach = std::max(m_LargestCorner.x, m_LargestCorner.y);
        bounds.center.y += m_LargestCorner.y / 2;
        bounds.extent += Vector3f{reach, m_LargestCorner.y / 2, reach};
        mesh->SetBounds(bounds);
        return mesh;
    }

private:
    /// All four vertices lie at the foot. The shader moves them to the corners, whose offsets are in the tangents.
    void AddBillboard(const Vector3f& foot, Vector2f size) {
        const float half = size.x / 2;
        m_All.vertices.insert(m_All.vertices.end(), 4, foot);
        m_Corners.insert(m_Corners.end(), {{-half, 0}, {-half, size.y}, {half, size.y}, {half, 0}});
        m_LargestCorner = Max(m_LargestCorner, Vector2f{half, size.y});
    }

    void AddTurned(const DetailGeometry& geometry, const Vector3f& foot, Vector2f size, float turns) {
        const float halfAngle = turns * std::numbers::pi_v<float>;
        const Quaternionf rotation = {0, std::sin(halfAngle), 0, std::cos(halfAngle)};
        Matrix4x4f matrix;
        matrix.SetTRS(foot, rotation, {size.x, size.y, size.x});
        for (const Vector3f& vertex : geometry.vertices) m_All.vertices.push_back(matrix.TransformPoint(vertex));
        if (m_Mode != kDetailVertexLit) return;
        for (const Vector3f& normal : geometry.normals) m_All.normals.push_back(RotateVector(rotation, normal));
    }

    const Heightmap& m_Heightmap;
    const Vector3f m_Size;
    const DetailRenderMode m_Mode;
    DetailGeometry m_All;
    TerrainVector<Vector2f> m_LightmapUvs;
    TerrainVector<Vector4f> m_Corners;
    Vector2f m_LargestCorner;
};
} // namespace

Mesh* DetailDatabase::BuildPatchMesh(int x, int y, DetailRenderMode mode, float density) const {
    assert(!m_IsDirty && "call UpdateIfDirty first");
    constexpr uint32_t kSeedsPerPatch = 1013;
    const uint32_t patchSeed = uint32_t(x * patchCount + y) * kSeedsPerPatch;
    const DetailPatch& patch = GetPatch(x, y);
    const size_t side = size_t(patchSamples);
    DetailMeshBuilder builder(m_Owner.GetHeightmap(), mode);

    for (size_t entry = 0; entry < patch.numberOfObjects.size(); ++entry) {
        const uint8_t index = patch.layerIndices[entry / (side * side)];
        const DetailGeometry& geometry = m_Geometry[index];
        if (!patch.numberOfObjects[entry] || prototypes[index].renderMode != mode || geometry.indices.empty()) continue;

        const int column = int(entry % side), row = int(entry / side % side);
        const int wanted = std::min<int>(patch.numberOfObjects[entry], builder.CountInstancesThatFit(geometry));
        Rand random(patchSeed + uint32_t(entry));
        for (int count = FloatToInt(GetDither(column, row) + float(wanted) * density); count > 0; --count) {
            const float u = (float(x) + (float(column) + DrawFraction(random)) / float(side)) / float(patchCount);
            const float v = (float(y) + (float(row) + DrawFraction(random)) / float(side)) / float(patchCount);
            builder.AddInstance(prototypes[index], geometry, {u, v}, random);
        }
    }
    return builder.MakeMesh();
}
