#pragma once
#include "Runtime/Solver2D/Base/BlockAllocator.h"
#include "Runtime/Solver2D/Base/StackAllocator.h"
#include "Runtime/Solver2D/Dynamics/ContactManager.h"

namespace Solver2D {

struct JointDef;

/// Rigid bodies in the plane, by sequential impulses. It owns its bodies, fixtures, joints and contacts, and knows
/// nothing of game objects:
///
///     World world({0, -9.81f});
///     Body* ball = world.CreateBody({.type = BodyType::Dynamic, .position = {0, 4}});
///     const CircleShape circle(0.5f);
///     ball->CreateFixture({.shape = &circle, .density = 1});
///     world.Step(0.02f, 8, 3);
///
/// One thread at a time may use a world. The same calls give the same poses, bit for bit. All numbers handed in must
/// be finite. During a step it is locked: creating answers null and destroying does nothing.
class World : public Labeled<MemLabel::Physics> {
public:
    explicit World(Vec2 gravity) : gravity(gravity) {}
    ~World(); // calls no listener

    Vec2 gravity;
    Tuning tuning;
    // The world refers to its filter and its listener, but doesn't own them.
    void SetContactFilter(ContactFilter& filter) { m_ContactManager.SetFilter(filter); }
    void SetContactListener(ContactListener& listener) { m_ContactManager.SetListener(listener); }

    Body* CreateBody(const BodyDef& definition); // its mass is 1 until Body::ResetMassData
    void DestroyBody(Body& body);                // destroys its fixtures and joints too
    Joint* CreateJoint(const JointDef& definition);
    void DestroyJoint(Joint& joint);
    const LinkedList<Body>& GetBodies() const { return m_Bodies; }
    const LinkedList<Joint>& GetJoints() const { return m_Joints; }
    /// Calls visit(Body&) for every body that moved in the last step or may move in the next, and perhaps for others.
    template <class F> void ForEachMovingBody(F visit) const { m_MovingBodies.ForEachMarked(visit); }
    void Mark(const Body& body) { m_MovingBodies.Mark(body); } // it may move in the next step

    /// With a dt of 0 it only brings the contacts up to date.
    void Step(float dt, int velocityIterations, int positionIterations);
    bool IsLocked() const { return m_IsLocked; }

    /// Reports a fixture once for each child whose fat box overlaps.
    void QueryAABB(QueryCallback& callback, const AABB& box) const;
    void RayCast(RayCastCallback& callback, Vec2 p1, Vec2 p2) const;

    ContactManager& GetContactManager() { return m_ContactManager; }
    size_t GetLargestScratchSize() const { return m_StackAllocator.GetLargestTotal(); }

private:
    friend class Body;
    friend class Island;
    void SolveIslands(const TimeStep& step);
    void ClearForces();

    BlockAllocator m_BlockAllocator;
    ContactManager m_ContactManager{m_BlockAllocator, tuning};
    LinkedList<Body> m_Bodies;
    MarkedList<Body> m_MovingBodies;
    LinkedList<Joint> m_Joints;
    bool m_IsLocked = false, m_HasForces = false;
    int m_BulletCount = 0;
    uint64_t m_LastIsland = 0; // the latest island's serial number
    float m_PreviousInverseDt = 0;
    StackAllocator m_StackAllocator;
};

} // namespace Solver2D
