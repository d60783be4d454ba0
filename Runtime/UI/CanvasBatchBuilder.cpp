#include "Runtime/UI/CanvasBatchBuilder.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/GammaCurve.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Settings/PlayerSettings.h"
#include <algorithm>
#include <cassert>

namespace UI {

// ---- order

/// Not in the anonymous namespace, as CanvasBatchBuilder::Run refers to it.
struct CanvasSortKey {
    int32_t depth;
    InstanceID materialID, textureID;
    uint32_t elementIndex;
    auto operator<=>(const CanvasSortKey&) const = default;

    bool DrawsLike(const CanvasSortKey& other) const {
        return materialID == other.materialID && textureID == other.textureID;
    }
    int32_t GetDepthOnTopOf(const CanvasSortKey& below) const {
        return DrawsLike(below) ? below.depth : below.depth + 1;
    }
};

namespace {
struct Footprint {
    float left, bottom, right, top;

    bool Overlaps(const Footprint& other) const { // touching counts as overlapping
        return !(right < other.left || other.right < left || top < other.bottom || other.top < bottom);
    }
    void Add(const Footprint& other) {
        *this = {std::min(left, other.left), std::min(bottom, other.bottom), std::max(right, other.right),
                 std::max(top, other.top)};
    }
};

/// Upper bound of the depth that an element gets by overlapping any of some others.
class DepthBound {
public:
    bool CanRaise(const CanvasSortKey& key) const {
        const int32_t reachable = m_AreDeepestAlike ? key.GetDepthOnTopOf(m_Deepest) : m_Deepest.depth + 1;
        return reachable > key.depth;
    }
    void Add(const CanvasSortKey& key) {
        if (key.depth > m_Deepest.depth)
            *this = DepthBound(key);
        else if (key.depth == m_Deepest.depth)
            m_AreDeepestAlike &= key.DrawsLike(m_Deepest);
    }

    DepthBound() = default;

private:
    explicit DepthBound(const CanvasSortKey& deepest) : m_Deepest(deepest) {}

    CanvasSortKey m_Deepest = {-1, 0, 0, 0};
    bool m_AreDeepestAlike = true;
};

/// A key for each element that is drawn. Neighbours in the hierarchy tend to be neighbours on the screen, so the search
/// for overlaps tests groups of them first. It goes downwards from the top, where the deepest tend to be, and ends when
/// nothing below can raise the depth any more.
void ComputeDepths(std::span<const CanvasRenderElement> elements, TempVector<CanvasSortKey>& keys) {
    constexpr size_t kGroupSize = 16;
    keys.reserve(elements.size());
    struct GroupBounds {
        DepthBound own, ofAllUpToHere;
    };
    TempVector<Footprint> footprints, groups;
    TempVector<GroupBounds> bounds;
    footprints.reserve(elements.size());
    groups.reserve(elements.size() / kGroupSize + 1);
    bounds.reserve(elements.size() / kGroupSize + 1);

    for (const CanvasRenderElement& element : elements) {
        if (!element.IsDrawn()) continue;
        const Footprint own{element.bounds.min.x, element.bounds.min.y, element.bounds.max.x, element.bounds.max.y};
        CanvasSortKey key{0, element.materialID, element.textureID, uint32_t(&element - elements.data())};
        const bool isSearched = !bounds.empty() && bounds.back().ofAllUpToHere.CanRaise(key);
        for (size_t group = isSearched ? groups.size() : 0; group-- > 0;) {
            if (!groups[group].Overlaps(own)) continue;
            if (!bounds[group].ofAllUpToHere.CanRaise(key)) break;
            if (!bounds[group].own.CanRaise(key)) continue;
            const size_t end = std::min((group + 1) * kGroupSize, keys.size());
            for (size_t below = group * kGroupSize; below < end; ++below)
                if (footprints[below].Overlaps(own)) key.depth = std::max(key.depth, key.GetDepthOnTopOf(keys[below]));
        }
        if (keys.size() % kGroupSize == 0) {
            groups.push_back(own);
            bounds.push_back({{}, bounds.empty() ? DepthBound() : bounds.back().ofAllUpToHere});
        }
        groups.back().Add(own);
        bounds.back().own.Add(key);
        bounds.back().ofAllUpToHere.Add(key);
        footprints.push_back(own);
        keys.push_back(key);
    }
}

// ---- vertices

/// Writes elements one after the other, in the canvas's space and the active colour space.
class VertexWriter {
public:
    VertexWriter(UIVertex* out, float canvasAlpha)
        : m_Out(out),
          m_CanvasAlpha(ColorRGBA32::FromColorRGBAf({0, 0, 0, canvasAlpha}).ToColorRGBAf().a) {}

