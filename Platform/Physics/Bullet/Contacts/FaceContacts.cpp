#include "Platform/Physics/Bullet/Contacts/FaceContacts.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletMesh.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <algorithm>
#include <span>

namespace PhysicsKit {

/// The normal of a face is preferred if it separates the shapes as well as another, but for this, in metres.
static constexpr float kNormalError = 1e-4f;
/// If the shapes overlap by so much more along a normal than Bullet has found, the normal is wrong. In metres. If it is
/// too large, a wide floor throws up what falls on it.
static constexpr float kWrongDepth = 0.02f;
/// Cosine of the steepest face, seen along the contact's normal, that has contacts.
static constexpr float kSteepestFace = 0.1f;

static bool IsHull(const BulletShape& shape) {
    return shape.GetCollisionShape().getShapeType() == CONVEX_HULL_SHAPE_PROXYTYPE;
}

static const BulletMesh& MeshOf(const BulletShape& hull) {
    return static_cast<const BulletMesh&>(*hull.As<MeshGeometry>()->mesh);
}

bool FaceContacts::AreFor(const ShapePair& pair) {
    if (!IsHull(*pair.a) || !MeshOf(*pair.a).HasClearFaces()) return false;
    return IsHull(*pair.b) ? MeshOf(*pair.b).HasClearFaces() : pair.b->As<BoxGeometry>() != nullptr;
}

/// Returns how far the corners of a shape reach in a direction, from the origin.
static float GetReachOfCorners(const BulletShape& shape, const btVector3& direction) {
    const btVector3 local = direction * shape.GetTransform().getBasis();
    float reach = -kMaxMagnitude;
    if (IsHull(shape)) {
        auto& hull = static_cast<const btConvexHullShape&>(shape.GetCollisionShape());
        for (const btVector3& corner : std::span(hull.getUnscaledPoints(), size_t(hull.getNumPoints())))
            reach = std::max(reach, local.dot(corner));
    } else
        reach =
            local.absolute().dot(static_cast<const btBoxShape&>(shape.GetCollisionShape()).getHalfExtentsWithMargin());
    return reach + direction.dot(shape.GetTransform().getOrigin());
}

/// Returns how wide the gap is that the corners leave along this normal, which is negative in an overlap.
static float GetGap(const ShapePair& pair, const btVector3& normal) {
    return -GetReachOfCorners(*pair.a, -normal) - GetReachOfCorners(*pair.b, normal);
}

/// Finds the normal along which the shapes are farthest apart, or overlap least, and the two faces there. Returns false
/// if they are farther apart than the widest gap. A normal that leaves less than the least gap is wrong.
bool FaceContacts::ChooseNormal(const ShapePair& pair, const btVector3& estimate, float leastGap, float widestGap) {
    m_Normal = estimate;
    m_Gap = GetGap(pair, estimate);
    if (!(m_Gap <= widestGap)) return false; // also if a pose is not a number
    auto tryFace = [&](const btVector3& normal, float gap) {
        if (gap < m_Gap - kNormalError) return;
        m_Gap = gap;
        m_Normal = normal;
    };
    auto findFaces = [&] {
        m_FaceOfA.Find(*pair.a, -m_Normal);
        const btVector3& down = m_FaceOfA.normal;
        tryFace(-down, -down.dot(m_FaceOfA.corners[0]) - GetReachOfCorners(*pair.b, -down));
        m_FaceOfB.Find(*pair.b, m_Normal);
        const btVector3& up = m_FaceOfB.normal; // last, so that it counts if both faces are parallel
        tryFace(up, -up.dot(m_FaceOfB.corners[0]) - GetReachOfCorners(*pair.a, -up));
    };
    findFaces();
    if (m_Gap >= leastGap) return true;
    // On a wide floor, Bullet now and then takes a distant end for the side that is touched.
    for (const BulletShape* shape : {pair.a, pair.b}) {
        for (const btVector3& normal : GetFaceNormals(*shape)) {
            const btVector3 side = shape->GetTransform().getBasis() * (shape == pair.a ? -normal : normal);
            tryFace(side, GetGap(pair, side));
        }
    }
    findFaces();
    return true;
}

/// Finds the corners of the area in which the faces overlap, as seen along the normal.
void FaceContacts::FindPoints(const ShapePair& pair) {
    m_Points.clear();
    const float slopeOfA = m_Normal.dot(m_FaceOfA.normal), slopeOfB = m_Normal.dot(m_FaceOfB.normal);
    if (slopeOfA > -kSteepestFace || slopeOfB < kSteepestFace) return;
    m_Area.clear();
    for (const btVector3& corner : m_FaceOfA.corners)
        m_Area.push_back(corner + m_Normal * (m_FaceOfB.normal.dot(m_FaceOfB.corners[0] - corner) / slopeOfB));
    ClipArea(m_Area, m_FaceOfB.corners, m_FaceOfB.normal, m_Rest);
    for (const btVector3& onB : m_Area) {
        const float height = m_FaceOfA.normal.dot(m_FaceOfA.corners[0] - onB) / slopeOfA;
        const float marginOfB = GetOuterMargin(*pair.b), distance = height - GetOuterMargin(*pair.a) - marginOfB;
        if (distance < kFaceReach) m_Points.push_back({m_Normal, onB + m_Normal * marginOfB, distance});
    }
}

void FaceContacts::Update(ShapePair& pair, const TouchingPoint* nearest) {
    btPersistentManifold& manifold = *pair.manifold;
    if (!nearest && manifold.getNumContacts() == 0) return;
    const float margin = GetOuterMargin(*pair.a) + GetOuterMargin(*pair.b);
    // Where Bullet finds nothing, as now and then on a wide floor, the last step's normal stands in. Otherwise, a whole
    // pile would jump.
    const btVector3 estimate = nearest ? nearest->normal : manifold.getContactPoint(0).m_normalWorldOnB;
    const float leastGap = nearest ? nearest->distance + margin - kWrongDepth : -kMaxMagnitude;
    if (!ChooseNormal(pair, estimate, leastGap, margin + kFaceReach)) return manifold.clearManifold();
    FindPoints(pair);
    if (m_Points.empty() && nearest && nearest->distance < kFaceReach) // edges touch beside the faces
        AddPoint(manifold, pair, *nearest);
    else
        ReplacePoints(manifold, pair, m_Points);
}

} // namespace PhysicsKit
