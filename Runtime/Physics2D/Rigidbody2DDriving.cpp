// How a script moves a kinematic body. It does so once a frame, and physics steps at other times. In each step, the
// body goes on at the script's pace, so that what lies on it or hangs from it comes along evenly. Between steps it is
// where the transform is.
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/Contact.h"

Rigidbody2D::Place Rigidbody2D::GetPlace() const { return {m_Body->GetPosition(), m_Body->GetAngle()}; }

/// The way from one place to another in x and y, and the shorter turn.
static Vector3f GetWay(const auto& from, const auto& to) {
    const Vector2f way = to.position - from.position;
    return {way.x, way.y, std::remainder(to.angle - from.angle, 2 * Solver2D::pi)};
}

static bool IsJump(const Vector3f& way) {
    constexpr float kLongestWay = 0.5f; // in metres a frame or step. On a longer one, nothing comes along
    return !(Magnitude(ToPlane(way)) < kLongestWay);
}

/// Whether a script has given the body a velocity.
bool Rigidbody2D::MovesByItself() const { return GetVelocity() != Vector2f() || m_Body->GetAngularVelocity() != 0; }

void Rigidbody2D::NotePace(const Place& before) {
    if (!m_IsKinematic) {
        // A child goes along by its transform. If its platform carried it as well, it would go twice as far.
        if (Rigidbody2D* platform = FindAttachedRigidbody2D(*GetGameObject(), this)) platform->StopDriving();
        return;
    }
    if (MovesByItself()) return;
    const TimeManager& time = GetTimeManager();
    const double sinceLast = time.GetTime() - m_DrivenAt;
    if (sinceLast > 0) { // the first change in this frame
        m_DrivenFrom = before;
        m_GoesOn = sinceLast < 1.5 * time.GetDeltaTime(); // to be placed only once isn't a pace
    }
    m_DrivenAt = time.GetTime();
    const Vector3f way = GetWay(m_DrivenFrom, GetPlace());
    m_GoesOn = m_GoesOn && !IsJump(way);
    if (!m_GoesOn || m_Pace == Vector3f()) m_StepEnd.reset(); // after a rest or a jump, it starts ahead
    m_Pace = m_GoesOn ? way * time.GetInverseDeltaTime() : Vector3f();
    GetPhysics2DManager().DriveInSteps(*this);
}

/// Whether something lies on it, leans on it or hangs from it. What did so may hop a little, as when a lift sets off.
static bool CarriesSomething(const Solver2D::Body& body, bool hasCarried) {
    for (const Solver2D::ContactEdge& edge : body.GetContacts())
        if ((hasCarried || edge.contact->IsTouching()) && !edge.contact->HasSensor()) return true;
    return !body.GetJoints().empty();
}

void Rigidbody2D::BeginDrivenStep() {
    if (MovesByItself()) return StopDriving();
    const TimeManager& time = GetTimeManager();
    const bool isLeading = CarriesSomething(*m_Body, m_StepEnd.has_value());
    const float step = time.GetFixedDeltaTime();
    // On its own, it ends at its transform, and touches nothing ahead.
    const float end = isLeading ? float(time.GetFixedTime() - m_DrivenAt) : 0;
    m_DrivenTo = GetPlace();
    auto getPlaceAt = [&](float seconds) -> Place {
        return {m_DrivenTo.position + seconds * ToPlane(m_Pace), m_DrivenTo.angle + seconds * m_Pace.z};
    };
    Place start = getPlaceAt(end - step);
    const Place stop = getPlaceAt(end);
    // A lift that gains speed goes on from where it was, and its load stays in touch. On a longer way to catch up, as
    // where it turns round, it would throw the load.
    constexpr float kLongestCatchUp = 0.01f; // in metres and radians
    if (m_StepEnd && Magnitude(GetWay(*m_StepEnd, start)) < kLongestCatchUp) start = *m_StepEnd;
    const Vector3f speed = GetWay(start, stop) / step;
    m_Body->SetTransform(start.position, start.angle);
    m_Body->SetLinearVelocity(ToPlane(speed));
    m_Body->SetAngularVelocity(speed.z);
    m_IsPreviousPoseValid = false; // the transform is the script's
    m_StepEnd = isLeading ? std::optional(stop) : std::nullopt;
}

void Rigidbody2D::EndDrivenStep() {
    m_Body->SetTransform(m_DrivenTo.position, m_DrivenTo.angle);
    m_Body->SetLinearVelocity({});
    m_Body->SetAngularVelocity(0);
}

/// Once the steps of a frame have run, the body rests until its script moves it again. Frames in a pause take no game
/// time, and end nothing.
void Rigidbody2D::EndDrivenFrame() {
    if (GetTimeManager().GetTime() > m_DrivenAt) m_DrivenNode.Leave();
}

void Rigidbody2D::StopDriving() {
    m_DrivenNode.Leave();
    m_StepEnd.reset();
}
