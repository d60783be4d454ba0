// Continuous collision of jointed bodies. They get no sub-step, which solves contacts alone, and would tear wheels off
// cars, limbs off dolls and planks off bridges. Instead, they sink into each other, as without continuous collision,
// and the next step solves the impact together with the joints. It pushes them back the way they came as long as their
// middles haven't passed.
#include "Runtime/Solver2D/Collision/Distance.h"
#include "Runtime/Solver2D/Dynamics/ContinuousCollision.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

/// False for ropes, springs and the like, whose ends may move apart for a step, and for riders, which follow.
static bool HoldsClose(const JointEdge& edge, Body& body) {
    const JointType type = edge.joint->GetType();
    const bool isStiff = type == JointType::Revolute || type == JointType::Weld || type == JointType::Prismatic ||
                         type == JointType::Wheel;
    return isStiff && &edge.other->GetBearer() != &body.GetBearer();
}

/// True if the body moves by itself on the one that bears it, such as a fist or sword, which strikes with its hero's
/// weight. What rests aboard, such as a deck, stops things as a floor does.
bool ContinuousCollision::IsSwung(Body& body) {
    return body.IsBorne() && (body.GetLinearVelocity() != Vec2() || body.GetAngularVelocity() != 0);
}

bool ContinuousCollision::HangsOnJoints(Body& body) {
    if (IsSwung(body)) return true;
    for (const JointEdge& edge : body.GetJoints())
        if (HoldsClose(edge, body)) return true;
    return false;
}

/// Fills the island with all that hangs on the body, and returns its mass. If some of it is fixed to the world, only
/// the body itself can give way, and does so last.
float ContinuousCollision::Gather(Body& body) {
    m_Island.Clear();
    m_Island.Add(body);
    float mass = 0;
    for (size_t i = 0; i < m_Island.GetBodies().size(); ++i) {
        Body& part = *m_Island.GetBodies()[i];
        if (!part.IsDynamic() || m_Island.IsFull()) {
            m_Island.Clear();
            m_Island.Add(body);
            return largestFloat;
        }
        mass += part.GetMass();
        for (const JointEdge& edge : part.GetJoints())
            if (!m_Island.Has(*edge.other) && HoldsClose(edge, part) && !m_Island.IsFull()) m_Island.Add(*edge.other);
    }
    return mass;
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
} // namespace

/// Both bodies have gone all their way again. The normal leads from A to B where they met.
void ContinuousCollision::KeepFromPassing(const Contact& contact, Vec2 normal) {
    constexpr float kLeastDistance = 0.05f; // of the middles, as a part of both shapes' lengths
    Body &a = contact.GetBodyA(), &b = contact.GetBodyB();
    const Extent ofA(contact.GetFixtureA(), contact.GetChildIndexA(), a.GetTransform(), normal);
    const Extent ofB(contact.GetFixtureB(), contact.GetChildIndexB(), b.GetTransform(), normal);
    const float distance = ofB.GetMiddle() - ofA.GetMiddle();
    const float missing = kLeastDistance * (ofA.GetLength() + ofB.GetLength()) - distance;
    if (missing > 0) PushApart(a, b, missing * normal);
}

/// The lighter one gives way, with all that hangs on it.
void ContinuousCollision::PushApart(Body& a, Body& b, Vec2 way) {
    if (!a.IsDynamic() && !b.IsDynamic()) return;
    const float massA = Gather(a), massB = Gather(b);
    if (m_Island.Has(a)) return; // limbs of one doll
    const bool doesAYield = !b.IsDynamic() || (a.IsDynamic() && massA < massB);
    if (doesAYield) Gather(a);
    for (Body* part : m_Island.GetBodies()) {
        Sweep sweep = part->m_Sweep;
        sweep.c += doesAYield ? -way : way;
        part->SetSweep(sweep);
        NoteNewWay(*part);
    }
    m_World.GetContactManager().FindNewContacts();
}

} // namespace Solver2D
