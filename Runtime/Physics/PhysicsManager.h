#pragma once
#include "Platform/Physics/Sdk.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Geometry/Ray.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"

class Collider;
class PhysicMaterial;
class Rigidbody;

struct RaycastHitRecord {
    Vector3f point;
    Vector3f normal;
    uint32_t faceID = 0; // index of the triangle that was hit, for mesh colliders
    float distance = 0;
    Vector2f uv; // barycentric coordinates on that triangle
    Collider* collider = nullptr;
};

/// The settings of 3D physics, and its stages in a frame: it steps the main scene (PhysicsScenes.h), writes the poses
/// of bodies back to their transforms, and then sends the messages. Any thread may call const methods while none
/// changes or steps the scene.
class PhysicsManager : public GlobalGameManager {
    ENGINE_CLASS(PhysicsManager, GlobalGameManager, 55)
public:
    static void InitializeClass();
    static void CleanupClass();
    PhysicsManager();

    const Vector3f& GetGravity() const { return m_Gravity; }
    int GetSolverIterationCount() const { return m_SolverIterationCount; }
    bool DoRaycastsHitTriggers() const { return m_RaycastsHitTriggers; }
    /// Returns the layer's row of the collision matrix. Between two shapes, only the row of the lower layer counts.
    uint32_t GetLayerCollisionMask(int layer) const;
    bool IsDefaultMaterial(const PhysicMaterial& material) const;

    // The ray's direction is a unit vector; the distance may be infinite. Bit n of the mask lets layer n be hit.
    bool Raycast(const Ray& ray, RaycastHitRecord& hit, uint32_t layerMask, float distance) const;
    /// Returns the nearest hit on each collider, in no order. The span is valid until the next call.
    std::span<const RaycastHitRecord> RaycastAll(const Ray& ray, uint32_t layerMask, float distance);

    // The stages of a frame, in this order.
    void SimulatePaused();         // in place of steps while the time scale is 0: touches are still reported
    void ResetInterpolatedPoses(); // lets FixedUpdate see simulated poses
    void Simulate();               // once for each fixed step
    void InterpolatePoses();

    // Bodies are listed by the depth of their transform, so that parents are written back before their children.
    void UpdateRigidbodyOrder(int depth, MemberList<Rigidbody>::Node& node);
    void UpdateInterpolationOrder(int depth, MemberList<Rigidbody>::Node& node);
    /// True while physics itself moves transforms, which nobody must take for a script's doing.
    bool IsWritingPoses() const { return m_IsWritingPoses; }

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    static constexpr int kLayerCount = 32;
    static constexpr int kMaxDepth = 63;
    static constexpr Vector3f kDefaultGravity{0, -9.81f, 0};
    static constexpr int kDefaultSolverIterations = 6;
    using BodiesByDepth = MemberList<Rigidbody>[kMaxDepth + 1];

    static void RecreateSceneIfEmpty();
    void ApplyLayerCollisionMatrix();
    void ApplyDefaultMaterial();
    void SetColliderTransformMessages(bool enabled);

    Vector3f m_Gravity = kDefaultGravity;
    PPtr<PhysicMaterial> m_DefaultMaterial{0};
    PhysicsKit::Settings m_KitSettings;
    int m_SolverIterationCount = kDefaultSolverIterations;
    bool m_RaycastsHitTriggers = true;
    Vector<uint32_t, MemLabel::Physics> m_LayerCollisionMatrix;

    bool m_IsWritingPoses = false;
    std::vector<ClassID> m_ColliderClasses;
    BodiesByDepth m_Bodies;
    BodiesByDepth m_InterpolatedBodies;
    Vector<RaycastHitRecord, MemLabel::Physics> m_AllHits;
};

inline PhysicsManager& GetPhysicsManager() { return *GetManagerInSlot<PhysicsManager>(ManagerSlot::PhysicsManager); }
