#include "Runtime/Solver2D/Dynamics/Body.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

Body::Body(World& world, const BodyDef& definition)
    : m_Type(definition.type),
      m_IsAwake(definition.awake),
      m_IsActive(definition.active),
      m_MaySleep(definition.allowSleep),
      m_HasFixedRotation(definition.fixedRotation),
      m_UserData(definition.userData),
      m_Transform{definition.position, Rot(definition.angle)},
      m_Sweep{{}, definition.position, definition.position, definition.angle, definition.angle},
      m_Velocity{definition.linearVelocity, definition.angularVelocity},
      m_InvMass(IsDynamic() ? 1 : 0),
      m_DynamicMass(definition.mass),
      m_LinearDamping(definition.linearDamping),
      m_AngularDamping(definition.angularDamping),
      m_GravityScale(definition.gravityScale),
      m_World(world) {
    assert(m_DynamicMass > 0 && IsFiniteVector(definition.position) && std::isfinite(definition.angle));
    SetBullet(definition.bullet);
}

Body::~Body() {
    SetBullet(false);
    for (Fixture& fixture : m_Fixtures) m_World.m_BlockAllocator.Delete(&fixture);
}

Fixture* Body::CreateFixture(const FixtureDef& definition) {
    if (m_World.IsLocked()) return nullptr;
    BlockAllocator& allocator = m_World.m_BlockAllocator;
    Fixture* fixture = allocator.New<Fixture>(allocator, *this, definition);
    if (m_IsActive) fixture->CreateProxies(m_World.GetContactManager().GetBroadPhase(), m_Transform);
    m_Fixtures.PushFront(*fixture);
    if (definition.density > 0) ResetMassData();
    return fixture;
}

void Body::DestroyFixture(Fixture& fixture) {
    if (m_World.IsLocked()) return;
    ContactManager& contactManager = m_World.GetContactManager();
    m_Fixtures.Remove(fixture);
    for (ContactEdge& edge : m_Contacts)
        if (edge.contact->Involves(fixture)) contactManager.Destroy(*edge.contact);
    fixture.DestroyProxies(contactManager.GetBroadPhase());
    m_World.m_BlockAllocator.Delete(&fixture);
    ResetMassData();
}

void Body::SetType(BodyType type) {
    if (m_World.IsLocked() || type == m_Type) return;
    m_Type = type;
    m_World.Mark(*this); // SetAwake doesn't mark a body that is awake, as a static one may be
    ResetMassData();
    if (IsStatic()) {
        m_Velocity = {};
        SynchronizeFixtures();
    }
    SetAwake(true);
    m_Force = {};
    m_Torque = 0;
    ContactManager& contactManager = m_World.GetContactManager();
    for (ContactEdge& edge : m_Contacts) contactManager.Destroy(*edge.contact);
    for (Fixture& fixture : m_Fixtures) fixture.TouchProxies(contactManager.GetBroadPhase());
}

bool Body::ShouldCollide(const Body& other) const {
    if (IsStatic() && other.IsStatic()) return false;
    if (other.m_Joints.size() < m_Joints.size()) return other.ShouldCollide(*this);
    for (const JointEdge& edge : m_Joints)
        if (edge.other == &other && !edge.joint->GetCollideConnected()) return false;
    return true;
}

void Body::SetTransform(Vec2 position, float angle) {
    assert(IsFiniteVector(position) && std::isfinite(angle));
    if (m_World.IsLocked()) return;
    m_Transform = {position, Rot(angle)};
    m_Sweep.c0 = m_Sweep.c = m_Transform.Apply(m_Sweep.localCenter);
    m_Sweep.a0 = m_Sweep.a = angle;
    for (Fixture& fixture : m_Fixtures)
        fixture.Synchronize(m_World.GetContactManager().GetBroadPhase(), m_Transform, m_Transform);
}