    void Write(const CanvasRenderElement& element) {
        assert(element.vertices.size() % kVerticesPerQuad == 0);
        if (element.vertices.empty()) return;
        ColorRGBAf tint = ToActiveSpace(element.color);
        tint.a *= m_CanvasAlpha * element.alpha;
        auto tinted = [&](ColorRGBA32 color) {
            return ColorRGBA32::FromColorRGBAf(ToActiveSpace(color.ToColorRGBAf()) * tint);
        };
        const Matrix4x4f matrix = element.matrix;
        const Matrix3x3f rotation = GetNormalMatrix(matrix);

        // Most vertices of an element share a colour.
        ColorRGBA32 lastColor = element.vertices[0].color, lastTinted = tinted(lastColor);
        for (const UIVertex& in : element.vertices) {
            if (in.color != lastColor) lastTinted = tinted(lastColor = in.color);
            const Vector3f tangent = rotation.TransformVector({in.tangent.x, in.tangent.y, in.tangent.z});
            *m_Out++ = {.position = matrix.TransformPoint(in.position),
                        .normal = rotation.TransformVector(in.normal),
                        .color = lastTinted,
                        .uv0 = in.uv0,
                        .uv1 = in.uv1,
                        .tangent = {tangent.x, tangent.y, tangent.z, in.tangent.w}};
        }
    }

private:
    ColorRGBAf ToActiveSpace(const ColorRGBAf& color) const { return m_IsLinear ? GammaToLinearSpace(color) : color; }

    static Matrix3x3f GetNormalMatrix(const Matrix4x4f& matrix) { // exact for uniform scales only
        constexpr float kLeastScale = 1e-6f;
        const float scale = Magnitude(matrix.GetAxis(0));
        const float inverse = scale > kLeastScale ? 1 / scale : 1;
        Matrix3x3f result;
        for (int column = 0; column < 3; ++column)
            for (int row = 0; row < 3; ++row) result.Get(row, column) = matrix.Get(row, column) * inverse;
        return result;
    }

    UIVertex* m_Out;
    const float m_CanvasAlpha; // rounded to 8 bits
    const bool m_IsLinear = GetActiveColorSpace() == kLinearColorSpace;
};

constexpr uint32_t kIndicesPerQuad = 6;

void AppendQuadSubMesh(Mesh& mesh, uint32_t firstVertex, uint32_t vertexCount) {
    const int subMesh = mesh.GetSubMeshCount();
    mesh.SetSubMeshCount(uint32_t(subMesh) + 1, false);
    mesh.SetIndices(nullptr, vertexCount / kVerticesPerQuad * kIndicesPerQuad, subMesh, kPrimitiveTriangles,
                    kIndicesAre16Bit | kReserveIndicesOnly | kKeepSubMeshBounds);
    uint16_t* index = mesh.GetSubMeshIndexData(subMesh);
    for (uint32_t quad = firstVertex; quad < firstVertex + vertexCount; quad += kVerticesPerQuad)
        for (uint32_t corner : {0, 1, 2, 2, 3, 0}) *index++ = uint16_t(quad + corner);
    mesh.RecalculateSubMeshVertexRange(subMesh);
}
} // namespace

/// The elements of one batch.
struct CanvasBatchBuilder::Run {
    const CanvasRenderElement* elements; // of the whole canvas
    std::span<const CanvasSortKey> keys;
    uint64_t vertexCount;

    const CanvasRenderElement& operator[](size_t index) const { return elements[keys[index].elementIndex]; }

