#include "Runtime/Terrain/Trees/TreeBillboards.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include <numeric>

namespace {
constexpr uint32_t kChannels = kPositionChannel | kColorChannel | kUv0Channel | kUv1Channel;

/// Matches the mesh's layout of kChannels.
struct BillboardVertex {
    Vector3f root;
    ColorRGBA32 color;
    Vector2f imposter; // x is u in the texture, y the offset from the quad's middle as seen from above
    Vector2f offset;   // from the root, sideways and upwards, as seen from the side
};
static_assert(sizeof(BillboardVertex) == 32);

/// Returns the quad's bounds. An imposter's image is at least as high as it is wide.
AABB WriteQuad(const Forest& forest, int index, std::span<const Rectf> imposters, BillboardVertex* quad) {
    const TreeInstance& tree = forest.GetTree(index);
    const TreePrototypeData& prototype = forest.GetPrototype(index);
    const Vector3f root = forest.GetRoot(index);
    const ColorRGBA32 color = ColorRGBA32::FromColorRGBAf(
        GammaToActiveColorSpace(tree.color.ToColorRGBAf() * tree.lightmapColor.ToColorRGBAf()));

    const float imageHeight = std::max(prototype.height, prototype.width);
    const float padding = (imageHeight - prototype.height) / 2;
    const float halfSize = tree.widthScale * imageHeight / 2, halfWidth = tree.widthScale * prototype.width / 2;
    const float lower = -tree.heightScale * (prototype.height - prototype.top + padding);
    const float upper = tree.heightScale * (prototype.top + padding);
    const Rectf& image = imposters[size_t(tree.index)];
    quad[0] = {root, color, {image.x, -halfSize}, {-halfWidth, lower}};
    quad[1] = {root, color, {image.GetXMax(), -halfSize}, {halfWidth, lower}};
    quad[2] = {root, color, {image.x, halfSize}, {-halfWidth, upper}};
    quad[3] = {root, color, {image.GetXMax(), halfSize}, {halfWidth, upper}};

    const float middle = tree.heightScale * (prototype.top - prototype.height / 2);
    return {root + Vector3f{0, middle, 0}, {halfWidth, tree.heightScale * prototype.height / 2, halfWidth}};
}

void SetQuadOrder(Mesh& mesh, std::span<const uint16_t> quads) {
    TempVector<uint16_t> indices;
    indices.reserve(6 * quads.size());
    for (uint16_t quad : quads)
        for (int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(uint16_t(4 * quad + corner));
    mesh.SetIndices(indices.data(), uint32_t(indices.size()), 0, kPrimitiveTriangles,
                    kIndicesAre16Bit | kFirstSubMeshIsWholeMesh);
}

TempVector<uint16_t> ListQuads(size_t count) {
    TempVector<uint16_t> quads(count);
    std::iota(quads.begin(), quads.end(), 0);
    return quads;
}

std::span<const int> GetTreesOfMesh(std::span<const int> trees, size_t mesh) {
    const std::span<const int> rest = trees.subspan(mesh * TreeBillboards::kMaxQuadsPerMesh);
    return rest.first(std::min(rest.size(), TreeBillboards::kMaxQuadsPerMesh));
}

Mesh* CreateBillboardMesh(bool isDynamic) {
    Mesh* mesh = CreateObject<Mesh>();
    mesh->SetHideFlags(kDontSave);
    mesh->SetName("tree billboard");
    if (isDynamic) mesh->MarkDynamic();
    return mesh;
}
} // namespace

TreeBillboards::TreeBillboards(bool isDynamic) : m_IsDynamic(isDynamic) {}

void TreeBillboards::Clear() { m_Meshes.clear(); }

void TreeBillboards::FillBillboardMesh(const Forest& forest, std::span<const int> trees,
                                       std::span<const Rectf> imposters) {
    m_Meshes.resize((trees.size() + kMaxQuadsPerMesh - 1) / kMaxQuadsPerMesh);
    MinMaxAABB bounds;
    for (size_t i = 0; i < m_Meshes.size(); ++i) {
        if (!m_Meshes[i].Get()) m_Meshes[i].Reset(CreateBillboardMesh(m_IsDynamic));
        Mesh& mesh = *m_Meshes[i].Get();
        const std::span<const int> part = GetTreesOfMesh(trees, i);
        mesh.Clear(true);
        mesh.ResizeVertexChannels(uint32_t(4 * part.size()), kChannels);
        auto* vertices = reinterpret_cast<BillboardVertex*>(mesh.GetVertexData().GetData());
        for (size_t quad = 0; quad < part.size(); ++quad) {
            const AABB box = WriteQuad(forest, part[quad], imposters, vertices + 4 * quad);
            bounds.Encapsulate(box.GetMin());
            bounds.Encapsulate(box.GetMax());
        }
        m_Bounds = AABB(bounds);
        mesh.SetBounds(m_Bounds);
        mesh.SetChannelsDirty(kChannels, false);
        SetQuadOrder(mesh, ListQuads(part.size()));
    }
}

// A leaf has several meshes only if its trees stand on one spot, so it is enough to sort within each mesh.
void TreeBillboards::Sort(const Forest& forest, std::span<const int> trees, const Vector3f& towardsCamera) {
    for (size_t i = 0; i < m_Meshes.size(); ++i) {
        Mesh* mesh = m_Meshes[i].Get();
        if (!mesh) continue;
        const std::span<const int> part = GetTreesOfMesh(trees, i);
        TempVector<uint16_t> quads = ListQuads(part.size());
        std::ranges::sort(quads, {}, [&](uint16_t quad) {
            return std::pair(Dot(towardsCamera, forest.GetTree(part[quad]).position), quad);
        });
        SetQuadOrder(*mesh, quads);
    }
}