void Body::Woke() {
    if (IsStatic()) return;
    ContactManager& contactManager = m_World.GetContactManager();
    m_World.Mark(*this);
    for (const ContactEdge& edge : m_Contacts) contactManager.Mark(*edge.contact);
    contactManager.GetListener().BodyWoke(*this);
}

void Body::SetSweep(const Sweep& sweep) {
    m_Sweep = sweep;
    m_Transform = Transform::FromCenter(sweep.c, Rot(sweep.a), sweep.localCenter);
}

void Body::SynchronizeFixtures() {
    const Transform start = Transform::FromCenter(m_Sweep.c0, Rot(m_Sweep.a0), m_Sweep.localCenter);
    for (Fixture& fixture : m_Fixtures)
        fixture.Synchronize(m_World.GetContactManager().GetBroadPhase(), start, m_Transform);
}

void Body::SetLinearVelocity(Vec2 velocity) {
    if (IsStatic()) return;
    if (SqrMagnitude(velocity) > 0) SetAwake(true);
    m_Velocity.v = velocity;
}

void Body::SetAngularVelocity(float velocity) {
    if (IsStatic()) return;
    if (velocity * velocity > 0) SetAwake(true);
    m_Velocity.w = velocity;
}

void Body::ApplyForce(Vec2 force, float torque) {
    if (!IsDynamic()) return;
    SetAwake(true);
    m_Force += force;
    m_Torque += torque;
    m_World.m_HasForces = true;
}

void Body::ApplyImpulse(Vec2 impulse) {
    if (!IsDynamic()) return;
    SetAwake(true);
    m_Velocity.v += m_InvMass * impulse;
}

void Body::SetMass(float mass) {
    assert(mass > 0);
    m_DynamicMass = mass;
    ResetMassData();
}

void Body::SetFixedRotation(bool fixed) {
    if (fixed == m_HasFixedRotation) return;
    m_HasFixedRotation = fixed;
    m_Velocity.w = 0;
    ResetMassData();
}

/// The mass data of all fixtures but sensors, at their own densities. Without any mass: 1 kg at the origin.
static MassData SumMassData(const LinkedList<Fixture>& fixtures) {
    MassData sum;
    for (const Fixture& fixture : fixtures) {
        if (fixture.GetDensity() == 0 || fixture.IsSensor()) continue;
        const MassData part = fixture.GetShape().ComputeMass(fixture.GetDensity());
        sum.mass += part.mass;
        sum.center += part.mass * part.center;
        sum.I += part.I;
    }
    if (!(sum.mass > 0) || !IsFiniteVector(sum.center)) return {.mass = 1, .center = {}};
    sum.center /= sum.mass;
    return sum;
}

void Body::ResetMassData() {
    if (!IsDynamic()) {
        m_InvMass = m_InvI = 0;
        m_Sweep.localCenter = {};
        m_Sweep.c0 = m_Sweep.c = m_Transform.p;
        m_Sweep.a0 = m_Sweep.a;
        return;
    }

    const MassData shapes = SumMassData(m_Fixtures);
    const float inertia = (shapes.I - shapes.mass * SqrMagnitude(shapes.center)) * (m_DynamicMass / shapes.mass);
    const bool hasInertia = inertia > 0 && std::isnormal(inertia); // rounding may lose that of a small, distant shape
    m_InvMass = 1 / m_DynamicMass;
    m_InvI = m_HasFixedRotation ? 0 : hasInertia ? 1 / inertia : 1;

    // Every point of the body keeps its velocity.
    const Vec2 center = m_Transform.Apply(shapes.center);
    m_Velocity.v = GetVelocityAt(center);
    m_Sweep.localCenter = shapes.center;
    m_Sweep.c0 = m_Sweep.c = center;
}

void Body::SetBullet(bool bullet) {
    m_World.m_BulletCount += int(bullet) - int(m_IsBullet);
    m_IsBullet = bullet;
}

void Body::SetSleepingAllowed(bool allowed) {
    m_MaySleep = allowed;
    if (!allowed) SetAwake(true);
}

} // namespace Solver2D