    /// Returns the longest batch that begins with the first key and fits into one mesh. A nested canvas stands alone.
    static Run MakeBatch(const CanvasRenderElement* elements, std::span<const CanvasSortKey> keys) {
        Run run{elements, keys, 0};
        run.vertexCount = run[0].vertices.size();
        size_t count = 1;
        for (; count < keys.size() && keys[count].DrawsLike(keys[0]) && !run[0].nestedCanvas; ++count) {
            const uint64_t grownCount = run.vertexCount + run[count].vertices.size();
            if (grownCount > kMostVertices) break;
            run.vertexCount = grownCount;
        }
        run.keys = keys.first(count);
        return run;
    }
};

void CanvasBatchBuilder::BuildBatches(std::span<const CanvasRenderElement> elements, float canvasAlpha) {
    ++m_BuildCount;
    m_Batches.clear();
    m_Bounds = {};

    TempVector<CanvasSortKey> keys;
    ComputeDepths(elements, keys);
    if (!std::ranges::is_sorted(keys)) std::ranges::sort(keys);

    TempVector<Run> runs; // batches that go into the next mesh
    size_t meshCount = 0;
    uint32_t vertexCount = 0;
    auto finishMesh = [&] {
        if (!runs.empty()) FillMesh(GetOrCreateBatchMesh(meshCount++), runs, vertexCount, canvasAlpha);
        runs.clear();
        vertexCount = 0;
    };
    for (std::span<const CanvasSortKey> rest = keys; !rest.empty();) {
        const Run run = Run::MakeBatch(elements.data(), rest);
        rest = rest.subspan(run.keys.size());
        if (run.vertexCount > kMostVertices) {
            ReportError("Canvas element contains more than %d vertices. This is not supported", int(kMostVertices));
            continue;
        }
        if (vertexCount + run.vertexCount > kMostVertices) finishMesh();
        runs.push_back(run);
        vertexCount += uint32_t(run.vertexCount);
    }
    finishMesh();
    for (; m_BatchMeshes.size() > meshCount; m_BatchMeshes.pop_back()) DeleteSingleObject(m_BatchMeshes.back());
}

void CanvasBatchBuilder::FillMesh(Mesh& mesh, std::span<const Run> runs, uint32_t vertexCount, float canvasAlpha) {
    // Elements that only move or fade leave the batches as they were, so the index buffer can be kept.
    const bool keepsIndices =
        std::ranges::equal(runs, mesh.GetSubMeshes(), {}, &Run::vertexCount, &SubMesh::vertexCount);
    mesh.WaitOnRenderThreadUse();
    if (!keepsIndices) mesh.SetSubMeshCount(0);
    mesh.ResizeVertices(vertexCount, kAllChannels, kSingleStreamLayout, kDefaultChannelFormats);

    VertexWriter writer(reinterpret_cast<UIVertex*>(mesh.GetVertexData().GetData()), canvasAlpha);
    MinMaxAABB bounds;
    uint32_t firstVertex = 0;
    for (const Run& run : runs) {
        m_Batches.push_back({.materialID = run[0].materialID,
                             .textureID = run[0].textureID,
                             .nestedCanvas = run[0].nestedCanvas,
                             .mesh = &mesh,
                             .subMesh = int(&run - runs.data())});
        for (size_t i = 0; i < run.keys.size() && run.vertexCount; ++i) {
            writer.Write(run[i]);
            bounds.Encapsulate(run[i].bounds.min);
            bounds.Encapsulate(run[i].bounds.max);
        }
        if (!keepsIndices) AppendQuadSubMesh(mesh, firstVertex, uint32_t(run.vertexCount));
        firstVertex += uint32_t(run.vertexCount);
    }
    mesh.SetBounds(bounds.IsEmpty() ? AABB::zero : AABB(bounds));
    mesh.SetChannelsDirty(kAllChannels, !keepsIndices);
    m_Bounds = MinMaxAABB::Combine(m_Bounds, bounds);
}

Mesh& CanvasBatchBuilder::GetOrCreateBatchMesh(size_t index) {
    if (index == m_BatchMeshes.size()) m_BatchMeshes.emplace_back(0);
    if (Mesh* mesh = m_BatchMeshes[index]) return *mesh;
    Mesh* mesh = CreateObject<Mesh>();
    mesh->SetHideFlags(kHideAndDontSave);
    mesh->SetName("BatchedMesh");
    mesh->MarkDynamic();
    m_BatchMeshes[index] = mesh;
    return *mesh;
}

void CanvasBatchBuilder::ClearBatchMeshes() {
    for (PPtr<Mesh> mesh : m_BatchMeshes) DeleteSingleObject(mesh);
    m_BatchMeshes.clear();
    m_Batches.clear();
    m_Bounds = {};
}

} // namespace UI
