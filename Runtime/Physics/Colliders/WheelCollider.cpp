#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Platform/Physics/Actor.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr float kMinWheelMass = 1e-5f;
static constexpr WheelFrictionCurve kDefaultTire{
    {.extremumSlip = 1, .extremumValue = 20000, .asymptoteSlip = 2, .asymptoteValue = 10000, .stiffnessFactor = 1}};

template <class Kind> void WheelCollider::Transfer(Kind& transfer) {
    Component::Transfer(transfer);
    transfer.Transfer(m_Center, "m_Center");
    transfer.Transfer(m_Radius, "m_Radius", kBasicField);
    transfer.Transfer(m_SuspensionDistance, "m_SuspensionDistance", kBasicField);
    transfer.Transfer(m_SuspensionSpring, "m_SuspensionSpring", kBasicField);
    transfer.Transfer(m_Mass, "m_Mass", kBasicField);
    transfer.Transfer(m_ForwardFriction, "m_ForwardFriction");
    transfer.Transfer(m_SidewaysFriction, "m_SidewaysFriction");
    transfer.Transfer(m_Enabled, "m_Enabled", kShownAsCheckBox | kHiddenField);
    transfer.Align();
}
IMPLEMENT_TRANSFER(WheelCollider)

void WheelCollider::ResetToDefaults() {
    m_Center = {};
    m_SuspensionSpring = {.spring = 1};
    m_ForwardFriction = m_SidewaysFriction = kDefaultTire;
    m_Radius = 1;
    m_SuspensionDistance = kSuspensionPerRadius;
    m_Mass = 1;
}

void WheelCollider::ResetFromContext() {
    AABB bounds;
    if (!GetLocalBounds(bounds)) bounds = {{}, {1, 1, 1}};
    SetCenter(bounds.center);
    SetRadius(bounds.extent.y);
    SetSuspensionDistance(bounds.extent.y * kSuspensionPerRadius);
    SetForwardFriction(kDefaultTire);
    SetSidewaysFriction(kDefaultTire);
}

void WheelCollider::AwakeAfterLoad(AwakeMode mode) {
    TransformChanged(kScaleChanged); // applies the loaded fields to an existing shape
    Super::AwakeAfterLoad(mode);
}

void WheelCollider::SetCenter(const Vector3f& center) {
    m_Center = center;
    TransformChanged(kPositionChanged | kRotationChanged);
}

void WheelCollider::SetRadius(float radius) {
    m_Radius = radius;
    ScaleChanged();
}

void WheelCollider::SetSuspensionDistance(float distance) {
    m_SuspensionDistance = distance;
    ScaleChanged();
}

void WheelCollider::SetSuspensionSpring(const JointSpring& spring) {
    m_SuspensionSpring = spring;
    ScaleChanged();
}

void WheelCollider::SetForwardFriction(const WheelFrictionCurve& curve) {
    m_ForwardFriction = curve;
    ScaleChanged();
}

void WheelCollider::SetSidewaysFriction(const WheelFrictionCurve& curve) {
    m_SidewaysFriction = curve;
    ScaleChanged();
}

void WheelCollider::SetMass(float mass) {
    m_Mass = std::max(mass, kMinWheelMass);
    ScaleChanged();
}

float WheelCollider::ScaleSize(float size) const {
    return std::max(std::abs(size * GetVisibleScale(GetTransform()).y), kMinSize);
}

// Half a level may be mirrored upside down and then turned over: the suspension points down again.
Collider::ShapeOffset WheelCollider::GetShapeOffset() const { return {m_Center, GetHalfTurnToFacing(GetTransform())}; }

PhysicsKit::Geometry WheelCollider::GetScaledGeometry() const {
    return PhysicsKit::WheelGeometry{
        .radius = GetGlobalRadius(),
        .suspensionTravel = GetGlobalSuspensionDistance(),
        .suspension = {m_SuspensionSpring.spring, m_SuspensionSpring.damper, m_SuspensionSpring.targetPosition},
        .longitudinal = m_ForwardFriction,
        .lateral = m_SidewaysFriction,
        .inverseMass = 1 / std::max(m_Mass, kMinWheelMass)};
}

void WheelCollider::Create(const Rigidbody* ignoredBody) {
    Cleanup();
    m_IsTrigger = false;
    if (!FindNewAttachedRigidbody(ignoredBody))
        return ReportErrorAbout(GetInstanceID(), "WheelCollider requires an attached Rigidbody to function.");
    FinalizeCreate(GetScaledGeometry(), kFrictionlessMaterialIndex, ignoredBody);
}

void WheelCollider::ScaleChanged() {
    if (m_Shape) m_Shape->SetGeometry(GetScaledGeometry());
}

void WheelCollider::TransformChanged(int changes) {
    if (!m_Shape) return;
    SetShapePoseFromTransform();
    if (changes & kScaleChanged) ScaleChanged();
    m_Shape->GetActor().WakeUp();
}
