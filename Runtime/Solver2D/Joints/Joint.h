#pragma once
#include "Runtime/Solver2D/Dynamics/Body.h"
#include "Runtime/Solver2D/Joints/Constraints.h"

namespace Solver2D {

enum class JointType : int {
    Unknown,
    Revolute,
    Prismatic,
    Distance,
    Pulley,
    Mouse,
    Gear,
    Wheel,
    Weld,
    Friction,
    Rope,
    Motor
};

/// The base of each kind's definition, which sets the type. Local anchors and axes are in their bodies' coordinates.
struct JointDef {
    JointType type = JointType::Unknown;
    void* userData = nullptr;
    Body *bodyA = nullptr, *bodyB = nullptr; // two different bodies
    bool collideConnected = false;
};

template <JointType kType> struct JointDefOf : JointDef {
    JointDefOf() { type = kType; }
};

/// Constrains the motion of body B relative to body A. World::CreateJoint makes it.
class Joint : public Linked<Joint> {
public:
    /// Null for an unknown type, or a definition that doesn't name two bodies.
    static Joint* Create(const JointDef& definition, BlockAllocator& allocator);
    static void Destroy(Joint& joint, BlockAllocator& allocator);

    JointType GetType() const { return m_Type; }
    Body& GetBodyA() const { return *m_EdgeB.other; }
    Body& GetBodyB() const { return *m_EdgeA.other; }
    bool GetCollideConnected() const { return m_CollideConnected; }
    void* GetUserData() const { return m_UserData; }

    // Anchors are in world coordinates. Reactions are those on body B in the last step; inv_dt is 1 / its length.
    virtual Vec2 GetAnchorA() const = 0;
    virtual Vec2 GetAnchorB() const = 0;
    virtual Vec2 GetReactionForce(float inv_dt) const = 0;
    virtual float GetReactionTorque(float /*inv_dt*/) const { return 0; }

    virtual void Dump() const; // logs code that would create it
    virtual void ShiftOrigin(Vec2 /*newOrigin*/) {}
    int index = 0; // its number in what Dump logs

protected:
    explicit Joint(const JointDef& definition);
    Joint(const Joint&) = delete;
    ~Joint() = default;

    /// Called once a step. It must call LoadBodies first, then compute arms and effective masses, then warm start.
    virtual void InitVelocityConstraints(const SolverData& data) = 0;
    virtual void SolveVelocityConstraints(const SolverData& data) = 0; // one iteration
    /// One iteration. Returns true if the error is within the slop.
    virtual bool SolvePositionConstraints(const SolverData&) { return true; }

    void LoadBodies() { m_Bodies = {GetBodyA().ToSolverBody(), GetBodyB().ToSolverBody()}; }
    BodyPair m_Bodies;

private:
    friend class Island;
    friend class World;
    JointType m_Type;
    bool m_CollideConnected, m_IsInIsland = false;
    JointEdge m_EdgeA, m_EdgeB; // the entries in the lists of body A and body B
    void* m_UserData;
};

/// A joint that keeps its definition, which has a localAnchorA and a localAnchorB.
template <class Def> class AnchoredJoint : public Joint {
public:
    using Definition = Def;
    explicit AnchoredJoint(const Def& definition) : Joint(definition), m_Def(definition) {}

    const Def& GetDefinition() const { return m_Def; }
    Vec2 GetAnchorA() const final { return GetBodyA().GetTransform().Apply(m_Def.localAnchorA); }
    Vec2 GetAnchorB() const final { return GetBodyB().GetTransform().Apply(m_Def.localAnchorB); }

protected:
    Arms GetArms(const SolverData& data) const {
        return m_Bodies.GetArms(data, m_Def.localAnchorA, m_Def.localAnchorB);
    }
    Def m_Def;
};

} // namespace Solver2D
