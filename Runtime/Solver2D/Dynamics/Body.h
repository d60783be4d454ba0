#pragma once
#include "Runtime/Solver2D/Base/MarkedList.h"
#include "Runtime/Solver2D/Dynamics/Fixture.h"
#include "Runtime/Solver2D/Dynamics/TimeStep.h"

namespace Solver2D {

class Contact;
class Joint;
class World;

enum class BodyType : uint8_t {
    Static,
    Kinematic, // moves by its velocity alone
    Dynamic
};

struct BodyDef {
    BodyType type = BodyType::Static;
    Vec2 position = {};
    float angle = 0;
    Vec2 linearVelocity = {};
    float angularVelocity = 0;
    float mass = 1;                              // counts for dynamic bodies; fixture densities only distribute it
    float linearDamping = 0, angularDamping = 0; // per second
    float gravityScale = 1;
    bool allowSleep = true, awake = true;
    bool fixedRotation = false;
    bool bullet = false; // only bullets get continuous collision
    bool active = true;  // an inactive body touches nothing and never moves
    void* userData = nullptr;
};

// Bodies are the nodes of a graph whose edges are contacts and joints. Each is listed at both of its bodies.
struct ContactEdge : Linked<ContactEdge> {
    Body* other;
    Contact* contact;
};
struct JointEdge : Linked<JointEdge> {
    Body* other;
    Joint* joint;
};

/// A rigid body. World::CreateBody makes it. What changes its structure or teleports it is refused during a step.
class Body : public Linked<Body>, public Markable {
public:
    Body(World& world, const BodyDef& definition);
    Body(const Body&) = delete;
    ~Body();

    World& GetWorld() const { return m_World; }
    void* GetUserData() const { return m_UserData; }
    BodyType GetType() const { return m_Type; }
    bool IsStatic() const { return m_Type == BodyType::Static; }
    bool IsDynamic() const { return m_Type == BodyType::Dynamic; }
    void SetType(BodyType type); // its contacts end, and begin anew in the next step

    Fixture* CreateFixture(const FixtureDef& definition);
    void DestroyFixture(Fixture& fixture);
    const LinkedList<Fixture>& GetFixtures() const { return m_Fixtures; }
    const LinkedList<ContactEdge>& GetContacts() const { return m_Contacts; }
    const LinkedList<JointEdge>& GetJoints() const { return m_Joints; }
    bool ShouldCollide(const Body& other) const; // false if both are static or a joint forbids it

    // The pose is that of the body's origin, which need not be its centre of mass.
    const Transform& GetTransform() const { return m_Transform; }
    Vec2 GetPosition() const { return m_Transform.p; }
    float GetAngle() const { return m_Sweep.a; }
    Vec2 GetWorldCenter() const { return m_Sweep.c; }
    void SetTransform(Vec2 position, float angle);

    // Velocities are those of the centre of mass. Forces, impulses and velocities other than 0 wake the body.
    Vec2 GetLinearVelocity() const { return m_Velocity.v; }
    float GetAngularVelocity() const { return m_Velocity.w; }
    Vec2 GetVelocityAt(Vec2 worldPoint) const { return m_Velocity.At(worldPoint - m_Sweep.c); }
    void SetLinearVelocity(Vec2 velocity);
    void SetAngularVelocity(float velocity);
    void ApplyForce(Vec2 force, float torque = 0); // acts during the next step
    void ApplyImpulse(Vec2 impulse);

    // Mass and inertia are 0 unless the body is dynamic.
    float GetMass() const { return InverseOrZero(m_InvMass); }
    float GetInertia() const { return InverseOrZero(m_InvI); } // about the centre of mass
    void SetMass(float mass);
    void SetFixedRotation(bool fixed);
    void ResetMassData();

    void SetLinearDamping(float damping) { m_LinearDamping = damping; }
    void SetAngularDamping(float damping) { m_AngularDamping = damping; }
    float GetGravityScale() const { return m_GravityScale; }
    void SetGravityScale(float scale) { m_GravityScale = scale; }
    bool IsBullet() const { return m_IsBullet; }
    void SetBullet(bool bullet);

    bool IsActive() const { return m_IsActive; }
    bool IsAwake() const { return m_IsAwake; }
    bool IsMoving() const { return m_IsAwake && !IsStatic(); } // true also at a velocity of 0
    void SetAwake(bool awake);                                 // false also clears its velocity and forces
    void SetSleepingAllowed(bool allowed);

    SolverBody ToSolverBody() const { return {m_IslandIndex, m_InvMass, m_InvI, m_Sweep.localCenter}; }

private:
    friend class ContactManager;
    friend class ContinuousCollision;
    friend class Island;
    friend class World;
    void Woke();
    void SetSweep(const Sweep& sweep); // updates the transform too
    void SynchronizeFixtures();        // makes their boxes in the broad phase cover the sweep

    BodyType m_Type;
    bool m_IsAwake, m_IsActive, m_MaySleep, m_HasFixedRotation;
    bool m_IsBullet = false;
    uint64_t m_LastIsland = 0; // the serial number of the last island that it was in
    void* m_UserData;
    Transform m_Transform;
    Sweep m_Sweep;
    Velocity m_Velocity;
    int m_IslandIndex = 0;
    float m_InvMass, m_InvI = 0;
    float m_DynamicMass;
    Vec2 m_Force;
    float m_Torque = 0;
    float m_LinearDamping, m_AngularDamping, m_GravityScale;
    float m_SleepTime = 0; // seconds that it has been at rest
    LinkedList<Fixture> m_Fixtures;
    LinkedList<ContactEdge> m_Contacts;
    LinkedList<JointEdge> m_Joints;
    World& m_World;
};

inline void Body::SetAwake(bool awake) {
    if (awake && m_IsAwake) return;
    m_IsAwake = awake;
    m_SleepTime = 0;
    if (awake) return Woke();
    m_Velocity = {};
    m_Force = {};
    m_Torque = 0;
}

} // namespace Solver2D
