#pragma once
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/Contacts/ManifoldPoints.h"
#include <BulletCollision/CollisionDispatch/btManifoldResult.h>
#include <span>
#include <vector>

namespace PhysicsKit {

struct ShapePair;

/// A triangle near a convex shape, with the contact that Bullet found between the two.
struct NearTriangle {
    btVector3 corners[3];
    btVector3 face; // its normal
    btVector3 normal, point;
    btScalar distance;
    int index;
    size_t areaBegin = 0, areaEnd = 0; // where its touching area is, if it is known already
    bool isFaceContact = false;        // the point counts only if no side of the shape lies on the triangle
    bool isEdgeContact = false;        // the point counts unless the edge is inside the surface
};

/// Receives contact points from Bullet, and corrects those between a convex shape and a triangle, and between what
/// isn't a box and a box. Bullet tests each triangle alone, and finds one point on it in each step. As they are, shapes
/// would stumble over the inner edges of a flat mesh, a curved track would throw fast balls off, and a box that lands
/// hard would turn about that point and through the surface.
class CorrectedContacts final : public btManifoldResult {
public:
    /// Memory that is kept, so that a steady step allocates nothing.
    struct Scratch {
        std::vector<NearTriangle> triangles, turned;
        std::vector<TouchingPoint> points, areas;
        Face sideBelow, side;
        std::vector<btVector3> rest;
    };
    CorrectedContacts(const ShapePair& pair, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b,
                      Scratch& scratch);

    void addContactPoint(const btVector3& normal, const btVector3& point, btScalar distance) override;
    /// Takes a triangle of the second shape, whose corners are in that shape's space, if a side of the first one lies
    /// on it, or if it is out of reach. Returns false if Bullet has to find the contact.
    bool TakeTriangle(const btVector3* corners, int index);
    /// Adds the contacts that wait until all triangles are known.
    void Finish();

private:
    float GetReach(const btVector3& direction) const;
    float GetDepth(const NearTriangle& triangle) const;
    bool Grazes(const NearTriangle& triangle, float depth) const;
    bool PlaceTriangle(const btVector3* corners, int index, NearTriangle& triangle) const;
    void Add(const btVector3& normal, const btVector3& point, float distance);
    bool LeavesThroughFace(const NearTriangle& triangle) const;
    bool AddRoundOnFace(const NearTriangle& triangle, float radius);
    void AddPointOnTriangle(const btVector3& normal, const btVector3& point, float distance);
    void AddTouchingArea(std::span<const btVector3> polygon, const btVector3& face);
    void AddRoundOnBox(const btVector3& normal, const btVector3& point, float distance);
    void AddAreaOnSide(const btVector3& normal);
    void AddEdges();
    void AddFaces();
    void AddWaitingPoints();

    const ShapePair& m_Pair;
    bool m_IsSmoothSphere;
    std::vector<NearTriangle>& m_Triangles;
    std::vector<NearTriangle>& m_Turned; // those that may form a corner with the first one
    Face& m_SideBelow;
    Face& m_Side;
    std::vector<btVector3>& m_Rest;       // scratch of ClipArea
    std::vector<TouchingPoint>& m_Points; // of a box or a hull on triangles, which wait until all are known
    std::vector<TouchingPoint>& m_Areas;  // of the triangles that were taken
    size_t m_TouchingCount = 0;           // how many of them are corners of touching areas
};

} // namespace PhysicsKit
