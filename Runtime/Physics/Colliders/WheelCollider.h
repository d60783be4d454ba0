#pragma once
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/JointSpring.h"

/// A tyre's force in newtons over the speed at which it slips.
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

/// A sprung wheel that rolls freely along z under a Rigidbody, and stays with that body when its transform gets another
/// parent. Its sizes take the scale of y.
class WheelCollider : public Collider {
    ENGINE_CLASS(WheelCollider, Collider, 146)
public:
    // Each wakes the body.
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
    static constexpr float kSuspensionPerRadius = 0.1f; // of a new wheel
    float ScaleSize(float size) const;
    PhysicsKit::Geometry GetScaledGeometry() const;
    ShapeOffset GetShapeOffset() const override { return {m_Center, {}}; }
    void ScaleChanged() override; // and whatever else has changed

    Vector3f m_Center;
    JointSpring m_SuspensionSpring;
    WheelFrictionCurve m_ForwardFriction;
    WheelFrictionCurve m_SidewaysFriction;
    float m_Radius = 1;
    float m_SuspensionDistance = kSuspensionPerRadius;
    float m_Mass = 1;
};
