// Continuous collision of what hangs on joints. A sub-step knows none, and would tear wheels off cars, limbs off dolls
// and planks off bridges. So these are only kept from passing each other, and the next step solves the impact together
// with the joints.
#include "Runtime/Solver2D/Collision/Distance.h"
#include "Runtime/Solver2D/Dynamics/ContinuousCollision.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Joints/Joint.h"
#include <tuple>

namespace Solver2D {

/// All that hangs on a body, which gives way together. Riders aren't counted, as they follow their carriers.
struct ContinuousCollision::Assembly {
    bool isFixed = false;   // to the world
    bool areBullets = true; // all of them
    float mass = 0;
    int count = 0;

    /// What is fixed never yields. Bullets do so first, as nothing is in their way back, and then what is lighter.
    bool YieldsTo(const Assembly& other) const {
        return std::tuple(isFixed, !areBullets, mass) < std::tuple(other.isFixed, !other.areBullets, other.mass);
    }
};

/// False for ropes, springs and the like, whose ends may move apart for a step.
static bool HoldsClose(const Joint& joint) {
    const JointType type = joint.GetType();
    return type == JointType::Revolute || type == JointType::Weld || type == JointType::Prismatic ||
           type == JointType::Wheel;
}

/// Fills the island with the assembly, up to the first part that is fixed.
ContinuousCollision::Assembly ContinuousCollision::Gather(Body& body) {
    m_Island.Clear();
    m_Island.Add(body);
    Assembly assembly;
    if (!body.IsDynamic()) assembly = {.isFixed = true, .mass = largestFloat};
    for (size_t i = 0; i < m_Island.GetBodies().size() && !assembly.isFixed; ++i) {
        Body& part = *m_Island.GetBodies()[i];
        assembly.areBullets &= part.IsBullet();
        assembly.mass += part.GetMass();
        ++assembly.count;
        for (const JointEdge& edge : part.GetJoints()) {
            const bool isRider = &edge.other->GetBearer() == &part.GetBearer();
            if (isRider || m_Island.Has(*edge.other) || !HoldsClose(*edge.joint)) continue;
            assembly.isFixed |= !edge.other->IsDynamic() || m_Island.IsFull();
            if (!assembly.isFixed) m_Island.Add(*edge.other);
        }
    }
    return assembly;
}

/// Moves all that hangs on the body, unless the obstacle does, too.
void ContinuousCollision::Shift(Body& body, const Body& obstacle, Vec2 way) {
    Gather(body);
    if (m_Island.Has(obstacle)) return;
    for (Body* part : m_Island.GetBodies()) {
        Sweep sweep = part->m_Sweep;
        sweep.c += way;
        part->SetSweep(sweep);
        NoteNewWay(*part);
    }
    m_World.GetContactManager().FindNewContacts();
}

namespace {
/// From where to where a shape reaches along an axis.
struct Extent {
    float low, high;

    Extent(const Fixture& fixture, int child, const Transform& transform, Vec2 axis) {
        DistanceProxy proxy;
        proxy.Set(fixture.GetShape(), child);
        const Vec2 localAxis = transform.q.ApplyInverse(axis);
        low = Dot(transform.Apply(proxy.vertices[proxy.GetSupport(-localAxis)]), axis) - proxy.radius;
        high = Dot(transform.Apply(proxy.vertices[proxy.GetSupport(localAxis)]), axis) + proxy.radius;
    }
    float GetLength() const { return high - low; }
    float GetMiddle() const { return 0.5f * (low + high); }
};

struct Side {
    Body& body;
    const Sweep& goal; // the whole step's motion
    const Fixture& fixture;
    int child;

    Extent GetExtentAtImpact(Vec2 axis) const { return {fixture, child, body.GetTransform(), axis}; }
    Extent GetExtentAtGoal(Vec2 axis) const { return {fixture, child, goal.GetTransform(1), axis}; }
};
} // namespace

/// Both bodies are back where they met. Returns false if a sub-step has to solve the impact.
bool ContinuousCollision::KeepJointsWhole(Contact& contact, const Sweep& goalA, const Sweep& goalB) {
    constexpr float kShallow = 0.25f; // as a part of the thinner shape. With a larger one, dolls get through thin walls
    Body &a = contact.GetBodyA(), &b = contact.GetBodyB();
    if (a.GetJoints().empty() && b.GetJoints().empty()) return false;
    const Assembly ofA = Gather(a), ofB = Gather(b);
    const bool doesAYield = ofA.YieldsTo(ofB);
    const Side sideA{a, goalA, contact.GetFixtureA(), contact.GetChildIndexA()};
    const Side sideB{b, goalB, contact.GetFixtureB(), contact.GetChildIndexB()};
    const Side &yielding = doesAYield ? sideA : sideB, &obstacle = doesAYield ? sideB : sideA;

    // The normal leads out of the obstacle, and turns with it.
    const Vec2 normal = contact.GetWorldManifold().normal * (doesAYield ? -1.f : 1.f);
    const Vec2 normalAtGoal = Rot(obstacle.goal.a - obstacle.body.GetAngle()).Apply(normal);
    const float skin = obstacle.GetExtentAtImpact(normal).high - yielding.GetExtentAtImpact(normal).low;
    const Extent below = obstacle.GetExtentAtGoal(normalAtGoal), above = yielding.GetExtentAtGoal(normalAtGoal);
    const float overlap = below.high - above.low;

    const Assembly& assembly = doesAYield ? ofA : ofB;
    if (assembly.isFixed && above.GetMiddle() < below.GetMiddle()) return false; // they would pass each other
    a.SetSweep(goalA);
    b.SetSweep(goalB);
    // A falling doll would hop with each limb that meets the ground. It sinks in a little, as without continuous
    // collision, and the next step pushes it back.
    const float shallow = assembly.count > 1 ? kShallow * std::min(below.GetLength(), above.GetLength()) : 0;
    if (!assembly.isFixed && overlap > std::max(shallow, skin))
        Shift(yielding.body, obstacle.body, (overlap - skin) * normalAtGoal);
    return true;
}

} // namespace Solver2D
