// How a kinematic body rides on another one, such as a sailor on a raft or the hand of a hero. It shares its carrier's
// motion, and the carrier takes what pushes or pulls at it. A dynamic one only shares the motion of its platform.
#include "Runtime/Solver2D/Dynamics/Body.h"
#include "Runtime/Solver2D/Dynamics/Contact.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include <algorithm>
#include <utility>

namespace Solver2D {

void Body::RideOn(Body* carrier) {
    if (m_Type != BodyType::Kinematic) carrier = nullptr;
    if (carrier != m_Carrier) {
        if (m_Carrier) std::erase(m_Carrier->m_Riders, this);
        m_Carrier = carrier;
        if (m_Carrier) m_Carrier->m_Riders.push_back(this);
    }
    m_SharedVelocity = {};
    if (!carrier || !carrier->IsMoving()) return;
    const Velocity coming = carrier->m_Velocity + carrier->m_SharedVelocity;
    SetAwake(true);
    m_SharedVelocity = {coming.At(m_Sweep.c - carrier->m_Sweep.c), coming.w};
}

void Body::LeavePlatformToCarrier() {
    if (!m_Carrier || !m_Carrier->IsDynamic()) return;
    const Velocity& platform = m_Carrier->m_SharedVelocity;
    m_Velocity = m_Velocity - Velocity{platform.At(m_Sweep.c - m_Carrier->m_Sweep.c), platform.w};
}

void Body::GoAlong(Vec2 position, double angle, float seconds) {
    if (!IsDynamic()) return;
    SetAwake(true);
    m_SleepTime = 0; // if a wall held it back until it fell asleep, it would wake up with the speed of its platform
    const Vec2 center = Transform{position, Rot(angle)}.Apply(m_Sweep.localCenter);
    const float turn = float(std::remainder(angle - m_Sweep.a, 2 * pi));
    m_SharedVelocity = {(center - m_Sweep.c) / seconds, turn / seconds};
    const bool isFlying = m_Velocity.v != Vec2() || m_Velocity.w != 0; // what was only made now stands still aboard
    if (m_World.GetNextStep() - std::exchange(m_StepAfterBoarding, 0) <= 1 && isFlying)
        m_Velocity = m_Velocity - m_SharedVelocity;
}

void Body::ChangePlatform() {
    if (!IsDynamic()) return;
    m_Velocity = m_Velocity + std::exchange(m_LastSharedVelocity, {});
    m_SharedVelocity = {};
    m_StepAfterBoarding = m_World.GetNextStep();
}

Body& Body::GetBearer() {
    if (!m_Carrier) return *this;
    Body& bearer = m_Carrier->GetBearer();
    return bearer.IsDynamic() ? bearer : *this;
}

/// A joint or contact with this body turns and pulls at its bearer, at the place that this one has there.
SolverBody Body::ToBearer(Body& other, float elapsed) {
    const Body& bearer = GetBearer();
    if (&bearer == this || &bearer == &other.GetBearer()) return ToSolverBody();
    const Vec2 center = bearer.m_Sweep.c;
    Velocity own{};
    for (const Body* rider = this; rider != &bearer; rider = rider->m_Carrier)
        own = own + Velocity{rider->GetVelocityAt(center), rider->m_Velocity.w};
    const double angle = m_Sweep.a + double(elapsed * own.w);
    const Transform frame{m_Transform.p + elapsed * own.At(m_Transform.p - center), Rot(angle)};
    return {bearer.m_IslandIndex,
            bearer.m_InvMass,
            bearer.GetSteadyInvI(),
            frame.ApplyInverse(center),
            float(angle - bearer.m_Sweep.a),
            own};
}

/// Whether contacts or joints act on the carrier through this body or its riders. Only then are the two solved
/// together: a flag that waves aboard doesn't keep a ship awake.
bool Body::LoadsCarrier() {
    if (!IsBorne()) return false;
    if (!m_Joints.empty()) return true;
    for (const ContactEdge& edge : m_Contacts)
        if (edge.contact->NeedsSolving()) return true;
    return std::ranges::any_of(m_Riders, [](Body* rider) { return rider->LoadsCarrier(); });
}

void Body::NoteSharedMotion(float dt) {
    if (IsDynamic()) { // which shares it until the step is over, also with what a bullet hits
        m_LastSharedVelocity = m_SharedVelocity;
        return;
    }
    m_LastSharedVelocity = std::exchange(m_SharedVelocity, {});
    if (m_LastSharedVelocity.v == Vec2() && m_LastSharedVelocity.w == 0) return;
    m_OwnPlace = m_Sweep.c - dt * m_LastSharedVelocity.v;
    m_OwnAngle = m_Sweep.a - double(dt * m_LastSharedVelocity.w);
}

void Body::EndSharedMotion() {
    if (IsDynamic()) m_SharedVelocity = {};
    if (m_OwnPlace) SetTransform(*m_OwnPlace, m_OwnAngle, true);
}

} // namespace Solver2D
