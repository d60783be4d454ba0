#include "Platform/Physics/Bullet/Shapes/BulletMesh.h"
#include "Platform/Physics/Refusal.h"
#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <LinearMath/btConvexHullComputer.h>
#include <algorithm>
#include <limits>

namespace PhysicsKit {

/// The collision margin around hulls, in metres. GJK finds overlaps within it, and the slower EPA deeper ones.
static constexpr float kHullMargin = 0.004f;
/// The margin around a small hull, as a part of its radius. If it is too large, chessmen hover.
static constexpr float kSmallHullMargin = 0.03f;
/// In metres: what lies this far below the plane of a hull's face still belongs to it, since corners are rounded.
static constexpr float kFaceError = 1e-4f;
/// Cosine between normals: closer ones belong to one face, or to a rounded surface.
static constexpr float kClearEdgeCosine = 0.9986f;
static constexpr size_t kMaxVertices = 1 << 16;
static constexpr size_t kMaxQuantizedTriangles = 1 << 21; // more don't fit the indices in quantized tree nodes

namespace {
/// Starts a cooked mesh. The vertices follow, then the indices.
struct CookedHeader {
    uint32_t vertexCount = 0;
    uint32_t indexCount = 0;
    uint32_t isConvex = 0;
    uint32_t isFlipped = 0;
};
} // namespace

static void Store(std::span<const Vec3> vertices, std::span<const uint16_t> indices, bool convex, bool flipped,
                  Stream& stream) {
    CookedHeader header{uint32_t(vertices.size()), uint32_t(indices.size()), convex, flipped};
    stream.StoreBuffer(&header, sizeof header);
    stream.StoreBuffer(vertices.data(), vertices.size_bytes());
    stream.StoreBuffer(indices.data(), indices.size_bytes());
}

static bool AreUsable(std::span<const Vec3> vertices) {
    bool areFinite = std::ranges::all_of(vertices, [](const Vec3& vertex) { return IsUsable(vertex); });
    return Require(areFinite, "A collision mesh has a vertex that is infinite or NaN.") &&
           Require(vertices.size() <= kMaxVertices, "A collision mesh has more than 65536 vertices.");
}

static bool AreTriangles(std::span<const uint16_t> indices, size_t vertexCount) {
    bool areWhole = !indices.empty() && indices.size() % 3 == 0;
    return Require(areWhole && std::ranges::max(indices) < vertexCount,
                   "A collision mesh has no whole triangles, or an index beyond its vertices.");
}

bool CookTriangleMesh(std::span<const Vec3> vertices, std::span<const uint16_t> indices, bool flipNormals,
                      Stream& stream) {
    if (!AreUsable(vertices) || !AreTriangles(indices, vertices.size())) return false;
    std::vector<uint16_t> wound(indices.begin(), indices.end());
    if (flipNormals)
        for (size_t i = 0; i < wound.size(); i += 3) std::swap(wound[i + 1], wound[i + 2]);
    Store(vertices, wound, false, flipNormals, stream);
    return true;
}

bool CookConvexMesh(std::span<const Vec3> points, Stream& stream) {
    if (!AreUsable(points)) return false;
    btConvexHullComputer hull;
    if (!points.empty()) hull.compute(&points[0].x, sizeof(Vec3), int(points.size()), 0, 0);

    // The hull computer rounds its vertices to a grid, so the original points are used.
    std::vector<Vec3> vertices;
    for (int i = 0; i < hull.vertices.size(); ++i) vertices.push_back(points[hull.original_vertex_index[i]]);
    std::vector<uint16_t> indices;
    for (int face = 0; face < hull.faces.size(); ++face) {
        const btConvexHullComputer::Edge* edge = &hull.edges[hull.faces[face]];
        int first = edge->getSourceVertex();
        for (edge = edge->getNextEdgeOfFace(); edge->getTargetVertex() != first; edge = edge->getNextEdgeOfFace())
            for (int corner : {first, edge->getSourceVertex(), edge->getTargetVertex()})
                indices.push_back(uint16_t(corner));
    }
    if (!Require(!indices.empty(), "A convex collision mesh needs three points that are not on one line."))
        return false;
    Store(vertices, indices, true, false, stream);
    return true;
}

CookedMesh* CookedMesh::Create(Stream& stream, bool convex) {
    CookedHeader header;
    if (!stream.ReadBuffer(&header, sizeof header)) return nullptr;
    if (header.isConvex != convex || header.vertexCount == 0 || header.vertexCount > kMaxVertices) return nullptr;
    std::vector<Vec3> vertices(header.vertexCount);
    if (!stream.ReadBuffer(vertices.data(), std::span(vertices).size_bytes())) return nullptr;
    std::vector<uint16_t> indices(header.indexCount);
    if (!stream.ReadBuffer(indices.data(), std::span(indices).size_bytes())) return nullptr;
    if (!AreTriangles(indices, vertices.size())) return nullptr;
    return new BulletMesh(std::move(vertices), std::move(indices), convex, header.isFlipped);
}

BulletMesh::BulletMesh(std::vector<Vec3> vertices, std::vector<uint16_t> indices, bool convex, bool flipped)
    : m_Vertices(std::move(vertices)),
      m_Indices(std::move(indices)),
      m_IsFlipped(flipped),
      m_MassProperties(MassProperties::OfMesh(m_Vertices, m_Indices)) {
    if (convex) {
        auto hull = std::make_unique<btConvexHullShape>(&m_Vertices[0].x, int(m_Vertices.size()), int(sizeof(Vec3)));
        hull->setMargin(0);
        hull->recalcLocalAabb();
        hull->setMargin(std::min(kHullMargin, hull->getAngularMotionDisc() * kSmallHullMargin));
        hull->recalcLocalAabb();
        m_Shape = std::move(hull);
        for (size_t i = 0; i < GetTriangleCount(); ++i) m_Normals.push_back(GetOuterNormal(i));
        m_HasClearFaces = AreFacesClear();
        return;
    }
    btIndexedMesh view;
    view.m_numTriangles = int(GetTriangleCount());
    view.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(m_Indices.data());
    view.m_triangleIndexStride = 3 * sizeof(uint16_t);
    view.m_numVertices = int(m_Vertices.size());
    view.m_vertexBase = reinterpret_cast<const unsigned char*>(m_Vertices.data());
    view.m_vertexStride = sizeof(Vec3);
    m_Triangles.addIndexedMesh(view, PHY_SHORT);
    m_Shape = std::make_unique<btBvhTriangleMeshShape>(&m_Triangles, GetTriangleCount() < kMaxQuantizedTriangles);
}

void BulletMesh::Release() {
    if (--m_Users == 0) delete this;
}

void BulletMesh::GetTriangle(size_t index, btVector3 corners[3]) const {
    for (size_t i = 0; i < 3; ++i) corners[i] = ToBullet(m_Vertices[m_Indices[3 * index + i]]);
}

/// Returns the normal of one of a hull's triangles, or 0 if it has no area.
btVector3 BulletMesh::GetOuterNormal(size_t triangle) const {
    btVector3 corners[3];
    GetTriangle(triangle, corners);
    btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    if (!(normal.length2() > 0)) return ZeroVector();
    normal.normalize();
    return normal.dot(corners[0] - m_MassProperties.center) < 0 ? -normal : normal;
}

bool BulletMesh::AreFacesClear() const {
    for (size_t i = 0; i < m_Normals.size(); ++i) {
        if (m_Normals[i].isZero()) return false;
        btVector3 face[3], other[3];
        GetTriangle(i, face);
        for (size_t j = 0; j < m_Normals.size(); ++j) {
            if (m_Normals[i].dot(m_Normals[j]) < kClearEdgeCosine) continue;
            GetTriangle(j, other);
            for (const btVector3& corner : other)
                if (!(std::abs(m_Normals[i].dot(corner - face[0])) < kFaceError)) return false;
        }
    }
    return true;
}

btVector3 BulletMesh::FindFace(const btVector3& direction, std::vector<btVector3>& corners) const {
    btVector3 normal = direction;
    float thickness = m_Shape->getMargin(); // of a rounded side: all of it may touch a level floor at once
    if (m_HasClearFaces) {
        btScalar cosine;
        normal = m_Normals[size_t(direction.maxDot(m_Normals.data(), long(m_Normals.size()), cosine))];
        thickness = kFaceError;
    }
    float top = -kMaxMagnitude;
    for (const Vec3& vertex : m_Vertices) top = std::max(top, normal.dot(ToBullet(vertex)));
    corners.clear();
    btVector3 middle = ZeroVector(), u, v;
    for (const Vec3& vertex : m_Vertices) {
        if (normal.dot(ToBullet(vertex)) <= top - thickness) continue;
        corners.push_back(ToBullet(vertex));
        middle += corners.back();
    }
    middle /= float(corners.size());
    btPlaneSpace1(normal, u, v);
    for (btVector3& corner : corners) { // the fourth number grows with the angle, and is faster to find
        const float x = u.dot(corner - middle), y = v.dot(corner - middle);
        const float part = x / (std::abs(x) + std::abs(y) + std::numeric_limits<float>::min());
        corner.setW(y < 0 ? 3 + part : 1 - part);
    }
    std::ranges::sort(corners, {}, [](const btVector3& corner) { return corner.w(); });
    return normal;
}

} // namespace PhysicsKit
