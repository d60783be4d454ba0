#pragma once
#include "Platform/Physics/Shape.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Physics/KitConversion.h"

class PhysicMaterial;
class Rigidbody;

/// Gives its game object one shape in the main scene while it is active and enabled. The shape belongs to the actor of
/// the nearest Rigidbody on this game object or its ancestors, or else to a static actor of its own. Geometry, pose,
/// layer, trigger flag and material change in place; only a change of body needs a new shape.
///
/// Derived classes supply the geometry:
///
///     void Barrel::Create(const Rigidbody* ignoredBody) {
///         Cleanup();
///         FinalizeCreate(MakeScaledGeometry(), ignoredBody);
///     }
///     void Barrel::TransformChanged(int changes) {
///         Super::TransformChanged(changes);
///         FollowTransform(changes);
///     }
class Collider : public Component {
    ENGINE_CLASS(Collider, Component, 56)
public:
    bool IsEnabled() const { return m_Enabled; }
    virtual void SetEnabled(bool enabled);
    bool IsTrigger() const { return m_IsTrigger; }
    virtual void SetIsTrigger(bool isTrigger);
    virtual bool SupportsMaterial() const { return true; }
    PPtr<PhysicMaterial> GetMaterial() const { return m_Material; }
    void SetMaterial(PPtr<PhysicMaterial> material);
    int GetMaterialIndex() const;

    Rigidbody* GetRigidbody() const;                      // the body that its shape belongs to, or null
    virtual AABB GetBounds() const;                       // in world space; a point while there is no shape
    virtual bool HasMass() const { return !m_IsTrigger; } // true if its shape counts for its body's inertia
    PhysicsKit::Shape* GetShape() const { return m_Shape; }

    /// Creates the shape, after releasing the old one. `ignoredBody` is skipped in the search for a body.
    virtual void Create(const Rigidbody* ignoredBody) = 0;
    virtual void Cleanup();  // releases the shape
    virtual void ReCreate(); // does nothing if there is no shape
    // These three create nothing while the collider is inactive or disabled.
    PhysicsKit::Shape* CreateShapeIfNeeded();
    void CreateIgnoringRigidbody(const Rigidbody* ignoredBody);
    void ForceRecreate() { CreateIgnoringRigidbody(nullptr); }

    virtual void TransformChanged(int changes); // finds another body after a change of parent
    void LayersChanged();

    void AwakeAfterLoad(AwakeMode mode) override;
    void SetGameObjectMessagesMask(unsigned mask) override;
    void Deactivate(DeactivateMode) override { Cleanup(); }
    void ReleaseMainThreadResources() override { Cleanup(); }

protected:
    /// An addition to the TransformChange bits: a setter has moved the shape within its game object.
    static constexpr int kForcedBySetter = int(0x80000000);
    static constexpr float kMinSize = 1e-5f; // m: the kit gets no smaller radii and heights

    /// The shape's pose in its transform's space. The centre is scaled with the transform.
    struct ShapeOffset {
        Vector3f center;
        Quaternionf rotation;
    };
    virtual ShapeOffset GetShapeOffset() const { return {}; }
    virtual PhysicsKit::Pose CalculateTransform() const; // the shape's pose in the world
    virtual void ScaleChanged() = 0;
    virtual PhysicsKit::CCDSkeleton CreateConvexMeshOfShape(float /*scale*/) const { return {}; }

    /// The second half of Create. The geometry is scaled already; the material is the collider's unless one is given.
    void FinalizeCreate(const PhysicsKit::Geometry& geometry, const Rigidbody* ignoredBody) {
        FinalizeCreate(geometry, GetMaterialIndex(), ignoredBody);
    }
    void FinalizeCreate(const PhysicsKit::Geometry& geometry, int materialIndex, const Rigidbody* ignoredBody);
    Rigidbody* FindNewAttachedRigidbody(const Rigidbody* ignoredBody) const;

    // Updates of an existing shape. Without one, they do nothing.
    void FollowTransform(int changes); // updates pose, size and the body's mass
    void SetShapePoseFromTransform();
    void UpdateAttachedRigidbodyMass();
    void UpdateCCDSkeleton();

    Transform& GetTransform() const { return *GetGameObject()->GetTransform(); }
    /// Finds the bounds of the game object's renderer or mesh, to which a new collider is fitted. False without either.
    bool GetLocalBounds(AABB& bounds) const;
    /// Scales the radius by the larger of x and z, and the height from tip to tip by y.
    PhysicsKit::CapsuleGeometry ScaleCapsule(float localRadius, float localHeight) const;

    PhysicsKit::Shape* m_Shape = nullptr;
    PPtr<PhysicMaterial> m_Material{0};
    bool m_IsTrigger = false;
    bool m_Enabled = true;

private:
    PhysicsKit::Pose GetRelativePose(const Rigidbody& body) const;
    void CreateStaticShape(PhysicsKit::ShapeDesc& desc);
    void CreateShapeOnBody(PhysicsKit::ShapeDesc& desc, Rigidbody& body);
};

inline Collider* GetColliderOf(const PhysicsKit::Shape& shape) { return static_cast<Collider*>(shape.GetUserData()); }

/// Whether a shape is below the other one's body in the hierarchy, as a turret on a ship. It goes where that body goes,
/// and nothing pushes it aside: where the two touch, it would brake the body and turn it over.
bool IsCarriedByBody(const PhysicsKit::Shape& own, const PhysicsKit::Shape& shape);
