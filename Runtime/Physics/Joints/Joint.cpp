#include "Runtime/Physics/Joints/Joint.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Transfer/Transfer.h"

namespace Ulmar {

template <class Kind> void Joint::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Joint)

void Joint::ResetToDefaults() {
    m_Axis = {1, 0, 0};
    m_AutoConfigureConnectedAnchor = true;
    m_ConnectedAnchor = {};
    ResetFromContext();
}

void Joint::ResetFromContext() {
    AABB bounds;
    bool hasBounds = GetGameObject() && CalculateLocalBoundsFromRendererOrMesh(*GetGameObject(), bounds);
    m_Anchor = {0, hasBounds ? bounds.GetMax().y : 0, 0};
}

void Joint::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    // This is not in CheckConsistency, which may run on a loading thread and so must not use other objects.
    const Rigidbody* own = GetGameObject() ? GetGameObject()->FindComponent<Rigidbody>() : nullptr;
    if (own && own->GetInstanceID() == m_ConnectedBody.GetInstanceID()) m_ConnectedBody.SetInstanceID(0);
    if (IsActive())
        Create();
    else
        ReleaseJoint();
}

void Joint::SetAxis(const Vector3f& axis) {
    m_Axis = axis;
    ApplyChanges(kAxes);
}

void Joint::SetAnchor(const Vector3f& anchor) {
    m_Anchor = anchor;
    ApplyChanges(kAnchors);
}

void Joint::SetConnectedAnchor(const Vector3f& anchor) {
    m_ConnectedAnchor = anchor;
    ApplyChanges(kAnchors);
}

void Joint::SetAutoConfigureConnectedAnchor(bool autoConfigure) {
    m_AutoConfigureConnectedAnchor = autoConfigure;
    ApplyChanges(kWholeFrames);
}

void Joint::SetEnableCollision(bool enable) {
    m_EnableCollision = enable;
    if (!m_Joint) return;
    PhysicsKit::JointDesc desc = m_Joint->GetDesc();
    desc.enableCollision = enable;
    m_Joint->LoadFromDesc(desc);
}

void Joint::ApplyChanges(FrameParts parts) {
    if (!m_Joint || !IsActive()) return;
    PhysicsKit::JointDesc desc = m_Joint->GetDesc();
    SetupJointFrames(desc, parts);
    m_Joint->LoadFromDesc(desc);
}

void Joint::ReleaseJoint() {
    if (m_Joint) GetPhysicsScene()->ReleaseJoint(*m_Joint);
    m_Joint = nullptr;
}

void Joint::Create() {
    PhysicsKit::JointDesc desc;
    if (m_Joint) desc = m_Joint->GetDesc();
    FillKind(desc);
    if (!FillJointDesc(desc)) return ReleaseJoint();
    if (m_Joint)
        m_Joint->LoadFromDesc(desc);
    else
        m_Joint = GetPhysicsScene()->CreateJoint(desc);
}

/// Returns the body's actor, or null if it has none. The body may wake after the joint, so this creates the actor.
static PhysicsKit::Actor* PrepareActor(Rigidbody* body) {
    if (!body || !body->IsActive()) return nullptr;
    body->Create(true);
    body->SetPoseFromTransform();
    return body->GetActor();
}

bool Joint::FillJointDesc(PhysicsKit::JointDesc& desc) {
    desc.maxForce = ToKitLimit(m_BreakForce);
    desc.maxTorque = ToKitLimit(m_BreakTorque);
    desc.enableCollision = m_EnableCollision;
    desc.userData = this;

    PhysicsKit::Actor* own = PrepareActor(GetGameObject()->FindComponent<Rigidbody>());
    if (!own) {
        ReportErrorAbout(GetInstanceID(), "The %s of '%s' holds nothing: its game object needs a working Rigidbody.",
                         GetClassName(), GetName());
        return false;
    }
    PhysicsKit::Actor* connected = PrepareActor(m_ConnectedBody);
    const int index = GetOwnBodyIndex();
    if (desc.actors[index] != own || desc.actors[1 - index] != connected) ReleaseJoint();
    desc.actors[index] = own;
    desc.actors[1 - index] = connected;
    if (!m_Joint) SetupJointFrames(desc, kWholeFrames);
    return true;
}

Joint::Axes Joint::MakeAxes(Vector3f secondary) const {
    constexpr float kMinSquaredLength = 1e-5f;
    Vector3f axis = SqrMagnitude(m_Axis) < kMinSquaredLength ? Vector3f{1, 0, 0} : m_Axis;
    OrthoNormalize(axis, secondary);
    return {axis, secondary};
}

Joint::Axes Joint::ToWorld(const Axes& local) const {
    const Quaternionf rotation = GetVisibleRotation(GetTransform());
    return {RotateVector(rotation, local.axis), RotateVector(rotation, local.normal)};
}

Joint::Axes Joint::CalculateJointFrames() const { return ToWorld(MakeAxes(Cross(MakeAxes({}).axis, m_Anchor))); }

Vector3f Joint::GetWorldConnectedAnchor(const Transform* connected) {
    if (m_AutoConfigureConnectedAnchor) {
        const Vector3f anchor = GetTransform().TransformPoint(m_Anchor);
        m_ConnectedAnchor = connected ? connected->InverseTransformPoint(anchor) : anchor;
    }
    return connected ? connected->TransformPoint(m_ConnectedAnchor) : m_ConnectedAnchor;
}

void Joint::SetupJointFrames(PhysicsKit::JointDesc& desc, FrameParts parts) {
    const Axes axes = CalculateJointFrames();
    // Actors have no scale, so only the rotation and position of a transform count.
    auto setUp = [&](PhysicsKit::JointFrame& frame, const Transform* transform, const Vector3f& anchor) {
        const Quaternionf toLocal = transform ? Conjugate(GetVisibleRotation(*transform)) : Quaternionf();
        const Vector3f origin = transform ? transform->GetPosition() : Vector3f();
        if (parts & kAnchors) frame.anchor = ToKit(RotateVector(toLocal, anchor - origin));
        if (!(parts & kAxes)) return;
        frame.axis = ToKit(RotateVector(toLocal, axes.axis));
        frame.normal = ToKit(RotateVector(toLocal, axes.normal));
    };
    const int index = GetOwnBodyIndex();
    setUp(desc.frames[index], &GetTransform(), GetTransform().TransformPoint(m_Anchor));

    // If the connected body has no actor, the joint is tied to the world, whose frame is in world space.
    const Rigidbody* body = m_ConnectedBody;
    const Transform* connected = body && body->GetGameObject() ? body->GetGameObject()->GetTransform() : nullptr;
    setUp(desc.frames[1 - index], desc.actors[1 - index] ? connected : nullptr, GetWorldConnectedAnchor(connected));
}

} // namespace Ulmar
