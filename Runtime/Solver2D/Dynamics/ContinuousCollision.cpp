#include "Runtime/Solver2D/Dynamics/ContinuousCollision.h"
#include "Runtime/Solver2D/Collision/TimeOfImpact.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Joints/Joint.h"

namespace Solver2D {

// These limits keep a bullet in a dense stack from taking for ever.
static constexpr size_t kMaxContacts = 32;
static constexpr int kMaxImpactsPerContact = 9;

/// Shapes that approach by less in a step are left to the contact solver: a time of impact would let them sink in as
/// deep, and to stop the blocks of a resting tower one by one pushes it over.
static constexpr float kSlowApproach = 3 * linearSlop;

static constexpr int kSubStepPositionIterations = 20;
static constexpr float kEndOfStep = 1 - 10 * epsilon;

/// How far a turn moves the outermost vertex.
static float GetTurningMotion(const Sweep& sweep, const DistanceProxy& proxy) {
    float reach = 0;
    for (const Vec2 vertex : std::span(proxy.vertices, size_t(proxy.count)))
        reach = std::max(reach, Magnitude(vertex - sweep.localCenter));
    return std::abs(sweep.a - sweep.a0) * reach;
}

static bool IsSlow(const TOIInput& input) {
    const Sweep &a = input.sweepA, &b = input.sweepB;
    const float shift = Magnitude((b.c - b.c0) - (a.c - a.c0));
    return shift + GetTurningMotion(a, input.proxyA) + GetTurningMotion(b, input.proxyB) < kSlowApproach;
}

ContinuousCollision::ContinuousCollision(World& world, const TimeStep& step)
    : m_World(world),
      m_Step(step),
      m_Island(world, kMaxBodies, kMaxContacts, 0) {}

void ContinuousCollision::Solve() {
    for (Body& body : m_World.GetBodies()) {
        body.m_Sweep.alpha0 = 0;
        body.m_WasShifted = false;
    }
    for (Contact& contact : m_World.GetContactManager().GetContacts()) {
        contact.m_HasToi = false;
        contact.m_ToiCount = 0;
    }
    while (Contact* contact = FindEarliestImpact()) ResolveImpact(*contact);
}

Contact* ContinuousCollision::FindEarliestImpact() {
    Contact* earliest = nullptr;
    for (Contact& contact : m_World.GetContactManager().GetContacts()) {
        if (!contact.IsEnabled() || contact.m_ToiCount >= kMaxImpactsPerContact) continue;
        if (!contact.m_HasToi && !ComputeTimeOfImpact(contact)) continue;
        if (contact.m_Toi <= kEndOfStep && (!earliest || contact.m_Toi < earliest->m_Toi)) earliest = &contact;
    }
    return earliest;
}

/// Returns false if the contact needs no continuous collision.
bool ContinuousCollision::ComputeTimeOfImpact(Contact& contact) {
    Body &a = contact.GetBodyA(), &b = contact.GetBodyB();
    // What a bullet takes along goes through no wall or floor, either.
    const auto isContinuous = [](const Body& body, const Body& other) {
        return body.IsBullet() || (body.m_WasShifted && !other.IsDynamic());
    };
    if (contact.HasSensor() || !(isContinuous(a, b) || isContinuous(b, a)) || !(a.IsMoving() || b.IsMoving()))
        return false;

    const float start = std::max(a.m_Sweep.alpha0, b.m_Sweep.alpha0);
    for (Body* body : {&a, &b})
        if (body->m_Sweep.alpha0 < start) body->m_Sweep.Advance(start);
    TOIInput input;
    input.proxyA.Set(contact.GetFixtureA().GetShape(), contact.GetChildIndexA());
    input.proxyB.Set(contact.GetFixtureB().GetShape(), contact.GetChildIndexB());
    input.sweepA = a.m_Sweep;
    input.sweepB = b.m_Sweep;
    const TOIOutput output = IsSlow(input) ? TOIOutput{TOIOutput::kSeparated, 1} : TimeOfImpact(input);
    contact.m_Toi = output.state == TOIOutput::kTouching ? std::min(start + (1 - start) * output.t, 1.f) : 1;
    contact.m_HasToi = true;
    return true;
}

void ContinuousCollision::MoveBackTo(Body& body, float alpha) {
    Sweep sweep = body.m_Sweep;
    sweep.Advance(alpha);
    sweep.c = sweep.c0;
    sweep.a = sweep.a0;
    body.SetSweep(sweep);
}

/// False for ropes, springs and the like, whose ends may move apart for a step.
static bool HoldsClose(const Joint& joint) {
    const JointType type = joint.GetType();
    return type == JointType::Revolute || type == JointType::Weld || type == JointType::Prismatic ||
           type == JointType::Wheel;
}

/// Fills the island with all that hangs on the body, but for its riders, which follow it. False if some of it is fixed
/// to the world.
bool ContinuousCollision::GatherLoose(Body& body) {
    m_Island.Clear();
    m_Island.Add(body);
    for (size_t i = 0; i < m_Island.GetBodies().size(); ++i) {
        Body& part = *m_Island.GetBodies()[i];
        for (const JointEdge& edge : part.GetJoints()) {
            const bool isRider = &edge.other->GetBearer() == &part.GetBearer();
            if (isRider || m_Island.Has(*edge.other) || !HoldsClose(*edge.joint)) continue;
            if (!edge.other->IsDynamic() || m_Island.IsFull()) return false;
            m_Island.Add(*edge.other);
        }
    }
    return true;
}

/// The less firm of two bodies gives way. Bullets do so first, as they are shifted through nothing, and then what is
/// lighter, with all that hangs on it. What is fixed to the world never does.
std::pair<bool, float> ContinuousCollision::GetFirmness(Body& body) {
    if (!body.IsDynamic() || !GatherLoose(body)) return {true, largestFloat};
    bool areBullets = true;
    float mass = 0;
    for (const Body* part : m_Island.GetBodies()) {
        areBullets &= part->IsBullet();
        mass += part->GetMass();
    }
    return {!areBullets, mass};
}

/// Lets both bodies go all their way again, and then shifts this one, with all that hangs on it, along the normal until
/// it is as far out of the other as it was at the impact. False if it can't be.
bool ContinuousCollision::KeepOut(const Side& side, const Side& other, Vec2 normal) {
    Body &body = side.body, &obstacle = other.body;
    if (!body.IsDynamic() || !GatherLoose(body)) return false;

    DistanceProxy proxy;
    proxy.Set(side.fixture.GetShape(), side.child);
    const auto getHeight = [&](Vec2 up) { // of the deepest vertex over the other's centre
        const Transform& transform = body.GetTransform();
        const Vec2 deepest = proxy.vertices[proxy.GetSupport(transform.q.ApplyInverse(-up))];
        return Dot(transform.Apply(deepest) - obstacle.GetWorldCenter(), up);
    };
    const float heightAtImpact = getHeight(normal);
    const Vec2 up = Rot(other.goal.a - obstacle.GetAngle()).Apply(normal);
    body.SetSweep(side.goal);
    obstacle.SetSweep(other.goal);
    const float depth = heightAtImpact - getHeight(up);
    if (depth <= 0 || m_Island.Has(obstacle)) return true;
    for (Body* part : m_Island.GetBodies()) {
        Sweep sweep = part->m_Sweep;
        sweep.c += depth * up;
        part->SetSweep(sweep);
        part->m_WasShifted = true;
        NoteNewWay(*part);
    }
    m_World.GetContactManager().FindNewContacts();
    return true;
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

/// A sub-step knows no joints, and would tear wheels off cars, limbs off dolls and planks off bridges. So these are
/// only kept out of what they meet, and the next step solves the impact together with the joints.
bool ContinuousCollision::KeepJointsWhole(Contact& contact, const Sweep& goalA, const Sweep& goalB) {
    Body &a = contact.GetBodyA(), &b = contact.GetBodyB();
    if (a.GetJoints().empty() && b.GetJoints().empty()) return false;
    const Side sideA{a, goalA, contact.GetFixtureA(), contact.GetChildIndexA()};
    const Side sideB{b, goalB, contact.GetFixtureB(), contact.GetChildIndexB()};
    const Vec2 normal = contact.GetWorldManifold().normal;
    const Extent atGoalA(sideA.fixture, sideA.child, goalA.GetTransform(1), normal);
    const Extent atGoalB(sideB.fixture, sideB.child, goalB.GetTransform(1), normal);
    const bool doesAYield = GetFirmness(a) < GetFirmness(b);
    Body& yielding = doesAYield ? a : b;

    // A falling doll would hop with each limb that meets the ground. It sinks in a little, as without continuous
    // collision, and the next step pushes it back.
    const bool isAlone = yielding.IsDynamic() && GatherLoose(yielding) && m_Island.GetBodies().size() == 1;
    const float deepest = isAlone ? 0 : 0.5f * std::min(atGoalA.GetLength(), atGoalB.GetLength());
    const bool isShallow = atGoalA.high - atGoalB.low < deepest;
    if (!isShallow && (doesAYield ? KeepOut(sideA, sideB, -normal) : KeepOut(sideB, sideA, normal))) return true;

    // Two that are fixed to the world can't be shifted, and may sink in unless they pass each other.
    if (atGoalA.GetMiddle() > atGoalB.GetMiddle()) return false;
    a.SetSweep(goalA);
    b.SetSweep(goalB);
    return true;
}

void ContinuousCollision::NoteNewWay(Body& body) {
    body.SynchronizeFixtures();
    for (ContactEdge& edge : body.GetContacts()) edge.contact->m_HasToi = false;
}

void ContinuousCollision::ResolveImpact(Contact& contact) {
    ContactManager& contactManager = m_World.GetContactManager();
    Body &a = contact.GetBodyA(), &b = contact.GetBodyB();
    const Sweep sweepA = a.m_Sweep, sweepB = b.m_Sweep;
    const float alpha = contact.m_Toi;
    MoveBackTo(a, alpha);
    MoveBackTo(b, alpha);
    contactManager.Update(contact);
    contact.m_HasToi = false;
    ++contact.m_ToiCount;
    if (!contact.NeedsSolving()) {
        contact.SetEnabled(false);
        a.SetSweep(sweepA);
        b.SetSweep(sweepB);
        return;
    }

    if (KeepJointsWhole(contact, sweepA, sweepB)) {
        contact.m_HasToi = true; // they are apart until something shifts one of them again
        contact.m_Toi = 1;
        // Walls, floors and lifts have the last word, so that nothing is shifted through them.
        if (a.IsDynamic() && b.IsDynamic()) contact.m_ToiCount = kMaxImpactsPerContact;
        return;
    }

    m_Island.Clear();
    m_Island.Add(contact);
    for (Body* body : {&a, &b}) {
        body->SetAwake(true);
        m_Island.Add(*body);
    }
    for (Body* body : {&a, &b})
        if (body->IsDynamic()) AddTouching(*body, alpha);
    const float dt = (1 - alpha) * m_Step.dt;
    const TimeStep subStep{.dt = dt,
                           .inv_dt = 1 / dt,
                           .velocityIterations = m_Step.velocityIterations,
                           .positionIterations = kSubStepPositionIterations,
                           .warmStarting = false};
    m_Island.SolveTimeOfImpact(subStep, a, b);

    for (Body* body : m_Island.GetBodies()) {
        if (!body->IsDynamic()) continue;
        const bool isTouched = body != &a && body != &b;
        if (isTouched && !body->GetJoints().empty()) body->SetSweep(m_Goals[body->m_IslandIndex]); // joints stay whole
        NoteNewWay(*body);
    }
    contactManager.FindNewContacts();
}

/// Adds to the island what else the body touches at alpha, so that the sub-step doesn't push the body through it.
void ContinuousCollision::AddTouching(Body& body, float alpha) {
    for (ContactEdge& edge : body.GetContacts()) {
        if (m_Island.IsFull()) return;
        Contact& contact = *edge.contact;
        Body& other = *edge.other;
        if (m_Island.Has(contact) || contact.HasSensor()) continue;
        if (other.IsDynamic() && !body.IsBullet() && !other.IsBullet()) continue;

        const Sweep sweep = other.m_Sweep;
        if (!m_Island.Has(other)) MoveBackTo(other, alpha);
        m_World.GetContactManager().Update(contact);
        if (!contact.NeedsSolving()) {
            other.SetSweep(sweep);
            continue;
        }
        m_Island.Add(contact);
        if (m_Island.Has(other)) continue;
        if (!other.IsStatic()) other.SetAwake(true);
        m_Island.Add(other);
        m_Goals[other.m_IslandIndex] = sweep;
    }
}

} // namespace Solver2D
