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
    float m_Fraction = 0; // of the ray's length; of an infinite ray, the distance
    Collider2D* m_Collider = nullptr;
};

/// Which colliders a query may find. Whether it finds triggers is a setting.
struct QueryFilter2D {
    int layerMask = ~0;
    float minDepth = -std::numeric_limits<float>::infinity(); // the z of a collider's transform; in either order
    float maxDepth = std::numeric_limits<float>::infinity();
};

/// Steps the 2D world for the player loop, moves the transforms of its bodies, and answers queries.
class Physics2DManager final : public IPhysics2D, public Labeled<MemLabel::Physics> {
public:
    Physics2DManager();

    void Simulate() override;
    void InterpolatePoses() override;

    void AddRigidbody(Rigidbody2D& rigidbody); // again, when its depth or its interpolation has changed
    void RemoveRigidbody(Rigidbody2D& rigidbody);
    void RigidbodyWoke(Rigidbody2D& rigidbody);
    void RestoreAfterStep(Rigidbody2D& rigidbody); // it has an angle target
    /// False while it moves transforms itself.
    bool AreTransformMessagesEnabled() const { return m_TransformMessagesEnabled; }
    CollisionListener2D& GetListener() { return m_Listener; }

    // Queries give one result for each collider, the nearest first, and answer with their number. Directions may have
    // any length, and distances be infinite. Lists are emptied first.
    using Hits = TempVector<RaycastHit2D>;
    int Raycast(Vector2f origin, Vector2f direction, float distance, const QueryFilter2D& filter,
                std::span<RaycastHit2D> hits) const;
    int RaycastAll(Vector2f origin, Vector2f direction, float distance, const QueryFilter2D& filter, Hits& hits) const;
    int RaycastSegment(Vector2f start, Vector2f end, const QueryFilter2D& filter, Hits& hits) const;

    // A ray through space, for which each collider lies in the plane of its depth. m_Distance repeats m_Fraction.
    int GetRayIntersection(const Ray& ray, float distance, int layerMask, Hits& hits) const;
    int GetRayIntersectionNonAlloc(const Ray& ray, float distance, int layerMask, std::span<RaycastHit2D> hits) const;

    // By ascending depth.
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
    MemberList<Rigidbody2D> m_Interpolated; // in the same order
    bool m_AreListsDirty = true;
    uint64_t m_LastPlace = 0;
    MemberList<Rigidbody2D> m_AngleTargets;          // those that have one, in any order
    Vector<Rigidbody2D*, MemLabel::Physics> m_Moved; // by their places; only while poses are written
    size_t m_WrittenCount = 0;
    bool m_TransformMessagesEnabled = true;
    std::vector<ClassID> m_ColliderClassIDs;
    CollisionListener2D m_Listener;
};
