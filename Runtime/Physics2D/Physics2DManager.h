#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Geometry/Ray.h"
#include "Runtime/Modules/IPhysics2D.h"
#include "Runtime/Objects/ClassRegistry.h"
#include "Runtime/Physics2D/Contacts/CollisionListener2D.h"
#include <limits>

struct RaycastHit2D {
    Vector2f m_Centroid, m_Point, m_Normal;
    float m_Distance = 0;
    float m_Fraction = 0; // the distance as a share of the ray's length; for an infinite ray, the distance itself
    Collider2D* m_Collider = nullptr;
};

/// Which colliders a query may find. Whether it finds triggers is a setting.
struct QueryFilter2D {
    int layerMask = ~0;
    // Bounds for the z of a collider's transform, in either order.
    float minDepth = -std::numeric_limits<float>::infinity();
    float maxDepth = std::numeric_limits<float>::infinity();
};

/// Steps the 2D world for the player loop, moves the transforms of its bodies, and answers queries.
class Physics2DManager final : public IPhysics2D, public Labeled<MemLabel::Physics> {
public:
    Physics2DManager();

    void Simulate() override;
    void InterpolatePoses() override;

    void AddRigidbody(Rigidbody2D& rigidbody); // call it again after its depth or interpolation has changed
    void RemoveRigidbody(Rigidbody2D& rigidbody);
    void RigidbodyWoke(Rigidbody2D& rigidbody);
    void RestoreAfterStep(Rigidbody2D& rigidbody); // call it for each body that got an angle target
    void DriveInSteps(Rigidbody2D& rigidbody);     // call it for each kinematic body that a script has moved
    /// True while physics itself moves transforms, which nobody must take for a script's doing.
    bool IsWritingPoses() const { return m_IsWritingPoses; }
    CollisionListener2D& GetListener() { return m_Listener; }

    // Queries give one result for each collider, the nearest first, and return the number of results. Directions may
    // have any length, and distances be infinite. Lists are emptied first.
    using Hits = TempVector<RaycastHit2D>;
    int Raycast(Vector2f origin, Vector2f direction, float distance, const QueryFilter2D& filter,
                std::span<RaycastHit2D> hits) const;
    int RaycastAll(Vector2f origin, Vector2f direction, float distance, const QueryFilter2D& filter, Hits& hits) const;
    int RaycastSegment(Vector2f start, Vector2f end, const QueryFilter2D& filter, Hits& hits) const;

    // A ray in three dimensions. Each collider lies in the plane of its z. m_Distance repeats m_Fraction.
    int GetRayIntersection(const Ray& ray, float distance, int layerMask, Hits& hits) const;
    int GetRayIntersectionNonAlloc(const Ray& ray, float distance, int layerMask, std::span<RaycastHit2D> hits) const;

    // Results are sorted by ascending z. OverlapPoint returns the first, or null.
    Collider2D* OverlapPoint(Vector2f point, const QueryFilter2D& filter) const;
    int OverlapPointAll(Vector2f point, const QueryFilter2D& filter, TempVector<Collider2D*>& colliders) const;

private:
    static constexpr int kDepthCount = 64; // deeper bodies share the last list
    void CollectInterpolated();
    void CollectMoved();
    void WritePosesBack();
    void SetTransformMessagesEnabled(bool enabled);

    // Parents are written before their children, whose local poses depend on them.
    MemberList<Rigidbody2D> m_ByDepth[kDepthCount];
    MemberList<Rigidbody2D> m_Interpolated; // in the order of m_ByDepth
    bool m_AreListsDirty = true;
    uint64_t m_LastPlace = 0;
    MemberList<Rigidbody2D> m_AngleTargets;          // bodies with an angle target, in any order
    MemberList<Rigidbody2D> m_Driven;                // kinematic bodies that scripts move
    Vector<Rigidbody2D*, MemLabel::Physics> m_Moved; // sorted by GetPlaceByDepth; filled only while poses are written
    size_t m_WrittenCount = 0;
    bool m_IsWritingPoses = false;
    std::vector<ClassID> m_ColliderClassIDs;
    CollisionListener2D m_Listener;
};
