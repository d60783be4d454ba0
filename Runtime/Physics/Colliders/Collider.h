#pragma once
#include "Platform/Physics/Shape.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Physics/KitConversion.h"

class PhysicMaterial;
class Rigidbody;

/// Gives its game object one shape in the main scene while it is active and enabled. The shape sits on the actor of the
/// nearest Rigidbody here or above, or else on a static actor of its own. Geometry, pose, layer, trigger flag and
/// material change in place; only another body makes a new shape.
///
/// A class of its own says what its shape looks like:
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

    Rigidbody* GetRigidbody() const;                      // the one that holds its shape, or null
    virtual AABB GetBounds() const;                       // in world space; a point without a shape
    virtual bool HasMass() const { return !m_IsTrigger; } // its shape takes a share of its body's
    PhysicsKit::Shape* GetShape() const { return m_Shape; }

    /// Makes the shape anew, passing over `ignoredBody` in the search for a body.
    virtual void Create(const Rigidbody* ignoredBody) = 0;
    virtual void Cleanup();  // releases the shape
    virtual void ReCreate(); // if there is a shape
    // These three create nothing while it is inactive or disabled.
    PhysicsKit::Shape* CreateShapeIfNeeded();
    void CreateIgnoringRigidbody(const Rigidbody* ignoredBody);
    void ForceRecreate() { CreateIgnoringRigidbody(nullptr); }

    virtual void TransformChanged(int changes); // here: moves to another body after a change of parent
    void LayersChanged();

    void AwakeAfterLoad(AwakeMode mode) override;
    void SetGameObjectMessagesMask(unsigned mask) override;
    void Deactivate(DeactivateMode) override { Cleanup(); }
    void ReleaseMainThreadResources() override { Cleanup(); }

protected:
    /// Among the TransformChange bits: a setter has moved the shape within its game object.
    static constexpr int kForcedBySetter = int(0x80000000);
    static constexpr float kMinSize = 1e-5f; // of radii and heights

    /// Where the shape lies in its transform's space. The centre is scaled with the transform.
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

    // For a live shape; without one they do nothing.
    void FollowTransform(int changes); // pose, size and the body's mass
    void SetShapePoseFromTransform();
    void UpdateAttachedRigidbodyMass();
    void UpdateCCDSkeleton();

    Transform& GetTransform() const { return *GetGameObject()->GetTransform(); }
    /// Of the game object's renderer or mesh, to fit a new collider to. False if it has neither.
    bool GetLocalBounds(AABB& bounds) const;
    /// The radius takes the scale of x and z, and the height from tip to tip that of y.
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
