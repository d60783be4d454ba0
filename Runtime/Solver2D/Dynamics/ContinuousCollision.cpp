#include "Runtime/Solver2D/Dynamics/ContinuousCollision.h"
#include "Runtime/Solver2D/Collision/TimeOfImpact.h"
#include "Runtime/Solver2D/Dynamics/World.h"

namespace Solver2D {

// These limits keep a bullet in a dense stack from taking for ever.
static constexpr size_t kMaxBodies = 64, kMaxContacts = 32;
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
    for (Body& body : m_World.GetBodies()) body.m_Sweep.alpha0 = 0;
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
    if (contact.HasSensor() || !(a.IsBullet() || b.IsBullet()) || !(a.IsMoving() || b.IsMoving())) return false;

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
        body->SynchronizeFixtures();
        for (ContactEdge& edge : body->GetContacts()) edge.contact->m_HasToi = false;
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
    }
}

} // namespace Solver2D
