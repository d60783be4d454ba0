#include "Platform/Physics/Bullet/Contacts/CorrectedContacts.h"
#include "Platform/Physics/Bullet/Contacts/ManifoldPoints.h"
#include "Platform/Physics/Bullet/Contacts/WayApart.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <algorithm>

namespace PhysicsKit {

/// What overlaps a triangle's plane by less only grazes it, and can't catch on its edges. In metres. If it is too
/// small, sledges and balls stumble over the inner edges of a floor.
static constexpr float kGrazingDepth = 0.02f;
/// The same as a part of the shape's thickness. If it is too large, a domino that stands on the joint of two tiles is
/// pushed aside.
static constexpr float kGrazingPart = 0.25f;
/// A deep overlap ends through the triangle's face unless another way out is shorter by this factor. If it is too
/// small, what glides up a hill stops at its creases.
static constexpr float kFacePreference = 1.5f;
/// Cosine between the normals of a contact and of the face that it belongs to. If it is too large, piles of coins never
/// come to rest.
static constexpr float kSameFaceCosine = 0.98f;
/// Cosine of the steepest edge over which a sphere rolls without a bump, where the mesh asks for that.
static constexpr float kSmoothEdgeCosine = 0.85f;
/// Cosine of the largest tilt of what lies on a side of a box. If it is too small, a lift flings the limbs that it
/// crushes.
static constexpr float kLyingCosine = 0.9999f;
/// Cosine between normals. Those farther apart belong to the walls of a corner. If it is too small, what slides over
/// cubes that are joined into one mesh stops between them.
static constexpr float kSameSurfaceCosine = 0.7f;
/// Cosine between the normals of a floor and a wall, at most. If it is too small, what leans against a wall creeps
/// along it. If it is too large, coins in a ditch never come to rest.
static constexpr float kWallCosine = 0.1f;
/// In metres: larger than the error of a contact point.
static constexpr float kSamePlace = 1e-4f;

CorrectedContacts::CorrectedContacts(const ShapePair& pair, const btCollisionObjectWrapper& a,
                                     const btCollisionObjectWrapper& b, Scratch& scratch)
    : btManifoldResult(&a, &b),
      m_Pair(pair),
      m_Triangles(scratch.triangles),
      m_Turned(scratch.turned),
      m_SideBelow(scratch.sideBelow),
      m_Side(scratch.side),
      m_Rest(scratch.rest),
      m_Points(scratch.points),
      m_Areas(scratch.areas) {
    auto* mesh = pair.b->As<MeshGeometry>();
    m_IsSmoothSphere = mesh && mesh->smoothSphereCollisions && pair.a->As<SphereGeometry>();
    m_Triangles.clear();
    m_Points.clear();
    m_Areas.clear();
}

/// Returns how far the convex shape reaches in a direction, from the origin.
float CorrectedContacts::GetReach(const btVector3& direction) const {
    const btTransform& pose = m_body0Wrap->getWorldTransform();
    auto* convex = static_cast<const btConvexShape*>(m_body0Wrap->getCollisionShape());
    return direction.dot(pose * convex->localGetSupportingVertex(direction * pose.getBasis()));
}

/// Returns how deep the convex shape reaches below a triangle's plane.
float CorrectedContacts::GetDepth(const NearTriangle& triangle) const {
    return triangle.face.dot(triangle.corners[0]) + GetReach(-triangle.face);
}

/// Whether a shape of this depth only grazes the triangle's plane, so that it can't catch on an edge.
bool CorrectedContacts::Grazes(const NearTriangle& triangle, float depth) const {
    const float thickness = GetReach(triangle.face) + GetReach(-triangle.face);
    return depth < std::min(kGrazingDepth, thickness * kGrazingPart);
}

static bool LiesOver(const btVector3& point, std::span<const btVector3> polygon, const btVector3& face) {
    for (size_t i = 0; i < polygon.size(); ++i)
        if (face.triple(polygon[(i + 1) % polygon.size()] - polygon[i], point - polygon[i]) < 0) return false;
    return true;
}

/// Returns true for a point in the triangle or on its border.
static bool LiesIn(const btVector3& point, const btVector3 triangle[3], const btVector3& face) {
    if (std::abs(face.dot(point - triangle[0])) > kSamePlace) return false;
    for (int i = 0; i < 3; ++i) {
        const btVector3 edge = triangle[(i + 1) % 3] - triangle[i];
        if (face.triple(edge, point - triangle[i]) < -kSamePlace * edge.length()) return false;
    }
    return true;
}

/// Returns the radius of a sphere or a capsule, or 0 for other shapes.
static float GetRadius(const btCollisionShape& shape) {
    switch (shape.getShapeType()) {
    case SPHERE_SHAPE_PROXYTYPE: return static_cast<const btSphereShape&>(shape).getRadius();
    case CAPSULE_SHAPE_PROXYTYPE: return static_cast<const btCapsuleShape&>(shape).getRadius();
    default: return 0;
    }
}

/// Adds the corners of the area in which a side of the shape lies on a polygon. They may be on the polygon's edges:
/// what lands half over the rim of a platform stays there.
void CorrectedContacts::AddTouchingArea(std::span<const btVector3> polygon, const btVector3& face) {
    if (m_body0Wrap->getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE) return;
    const float margin = GetOuterMargin(*m_Pair.a);
    auto addCorner = [&](const btVector3& corner) {
        const float height = face.dot(corner - polygon[0]);
        if (height < margin + kFaceReach) Add(face, corner - face * height, height - margin);
    };
    m_Side.Find(*m_Pair.a, -face);
    ClipArea(m_Side.corners, polygon, face, m_Rest);
    for (const btVector3& corner : m_Side.corners) addCorner(corner);
}

/// Adds the corners of a hull or a capsule that lie on a side of a box or a hull, as for a triangle. With one new point
/// in each step, a barrel would rest on those that it has rolled away from, which push it on or back.
void CorrectedContacts::AddAreaOnSide(const btVector3& normal) {
    m_SideBelow.Find(*m_Pair.b, normal);
    for (btVector3& corner : m_SideBelow.corners) corner += m_SideBelow.normal * GetOuterMargin(*m_Pair.b);
    if (m_SideBelow.normal.dot(normal) > kLyingCosine) AddTouchingArea(m_SideBelow.corners, m_SideBelow.normal);
}

/// Adds the contact of a sphere or a capsule. Bullet rounds the edges of boxes: what is small would trip over the
/// grooves between the tiles of a floor.
void CorrectedContacts::AddRoundOnBox(const btVector3& normal, const btVector3& point, float distance) {
    const btTransform& pose = m_body1Wrap->getWorldTransform();
    const btVector3 extents =
        static_cast<const btBoxShape&>(*m_body1Wrap->getCollisionShape()).getHalfExtentsWithMargin();
    const float radius = GetRadius(*m_body0Wrap->getCollisionShape());
    const btVector3 center = point + normal * (distance + radius);
    const btVector3 nearest = pose * ClampToBox(pose.invXform(center), extents);
    const float height = center.distance(nearest);
    if (height < kSamePlace) return btManifoldResult::addContactPoint(normal, point, distance); // its centre is inside
    btManifoldResult::addContactPoint((center - nearest) / height, nearest, height - radius);
}

/// Whether two capsules stand upright in one place, as a wave of foes does that has just appeared.
static bool StandInOnePlace(const BulletShape& a, const BulletShape& b) {
    auto *first = a.As<CapsuleGeometry>(), *second = b.As<CapsuleGeometry>();
    if (!first || !second) return false;
    const auto isUpright = [](const BulletShape& capsule) {
        constexpr float kUpright = 0.999f; // cosine
        return std::abs(capsule.GetTransform().getBasis()[1][1]) > kUpright;
    };
    const float distance = a.GetTransform().getOrigin().distance(b.GetTransform().getOrigin());
    return distance < kOnePlace * (first->radius + second->radius) && isUpright(a) && isUpright(b);
}

void CorrectedContacts::addContactPoint(const btVector3& normal, const btVector3& point, btScalar distance) {
    if (StandInOnePlace(*m_Pair.a, *m_Pair.b)) {
        const btVector3 way = GetWayApart(m_Pair);
        const btVector3 turned = point + (way - normal) * m_Pair.b->As<CapsuleGeometry>()->radius;
        return btManifoldResult::addContactPoint(way, turned, distance);
    }
    const int secondType = m_body1Wrap->getCollisionShape()->getShapeType();
    if (secondType == TRIANGLE_SHAPE_PROXYTYPE) return AddPointOnTriangle(normal, point, distance);
    const btCollisionShape& first = *m_body0Wrap->getCollisionShape();
    const bool liesOnBox = secondType == BOX_SHAPE_PROXYTYPE && first.getShapeType() != BOX_SHAPE_PROXYTYPE;
    if (liesOnBox && GetRadius(first) > 0)
        AddRoundOnBox(normal, point, distance);
    else
        btManifoldResult::addContactPoint(normal, point, distance);
    const bool isCapsuleOnHull =
        secondType == CONVEX_HULL_SHAPE_PROXYTYPE && first.getShapeType() == CAPSULE_SHAPE_PROXYTYPE;
    if ((liesOnBox && first.getShapeType() != SPHERE_SHAPE_PROXYTYPE) || isCapsuleOnHull) AddAreaOnSide(normal);
}

/// Adds a point on a triangle. Those of a box or a hull wait until all are known.
void CorrectedContacts::Add(const btVector3& normal, const btVector3& point, float distance) {
    if (!m_body0Wrap->getCollisionShape()->isPolyhedral())
        return btManifoldResult::addContactPoint(normal, point, distance);
    if (distance > m_manifoldPtr->getContactBreakingThreshold()) return;
    m_Points.push_back({normal, point, distance, m_index1});
}

/// Whether the way out of the triangle leads through its face, and not over an edge.
bool CorrectedContacts::LeavesThroughFace(const NearTriangle& triangle) const {
    const float depth = GetDepth(triangle);
    if (Grazes(triangle, depth)) return true;
    if (triangle.face.dot(triangle.normal) > (m_IsSmoothSphere ? kSmoothEdgeCosine : kSameFaceCosine)) return true;
    // For a deep overlap, the shortest way out of a single triangle often leads into its neighbours.
    return triangle.distance < -kGrazingDepth && depth < -triangle.distance * kFacePreference &&
           triangle.face.dot(m_Pair.a->GetMiddle() - triangle.corners[0]) > 0;
}

/// Adds the contact of a sphere or a capsule straight below its centre: anywhere else, the surface of a rolling ball
/// moves into the plane. Returns false if that is beside the triangle, as at the corner of a wall.
bool CorrectedContacts::AddRoundOnFace(const NearTriangle& triangle, float radius) {
    const btVector3 center = triangle.point + triangle.normal * (triangle.distance + radius);
    const float height = triangle.face.dot(center - triangle.corners[0]);
    const btVector3 foot = center - triangle.face * height;
    if (!LiesOver(foot, triangle.corners, triangle.face)) return false;
    // Points that a mesh turned by a script has left behind would take the room of new ones.
    if (m_Pair.newOverlap > 0) refreshContactPoints();
    Add(triangle.face, foot, height - radius);
    return true;
}

/// Fills a triangle's corners and normal in world space. Returns false if it has no area: neighbouring triangles have
/// the same edges.
bool CorrectedContacts::PlaceTriangle(const btVector3* corners, int index, NearTriangle& triangle) const {
    for (int i = 0; i < 3; ++i) triangle.corners[i] = m_body1Wrap->getWorldTransform() * corners[i];
    triangle.index = index;
    triangle.face = (triangle.corners[1] - triangle.corners[0]).cross(triangle.corners[2] - triangle.corners[0]);
    if (!(triangle.face.length2() > 0)) return false;
    triangle.face.normalize();
    return true;
}

bool CorrectedContacts::TakeTriangle(const btVector3* corners, int index) {
    NearTriangle triangle;
    if (!PlaceTriangle(corners, index, triangle)) return true;
    const float depth = GetDepth(triangle);
    if (depth < -m_manifoldPtr->getContactBreakingThreshold()) return true;
    if (!Grazes(triangle, depth)) return false;
    m_index1 = index;
    m_Points.clear();
    AddTouchingArea(triangle.corners, triangle.face);
    if (m_Points.empty()) return false;

    triangle.normal = triangle.face;
    triangle.point = ZeroVector();
    triangle.distance = kMaxMagnitude;
    for (const TouchingPoint& corner : m_Points) {
        triangle.point += corner.place / float(m_Points.size());
        triangle.distance = std::min(triangle.distance, corner.distance);
    }
    triangle.isFaceContact = true;
    triangle.areaBegin = m_Areas.size();
    m_Areas.insert(m_Areas.end(), m_Points.begin(), m_Points.end());
    triangle.areaEnd = m_Areas.size();
    m_Points.clear();
    m_Triangles.push_back(triangle);
    return true;
}

void CorrectedContacts::AddPointOnTriangle(const btVector3& normal, const btVector3& point, float distance) {
    NearTriangle triangle;
    if (!PlaceTriangle(static_cast<const btTriangleShape&>(*m_body1Wrap->getCollisionShape()).m_vertices1, m_index1,
                       triangle))
        return;
    triangle.normal = normal;
    triangle.point = point;
    triangle.distance = distance;
    triangle.isFaceContact = LeavesThroughFace(triangle);
    const float radius = GetRadius(*m_body0Wrap->getCollisionShape());
    const bool isBesideFace = !triangle.isFaceContact || (radius > 0 && !AddRoundOnFace(triangle, radius));
    triangle.isEdgeContact = isBesideFace && triangle.face.dot(normal) >= 0; // triangles are one-sided
    if (triangle.isFaceContact || triangle.isEdgeContact) m_Triangles.push_back(triangle);
}

/// What lies on at least three points of faces gets all points anew. On edges and against a wall, it needs those of the
/// last steps as well: Bullet finds one point on an edge, and planks on stairs would tremble.
void CorrectedContacts::AddWaitingPoints() {
    auto isOnSurface = [&](const TouchingPoint& point) { return point.normal.dot(m_Points[0].normal) > kWallCosine; };
    if (m_TouchingCount > 2 && std::ranges::all_of(m_Points, isOnSurface))
        return ReplacePoints(*m_manifoldPtr, m_Pair, m_Points);
    for (const TouchingPoint& point : m_Points) AddPoint(*m_manifoldPtr, m_Pair, point);
}

/// Adds the edges that the shape touches. The nearest point of a triangle is often on an edge behind which the next
/// triangle comes even nearer. Such an edge is inside the surface, and touches nothing.
void CorrectedContacts::AddEdges() {
    for (const NearTriangle& edge : m_Triangles) {
        auto comesNearer = [&](const NearTriangle& other) {
            return other.distance < edge.distance && LiesIn(edge.point, other.corners, other.face);
        };
        if (!edge.isEdgeContact || std::ranges::any_of(m_Triangles, comesNearer)) continue;
        m_index1 = edge.index;
        Add(edge.normal, edge.point, edge.distance);
    }
}

/// Whether the first triangle is a side between two blocks of a floor, of which the second one is the top.
static bool IsInsideFloor(const NearTriangle& side, const NearTriangle& top) {
    if (top.face.dot(side.face) > kSameSurfaceCosine) return false;
    const btVector3 above = side.point + top.face * top.face.dot(top.corners[0] - side.point);
    const auto isBelow = [&](const btVector3& corner) { return top.face.dot(corner - above) < kSamePlace; };
    const auto isInFront = [&](const btVector3& corner) { return side.face.dot(corner - above) > kSamePlace; };
    return std::ranges::all_of(side.corners, isBelow) && std::ranges::any_of(top.corners, isInFront) &&
           LiesIn(above, top.corners, top.face);
}

void CorrectedContacts::AddFaces() {
    // Where two faces form a corner, one of them is turned from the first one by half its angle. Trying all pairs below
    // a raft on fine ground would take time with the square of its triangles.
    constexpr float kHalfCornerCosine = 0.93f;
    const auto isTurned = [&](const NearTriangle& triangle) {
        return triangle.face.dot(m_Triangles[0].face) < kHalfCornerCosine;
    };
    m_Turned.clear();
    std::ranges::copy_if(m_Triangles, std::back_inserter(m_Turned), isTurned);
    for (const NearTriangle& triangle : m_Triangles) {
        const auto isTop = [&](const NearTriangle& other) { return IsInsideFloor(triangle, other); };
        if (!triangle.isFaceContact || std::ranges::any_of(isTurned(triangle) ? m_Triangles : m_Turned, isTop))
            continue;
        m_index1 = triangle.index;
        const size_t count = m_Points.size();
        if (triangle.areaEnd > 0)
            m_Points.insert(m_Points.end(), m_Areas.begin() + long(triangle.areaBegin),
                            m_Areas.begin() + long(triangle.areaEnd));
        else
            AddTouchingArea(triangle.corners, triangle.face);
        m_TouchingCount += m_Points.size() - count;
        if (m_Points.size() == count && m_body0Wrap->getCollisionShape()->isPolyhedral())
            Add(triangle.face, triangle.point, triangle.distance);
    }
}

void CorrectedContacts::Finish() {
    AddEdges();
    AddFaces(); // last, since they may replace others: a manifold has room for four points
    AddWaitingPoints();
}

} // namespace PhysicsKit
