#pragma once
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/JointSpring.h"

/// The stored form of a tyre's friction: force in newtons as a function of slip speed in m/s.
struct WheelFrictionCurve : PhysicsKit::TireCurve {
    static constexpr const char* kTypeName = "WheelFrictionCurve";

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(extremumSlip, "extremumSlip", kBasicField);
        transfer.Transfer(extremumValue, "extremumValue", kBasicField);
        transfer.Transfer(asymptoteSlip, "asymptoteSlip", kBasicField);
        transfer.Transfer(asymptoteValue, "asymptoteValue", kBasicField);
        transfer.Transfer(stiffnessFactor, "stiffnessFactor", kBasicField);
    }
};

/// A sprung wheel under a Rigidbody, which rolls freely along z. It stays on that body even if its transform gets
/// another parent. Its sizes are scaled by the transform's y.
class WheelCollider : public Collider {
    ENGINE_CLASS(WheelCollider, Collider, 146)
public:
    // Each setter wakes the body.
    void SetCenter(const Vector3f& center);
    void SetRadius(float radius);
    void SetSuspensionDistance(float distance);
    void SetSuspensionSpring(const JointSpring& spring);
    void SetForwardFriction(const WheelFrictionCurve& curve);
    void SetSidewaysFriction(const WheelFrictionCurve& curve);
    void SetMass(float mass);

    float GetGlobalRadius() const { return ScaleSize(m_Radius); }
    float GetGlobalSuspensionDistance() const { return ScaleSize(m_SuspensionDistance); }

    bool SupportsMaterial() const override { return false; }
    void Create(const Rigidbody* ignoredBody) override;
    void TransformChanged(int changes) override;
    void ResetToDefaults() override;
    void ResetFromContext() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    static constexpr float kSuspensionPerRadius = 0.1f; // default suspension distance, relative to the radius
    float ScaleSize(float size) const;
    PhysicsKit::Geometry GetScaledGeometry() const;
    ShapeOffset GetShapeOffset() const override;
    void ScaleChanged() override; // applies changes of all fields

    Vector3f m_Center;
    JointSpring m_SuspensionSpring;
    WheelFrictionCurve m_ForwardFriction;
    WheelFrictionCurve m_SidewaysFriction;
    float m_Radius = 1;
    float m_SuspensionDistance = kSuspensionPerRadius;
    float m_Mass = 1;
};
