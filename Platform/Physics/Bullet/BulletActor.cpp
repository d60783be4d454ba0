#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Refusal.h"
#include "Platform/Physics/Sdk.h"
#include <algorithm>
#include <cassert>

namespace PhysicsKit {

static constexpr float kMinMass = 1e-12f;

static bool IsValidMass(float mass) { return mass >= kMinMass && IsUsable(mass); }
static bool IsValidDamping(float damping) { return damping >= 0; }
static bool IsValidActorGroup(int group) { return group >= 0 && group < kActorGroupCount; }

static bool IsValidInertia(const Vec3& inertia) {
    return std::min({inertia.x, inertia.y, inertia.z}) >= kMinInertia &&
           std::isfinite(inertia.x + inertia.y + inertia.z);
}

bool ActorDesc::IsValid() const {
    if (!IsUsable(pose) || !IsValidActorGroup(group)) return false;
    return !body ||
           (IsValidMass(body->mass) && IsUsable(body->massPose) && IsValidInertia(body->inertia) &&
            IsUsable(body->linearVelocity) && IsUsable(body->angularVelocity) && IsValidDamping(body->linearDamping) &&
            IsValidDamping(body->angularDamping) && body->solverIterations > 0);
}

BulletActor::BulletActor(BulletScene& owner, const ActorDesc& desc, uint32_t number)
    : scene(owner),
      serialNumber(number),
      m_Group(desc.group),
      m_UserData(desc.userData) {
    PlaceAt(WithUnitRotation(desc.pose));
    if (!desc.body) return;
    m_Body = std::make_unique<Body>();
    m_Body->desc = *desc.body;
    m_Body->solverBody.setFlags(0); // no gyroscopic torque
    m_Body->solverBody.setLinearVelocity(ToBullet(desc.body->linearVelocity));
    m_Body->solverBody.setAngularVelocity(ToBullet(desc.body->angularVelocity));
    m_IsAwake = WantsToStayAwake();
    ApplyBodyDesc();
}

BulletActor::~BulletActor() {
    while (!joints.empty()) joints.back()->Detach();
    while (!m_Shapes.empty()) ReleaseShape(*m_Shapes.back());
}

Scene& BulletActor::GetScene() const { return scene; }

btRigidBody& BulletActor::GetSolverBody() const { return m_Body ? m_Body->solverBody : scene.immovableBody; }

btVector3 BulletActor::GetVelocityAt(const btVector3& point) const {
    const btRigidBody& body = GetSolverBody();
    return body.getVelocityInLocalPoint(point - body.getCenterOfMassPosition());
}

void BulletActor::SetGroup(int group) {
    if (Require(IsValidActorGroup(group), "An actor group is out of range.")) m_Group = group;
}

Shape* BulletActor::CreateShape(const ShapeDesc& desc) {
    if (!Require(desc.IsValid(), "A shape's size or pose is negative, out of range, infinite or NaN.")) return nullptr;
    WakeUp();
    Shape* shape = m_Shapes.emplace_back(new BulletShape(*this, desc));
    scene.TellMembersOfCreation(*shape);
    return shape;
}

void BulletActor::ReleaseShape(Shape& shape) {
    assert(&shape.GetActor() == this);
    scene.TellMembersOfRelease(shape);
    std::erase(m_Shapes, &shape);
    delete &ToBullet(&shape);
}

void BulletActor::RefilterShapes() {
    for (Shape* shape : m_Shapes) scene.pairs.Refilter(ToBullet(shape));
}

void BulletActor::PlaceAt(const Pose& pose) {
    m_Pose = pose;
    m_Transform = ToBullet(pose);
    if (!m_Body) return;
    m_Body->solverBody.setWorldTransform(m_Transform * m_Body->massTransform);
    m_Body->solverBody.updateInertiaTensor();
}

static bool RequirePose(const Pose& pose) {
    return Require(IsUsable(pose), "A body's pose is out of range, infinite or NaN, and stays as it was.");
}

void BulletActor::SetGlobalPose(const Pose& pose) {
    if (!RequirePose(pose)) return;
    WakeUp();
    Pose unit = WithUnitRotation(pose);
    if (unit == m_Pose) return;
    PlaceAt(unit);
    for (Shape* shape : m_Shapes) ToBullet(shape).FollowTeleport();
    for (BulletJoint* joint : joints) joint->WakeActors();
}

void BulletActor::MoveGlobalPosition(const Vec3& position) {
    if (!IsKinematic() || !RequirePose({position, {}})) return;
    m_Body->target = Pose{position, m_Body->target.value_or(m_Pose).rotation};
    WakeUp();
}

void BulletActor::MoveGlobalOrientation(const Quat& rotation) {
    if (!IsKinematic() || !RequirePose({{}, rotation})) return;
    m_Body->target = WithUnitRotation({m_Body->target.value_or(m_Pose).position, rotation});
    WakeUp();
}

BodyDesc BulletActor::SaveBodyToDesc() const {
    if (!m_Body) return {};
    BodyDesc desc = m_Body->desc;
    desc.linearVelocity = GetLinearVelocity();
    desc.angularVelocity = GetAngularVelocity();
    if (m_IsAwake) desc.wakeCounter = kWakeInterval;
    return desc;
}

static btVector3 FreeAxes(int frozen, int x, int y, int z) {
    return {float(!(frozen & x)), float(!(frozen & y)), float(!(frozen & z))};
}

void BulletActor::ApplyBodyDesc() {
    const BodyDesc& desc = m_Body->desc;
    btRigidBody& body = m_Body->solverBody;
    m_IsSimulated = !desc.isKinematic;
    body.setMassProps(m_IsSimulated ? desc.mass : 0, m_IsSimulated ? ToBullet(desc.inertia) : ZeroVector());
    body.setCollisionFlags(m_IsSimulated ? 0 : btCollisionObject::CF_KINEMATIC_OBJECT);
    body.setLinearFactor(FreeAxes(desc.frozenAxes, kFreezePositionX, kFreezePositionY, kFreezePositionZ));
    body.setAngularFactor(FreeAxes(desc.frozenAxes, kFreezeRotationX, kFreezeRotationY, kFreezeRotationZ));
    m_Body->massTransform = ToBullet(desc.massPose);
    PlaceAt(m_Pose);
}

void BulletActor::SetMassProperties(float mass, const Pose& massPose, const Vec3& inertia) {
    bool isValid = IsValidMass(mass) && IsUsable(massPose) && IsValidInertia(inertia);
    if (!m_Body || !Require(isValid, "A body's mass is not above 0, or infinite or NaN, and stays as it was.")) return;
    m_Body->desc.mass = mass;
    m_Body->desc.massPose = massPose;
    m_Body->desc.inertia = inertia;
    m_Body->isInertiaStale = false;
    ApplyBodyDesc();
}

void BulletActor::UpdateMassFromShapes(float totalMass) {
    if (!m_Body) return;
    if (IsKinematic()) {
        // A kinematic body needs no inertia. Some carry hundreds of widgets, each of which calls this in every frame.
        SetMassProperties(totalMass, m_Body->desc.massPose, m_Body->desc.inertia);
        m_Body->isInertiaStale = true;
        return;
    }
    MassProperties sum;
    for (Shape* own : m_Shapes) {
        const BulletShape& shape = ToBullet(own);
        bool isSweptCapsule = shape.IsRay() && shape.As<CapsuleGeometry>();
        if (!shape.GetDesc().isTrigger && !isSweptCapsule) sum.Add(shape.GetMassProperties());
    }
    if (sum.volume == 0) return SetMassProperties(totalMass, m_Body->desc.massPose, m_Body->desc.inertia);

    const PrincipalAxes axes = sum.FindPrincipalAxes(totalMass);
    SetMassProperties(totalMass, FromBullet(axes.pose), FromBullet(axes.moments));
}

void BulletActor::SetDamping(float linear, float angular) {
    bool isValid = IsValidDamping(linear) && IsValidDamping(angular);
    if (!m_Body || !Require(isValid, "A body's drag is negative or NaN, and stays as it was.")) return;
    m_Body->desc.linearDamping = linear;
    m_Body->desc.angularDamping = angular;
}

void BulletActor::SetUseGravity(bool useGravity) {
    if (m_Body) m_Body->desc.useGravity = useGravity;
}

void BulletActor::SetKinematic(bool isKinematic) {
    if (!m_Body || isKinematic == m_Body->desc.isKinematic) return;
    m_Body->desc.isKinematic = isKinematic;
    if (!isKinematic) m_Body->target.reset();
    if (isKinematic) SetAwake(false); // clears its velocities and forces
    ApplyBodyDesc();
    if (m_Body->isInertiaStale) UpdateMassFromShapes(GetMass());
    RefilterShapes();
    WakeUp();
}

void BulletActor::SetFrozenAxes(int axes) {
    if (!m_Body) return;
    m_Body->desc.frozenAxes = axes;
    ApplyBodyDesc();
}

bool BulletActor::AcceptsPush(const Vec3& push) {
    if (!m_IsSimulated) return false;
    if (!Require(IsUsable(push), "A velocity or force is out of range, infinite or NaN, and is ignored.")) return false;
    m_Body->wasPushed = true;
    WakeUp();
    return true;
}

void BulletActor::SetLinearVelocity(const Vec3& velocity) {
    if (AcceptsPush(velocity)) m_Body->solverBody.setLinearVelocity(ToBullet(velocity));
}

void BulletActor::SetAngularVelocity(const Vec3& velocity) {
    if (AcceptsPush(velocity)) m_Body->solverBody.setAngularVelocity(ToBullet(velocity));
}

static bool IgnoresMass(ForceMode mode) { return mode == ForceMode::VelocityChange || mode == ForceMode::Acceleration; }
static bool ActsAtOnce(ForceMode mode) { return mode == ForceMode::Impulse || mode == ForceMode::VelocityChange; }

void BulletActor::AddForce(const Vec3& force, ForceMode mode) {
    if (!AcceptsPush(force)) return;
    btRigidBody& body = m_Body->solverBody;
    btVector3 change = ToBullet(force) * (IgnoresMass(mode) ? 1 : body.getInvMass());
    if (ActsAtOnce(mode))
        body.setLinearVelocity(body.getLinearVelocity() + change);
    else
        m_Body->acceleration += change;
}

void BulletActor::AddTorque(const Vec3& torque, ForceMode mode) {
    if (!AcceptsPush(torque)) return;
    btRigidBody& body = m_Body->solverBody;
    btVector3 change = IgnoresMass(mode) ? ToBullet(torque) : body.getInvInertiaTensorWorld() * ToBullet(torque);
    if (ActsAtOnce(mode))
        body.setAngularVelocity(body.getAngularVelocity() + change);
    else
        m_Body->angularAcceleration += change;
}

void BulletActor::AddForceAtPoint(const Vec3& force, const Vec3& point, ForceMode mode) {
    btVector3 lever = ToBullet(point) - GetSolverBody().getCenterOfMassPosition();
    AddForce(force, mode);
    AddTorque(FromBullet(lever.cross(ToBullet(force))), mode);
}

} // namespace PhysicsKit
