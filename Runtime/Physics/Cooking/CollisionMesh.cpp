#include "Runtime/Physics/Cooking/CollisionMesh.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Meshes/Strips/TriangleStrips.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Cooking/MemoryStream.h"
#include "Runtime/Physics/KitConversion.h"
#include <bit>
#include <cassert>

static constexpr uint32_t kMaxVertices = 1 << 16;

static uint32_t HashPosition(const Vector3f& position) {
    constexpr uint32_t kGoldenRatio = 0x9E3779B1;
    uint32_t hash = 0;
    for (int axis = 0; axis < 3; ++axis) {
        uint32_t bits = std::bit_cast<uint32_t>(position[axis] + 0.0f); // -0 becomes 0
        hash = (std::rotl(hash, 13) ^ bits ^ bits >> 16) * kGoldenRatio;
    }
    return hash ^ hash >> 15;
}

void WeldIndicesByHash(CollisionMeshData& data) {
    constexpr int kEnd = -1;
    const size_t count = data.positions.size();
    assert(data.indices.empty() || std::ranges::max(data.indices) < count);
    TempVector<int> buckets(std::bit_ceil(count + 1), kEnd);
    TempVector<int> next(count);
    data.remap.resize(count);

    int weldedCount = 0;
    for (size_t vertex = 0; vertex < count; ++vertex) {
        const Vector3f position = data.positions[vertex];
        int& bucket = buckets[HashPosition(position) & (buckets.size() - 1)];
        int welded = bucket;
        while (welded != kEnd && data.positions[welded] != position) welded = next[welded];
        if (welded == kEnd) {
            welded = weldedCount++;
            data.positions[welded] = position;
            next[welded] = bucket;
            bucket = welded;
        }
        data.remap[vertex] = uint16_t(welded);
    }
    data.positions.resize(weldedCount);
    for (uint16_t& index : data.indices) index = data.remap[index];
}

static bool AppendTriangles(const Mesh& mesh, int subMesh, CollisionMeshData& data) {
    std::span<const uint16_t> indices = mesh.GetSubMeshIndices(subMesh);
    PrimitiveTopology topology = mesh.GetSubMesh(subMesh).topology;
    if (topology == kPrimitiveTriangles) {
        data.indices.insert(data.indices.end(), indices.begin(), indices.end() - indices.size() % 3);
        return true;
    }
    if (topology != kPrimitiveTriangleStrip) return false;
    size_t first = data.indices.size();
    data.indices.resize(first + 3 * CountTrianglesInStrip(indices));
    ConvertStripToTriangles(indices, data.indices.data() + first);
    return true;
}

bool ExtractCollisionMeshData(const Mesh& mesh, CollisionMeshData& data,
                              Vector<uint16_t, MemLabel::DynamicArray>* meshIndices) {
    const uint32_t vertexCount = mesh.GetVertexCount();
    if (vertexCount == 0) return false;
    if (mesh.HasDroppedVertices() || (mesh.GetPrimitiveCount() > 0 && !mesh.HasIndexData())) {
        ReportErrorAbout(mesh.GetInstanceID(),
                         "CollisionMeshData couldn't be created because the mesh has been marked as non-accessible");
        return false;
    }
    data.indices.clear();
    for (int subMesh = 0; subMesh < mesh.GetSubMeshCount(); ++subMesh)
        if (!AppendTriangles(mesh, subMesh, data)) {
            ReportErrorAbout(mesh.GetInstanceID(), "Failed to extract collision data: non-triangle mesh.");
            return false;
        }
    if (vertexCount > kMaxVertices || (!data.indices.empty() && std::ranges::max(data.indices) >= vertexCount)) {
        ReportErrorAbout(mesh.GetInstanceID(),
                         "Failed to extract collision data: the indices of mesh '%s' don't fit its %u vertices.",
                         mesh.GetName(), vertexCount);
        return false;
    }
    data.positions.resize(vertexCount);
    mesh.ExtractVertexArray(data.positions.data());
    if (meshIndices) *meshIndices = data.indices;
    WeldIndicesByHash(data);
    return true;
}

bool CookCollisionMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform, int transformFlags,
                       MemoryStream& stream) {
    CollisionMeshData data;
    if (!ExtractCollisionMeshData(mesh, data)) return false;
    TempVector<PhysicsKit::Vec3> points;
    points.reserve(data.positions.size());
    for (const Vector3f& position : data.positions)
        points.push_back(ToKit(transformFlags == kNoScale ? position : transform.TransformPoint(position)));
    if (convex) return PhysicsKit::CookConvexMesh(points, stream);
    return PhysicsKit::CookTriangleMesh(points, data.indices, transformFlags & kMirrored, stream);
}

PhysicsKit::CookedMesh* CreateNxMeshFromMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform,
                                             int transformFlags) {
    MemoryStream stream;
    if (!CookCollisionMesh(mesh, convex, transform, transformFlags, stream)) return nullptr;
    return PhysicsKit::CookedMesh::Create(stream, convex);
}
