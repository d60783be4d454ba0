#pragma once
#include "Platform/Physics/Joint.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Component.h"
#include <limits>

class Rigidbody;

namespace Ulmar {

/// Ties the Rigidbody of its game object to another one, or to the world. It owns one joint of the kit while it is
/// active. That joint's frames come from the transforms at its creation, and stay the same when other fields are
/// changed or something is scaled. When the joint breaks, the game object gets "OnJointBreak" and the component is
/// destroyed.
class Joint : public Component {
    ENGINE_CLASS(Joint, Component, 57)
public:
    void SetAxis(const Vector3f& axis);
    void SetAnchor(const Vector3f& anchor);
    void SetConnectedAnchor(const Vector3f& anchor);
    void SetAutoConfigureConnectedAnchor(bool autoConfigure);
    void SetEnableCollision(bool enable);

    const PhysicsKit::Joint* GetKitJoint() const { return m_Joint; }
    void ForgetBrokenJoint() { m_Joint = nullptr; } // the kit releases a joint that breaks

    void ResetToDefaults() override;
    void ResetFromContext() override; // puts the anchor at the top of the object's bounds
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode) override { ReleaseJoint(); }
    void ReleaseMainThreadResources() override { ReleaseJoint(); }

protected:
    enum FrameParts : int { kAxes = 1, kAnchors = 2, kWholeFrames = 3 };
    struct Axes {
        Vector3f axis, normal;
    };

    virtual void FillKind(PhysicsKit::JointDesc& desc) const = 0;
    virtual Axes CalculateJointFrames() const;        // in world space
    virtual int GetOwnBodyIndex() const { return 0; } // among the two actors of the kit's joint

    /// Returns the joint's axis, and the secondary one made perpendicular to it.
    Axes MakeAxes(Vector3f secondary) const;
    Axes ToWorld(const Axes& local) const;
    void ApplyChanges(FrameParts parts);

    // Derived classes transfer their own fields between these two.
    enum class Stored { BodyOnly, Anchors, AnchorsAndAxis };
    template <class Kind> void TransferBaseFields(Kind& transfer, Stored stored);
    template <class Kind> void TransferTrailingFields(Kind& transfer);

private:
    void Create();
    void ReleaseJoint();
    bool FillJointDesc(PhysicsKit::JointDesc& desc);
    void SetupJointFrames(PhysicsKit::JointDesc& desc, FrameParts parts);
    Vector3f GetWorldConnectedAnchor(const Transform* connected);
    Transform& GetTransform() const { return *GetGameObject()->GetTransform(); }

    static constexpr float kUnbreakable = std::numeric_limits<float>::infinity();
    PPtr<Rigidbody> m_ConnectedBody{0};
    Vector3f m_Anchor; // in the transform's space, as is the axis
    Vector3f m_Axis{1, 0, 0};
    bool m_AutoConfigureConnectedAnchor = true; // puts the connected anchor where the anchor is
    Vector3f m_ConnectedAnchor;                 // in the connected body's space, or the world's
    float m_BreakForce = kUnbreakable;
    float m_BreakTorque = kUnbreakable;
    bool m_EnableCollision = false;

    PhysicsKit::Joint* m_Joint = nullptr;
};

} // namespace Ulmar
