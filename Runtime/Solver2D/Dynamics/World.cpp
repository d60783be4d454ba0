/*
 * Makes and destroys bodies and joints, and advances them in Step: contacts are brought up to
 * date, islands move the bodies, then sensors, bullets and the clearing of forces follow. While
 * m_IsLocked is set, creation and destruction are refused, so the lists that a step walks keep
 * their members. m_MovingBodies ties the two halves together: a new body enters it at once, and
 * the passes over bodies visit only the marked ones.
 */
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Dynamics/ContinuousCollision.h"
#include "Runtime/Solver2D/Joints/Joint.h"
#include <utility>

namespace Solver2D {

/// Contacts and joints own no memory of their own: the block allocator frees theirs.
World::~World() {
    for (Body& body : m_Bodies) m_BlockAllocator.Delete(&body);
}

Body* World::CreateBody(const BodyDef& definition) {
    if (m_IsLocked) return nullptr;
    Body* body = m_BlockAllocator.New<Body>(*this, definition);
    m_Bodies.PushFront(*body);
    m_MovingBodies.Add(*body);
    return body;
}

void World::DestroyBody(Body& body) {
    if (m_IsLocked) return;
    // Joints go while the body is still whole, because DestroyJoint unhooks both edges, wakes both
    // bodies and walks the fixtures of body A.
    for (JointEdge& edge : body.GetJoints()) DestroyJoint(*edge.joint);
    for (Fixture& fixture : body.GetFixtures()) body.DestroyFixture(fixture);
    m_Bodies.Remove(body);
    m_MovingBodies.Remove(body);
    m_BlockAllocator.Delete(&body);
}

static void RefilterConnectedBodies(const Joint& joint) {
    // A joint that lets its bodies collide changes no pair. Otherwise body A's fixtures are
    // enough, since every pair between the two bodies includes one of them.
    if (joint.GetCollideConnected()) return;
    for (Fixture& fixture : joint.GetBodyA().GetFixtures()) fixture.Refilter();
}

Joint* World::CreateJoint(const JointDef& definition) {
    Joint* joint = m_IsLocked ? nullptr : Joint::Create(definition, m_BlockAllocator);
    if (!joint) return nullptr;
    m_Joints.PushFront(*joint);
    // The edges go to the joint's own bodies, not the definition's: a gear replaces those with the
    // bodies it drives.
    joint->GetBodyA().m_Joints.PushFront(joint->m_EdgeA);
    joint->GetBodyB().m_Joints.PushFront(joint->m_EdgeB);
    RefilterConnectedBodies(*joint);
    return joint;
}

void World::DestroyJoint(Joint& joint) {
    if (m_IsLocked) return;
    m_Joints.Remove(joint);
    joint.GetBodyA().m_Joints.Remove(joint.m_EdgeA);
    joint.GetBodyB().m_Joints.Remove(joint.m_EdgeB);
    joint.GetBodyA().SetAwake(true);
    joint.GetBodyB().SetAwake(true);
    RefilterConnectedBodies(joint);
    Joint::Destroy(joint, m_BlockAllocator);
}

// ---- the step

void World::Step(float dt, int velocityIterations, int positionIterations) {
    assert(!m_IsLocked);
    m_ContactManager.FindNewContacts(); // what was made, moved or let go since the last step must not sink in first
    m_IsLocked = true;
    const bool advances = dt > 0;
    // After a step of 0.02 s, one of 0.01 s gets a dtRatio of 50 * 0.01 = 0.5, so warm starting
    // halves the old impulses. In the first step the ratio is 0 and nothing is carried over.
    const TimeStep step{.dt = dt,
                        .inv_dt = advances ? 1 / dt : 0,
                        .dtRatio = m_PreviousInverseDt * dt,
                        .velocityIterations = velocityIterations,
                        .positionIterations = positionIterations};

    m_ContactManager.Collide();
    if (advances) SolveIslands(step);
    m_ContactManager.UpdateSensors(); // after the bodies have moved, or reports would be a step late
    if (advances && m_BulletCount > 0) ContinuousCollision(*this, step).Solve();
    ClearForces();

    // A step with a dt of 0 leaves this alone, so the next real step still scales from the last
    // one that advanced.
    if (advances) m_PreviousInverseDt = step.inv_dt;
    m_IsLocked = false;
}

void World::SolveIslands(const TimeStep& step) {
    // A body with a higher number has joined an island in this step. If this is 40, a body at 41
    // is skipped as a seed, and no flags need clearing beforehand.
    const uint64_t beforeThisStep = m_LastIsland;
    // Sized for all bodies, contacts and joints at once, so that one Island can serve every seed
    // in turn.
    Island island(*this, m_Bodies.size(), m_ContactManager.GetContacts().size(), m_Joints.size());
    m_MovingBodies.ForEachMarked([&](Body& seed) {
        if (!seed.IsMoving()) return m_MovingBodies.Unmark(seed);
        if (!seed.IsActive() || seed.m_LastIsland > beforeThisStep) return;
        island.GrowFrom(seed);
        island.Solve(step);
        for (Body* body : island.GetBodies())
            if (!body->IsStatic()) body->SynchronizeFixtures();
    });
    m_ContactManager.FindNewContacts();
}

void World::ClearForces() {
    if (!std::exchange(m_HasForces, false)) return;
    m_MovingBodies.ForEachMarked([](Body& body) { // sleeping bodies have no forces
        body.m_Force = {};
        body.m_Torque = 0;
    });
}

// ---- queries

void World::QueryAABB(QueryCallback& callback, const AABB& box) const {
    const DynamicTree& tree = m_ContactManager.GetBroadPhase().GetTree();
    auto report = [&](int id) {
        return callback.ReportFixture(*static_cast<FixtureProxy*>(tree.GetUserData(id))->fixture);
    };
    tree.Query(report, box);
}

void World::RayCast(RayCastCallback& callback, Vec2 p1, Vec2 p2) const {
    const DynamicTree& tree = m_ContactManager.GetBroadPhase().GetTree();
    auto castAtChild = [&](const RayCastInput& ray, int id) {
        const FixtureProxy& proxy = *static_cast<FixtureProxy*>(tree.GetUserData(id));
        Fixture& fixture = *proxy.fixture;
        RayCastOutput hit;
        // The tree only finds boxes, so the shape itself decides whether the ray hits.
        if (!fixture.GetShape().RayCast(hit, ray, fixture.GetBody().GetTransform(), proxy.childIndex))
            return RayCastCallback::kIgnore;
        return callback.ReportFixture(fixture, Lerp(p1, p2, hit.fraction), hit.normal, hit.fraction);
    };
    tree.RayCast(castAtChild, {p1, p2});
}

} // namespace Solver2D
