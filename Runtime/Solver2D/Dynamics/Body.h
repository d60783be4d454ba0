#pragma once
#include "Runtime/Solver2D/Base/MarkedList.h"
#include "Runtime/Solver2D/Dynamics/BodyPair.h"
#include "Runtime/Solver2D/Dynamics/Fixture.h"
#include <optional>
#include <vector>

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
    double GetAngle() const { return m_Sweep.a; } // grows with each turn
    Vec2 GetWorldCenter() const { return m_Sweep.c; }
    /// What is in its way is pushed aside, unless it only goes where its carrier has got.
    void SetTransform(Vec2 position, double angle, bool isCarried = false);
    /// Tells a kinematic body what carries it, as a raft does her crew; null for nothing. It shares that body's motion
    /// in the next step, on top of its own, so that what hangs on it comes along. It is to be placed where its carrier
    /// has got then, and to be told again, or else EndSharedMotion takes it back. What pushes or pulls at it does so to
    /// the raft, also if it moves by itself, such as an oar.
    void RideOn(Body* carrier);
    /// For the hand of a dynamic hero on a platform, if its own velocity includes that of the platform: he brings that.
    void LeavePlatformToCarrier();
    /// Has the next step take a dynamic body there within so many seconds, as by the platform that it stands on. It
    /// slides, falls and bounces on top of that: its velocity is the one on the platform.
    void GoAlong(Vec2 position, double angle, float seconds);
    /// Before a dynamic body comes aboard or goes ashore: it keeps its speed in the world.
    void ChangePlatform();
    /// The body that takes what pushes or pulls at this one: a raft for her crew, and for most bodies they themselves.
    Body& GetBearer();
    bool IsBorne() { return &GetBearer() != this; }
    bool HasSharedMotion() const { return m_OwnPlace.has_value(); }
    void EndSharedMotion();
    bool WasPlaced() const; // by SetTransform, since the last step. Never true if it is dynamic, and so gives way

    // Velocities are those of the centre of mass. Forces, impulses and velocities other than 0 wake the body.
    Vec2 GetLinearVelocity() const { return m_Velocity.v; }
    float GetAngularVelocity() const { return m_Velocity.w; }
    Vec2 GetVelocityAt(Vec2 worldPoint) const { return m_Velocity.At(worldPoint - m_Sweep.c); }
    /// Also with the motion that it shares with its carrier in this step.
    Vec2 GetCarriedVelocityAt(Vec2 worldPoint) const {
        return (m_Velocity + m_SharedVelocity).At(worldPoint - m_Sweep.c);
    }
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

    SolverBody ToSolverBody() const { return {m_IslandIndex, m_InvMass, GetSteadyInvI(), m_Sweep.localCenter}; }
    /// For a contact or joint with another body: its bearer takes the impulses, unless that bears the other one too. It
    /// is where it has got on its bearer after so many seconds of this step.
    SolverBody ToSolverBody(Body& other, float elapsed) {
        return m_Carrier ? ToBearer(other, elapsed) : ToSolverBody();
    }

private:
    friend class ContactManager;
    friend class ContinuousCollision;
    friend class Island;
    friend class World;
    float GetSteadyInvI() const { return m_InvI > 0 ? m_InvI / (1 + m_InvI * m_SteadyInertia) : 0; }
    void Woke();
    void SetSweep(const Sweep& sweep); // updates the transform too
    void SynchronizeFixtures();        // makes their boxes in the broad phase cover the sweep

    // In BodyRiding.cpp
    void NoteSharedMotion(float dt); // after a step
    bool LoadsCarrier();             // by its own contacts and joints, or by those of its riders
    SolverBody ToBearer(Body& other, float elapsed);

    BodyType m_Type;
    bool m_IsAwake, m_IsActive, m_MaySleep, m_HasFixedRotation;
    bool m_IsBullet = false;
    uint64_t m_LastIsland = 0; // the serial number of the last island that it was in
    void* m_UserData;
    uint32_t m_StepAfterPlacing = 0, m_StepAfterBoarding = 0;
    Transform m_Transform;
    Sweep m_Sweep;
    Velocity m_Velocity;
    int m_IslandIndex = 0;
    float m_InvMass, m_InvI = 0;
    float m_DynamicMass;
    float m_SteadyInertia = 0; // on top of its own: see Island::SteadyBodies
    Vec2 m_Force;
    float m_Torque = 0;
    float m_LinearDamping, m_AngularDamping, m_GravityScale;
    float m_SleepTime = 0; // seconds that it has been at rest
    LinkedList<Fixture> m_Fixtures;
    LinkedList<ContactEdge> m_Contacts;
    LinkedList<JointEdge> m_Joints;
    World& m_World;

    Body* m_Carrier = nullptr;
    std::vector<Body*> m_Riders;
    Velocity m_SharedVelocity = {}, m_LastSharedVelocity = {}; // of what takes it along, in the next and the last step
    std::optional<Vec2> m_OwnPlace; // where the last step would have left it without its carrier
    double m_OwnAngle = 0;
};

/// For a contact or joint between the two: see Body::ToSolverBody.
inline BodyPair MakeBodyPair(Body& a, Body& b, float elapsed) {
    return {a.ToSolverBody(b, elapsed), b.ToSolverBody(a, elapsed)};
}

inline void Body::SetAwake(bool awake) {
    if (awake && m_IsAwake) return;
    m_IsAwake = awake;
    m_SleepTime = 0;
    if (awake) return Woke();
    m_Velocity = m_SharedVelocity = m_LastSharedVelocity = {};
    m_Force = {};
    m_Torque = 0;
}

} // namespace Solver2D
