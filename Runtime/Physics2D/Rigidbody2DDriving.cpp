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
    m_DrivenInFrame = time.GetFrameCount();
    const Vector3f way = GetWay(m_DrivenFrom, GetPlace());
    m_GoesOn = m_GoesOn && !IsJump(way);
    // After a rest or a jump, it starts ahead. Catching up within one step would throw what it touches.
    if (!m_GoesOn || m_Pace == Vector3f()) m_StepEnd.reset();
    m_Pace = m_GoesOn ? way * time.GetInverseDeltaTime() : Vector3f();
    GetPhysics2DManager().DriveInSteps(*this);
}

/// In the last one, the body comes back to where the script has left it.
bool Rigidbody2D::IsLastDrivenStep() const { return GetTimeManager().GetFrameCount() > m_DrivenInFrame + 1; }

/// Whether something lies on it, leans on it or hangs from it. What did so may hop a little, as when a lift sets off.
static bool CarriesSomething(const Solver2D::Body& body, bool hasCarried) {
    for (const Solver2D::ContactEdge& edge : body.GetContacts())
        if ((hasCarried || edge.contact->IsTouching()) && !edge.contact->HasSensor()) return true;
    return !body.GetJoints().empty();
}

void Rigidbody2D::BeginDrivenStep() {
    if (MovesByItself()) return StopDriving();
    const bool isLeading = CarriesSomething(*m_Body, m_StepEnd.has_value());
    const float step = GetTimeManager().GetFixedDeltaTime();
    // On its own, it ends at its transform, and touches nothing ahead.
    const float end = isLeading ? float(GetTimeManager().GetFixedTime() - m_DrivenAt) : 0;
    m_DrivenTo = GetPlace();
    if (IsLastDrivenStep()) m_Pace = {};
    if (!isLeading || (m_StepEnd && IsJump(GetWay(*m_StepEnd, m_DrivenTo)))) // an ancestor may have jumped
        m_StepEnd.reset();
    auto getPlaceAt = [&](float seconds) -> Place {
        return {m_DrivenTo.position + seconds * ToPlane(m_Pace), m_DrivenTo.angle + seconds * m_Pace.z};
    };
    const Place start = m_StepEnd.value_or(getPlaceAt(end - step)), stop = getPlaceAt(end);
    const Vector3f speed = GetWay(start, stop) / step;
    m_Body->SetTransform(start.position, start.angle);
    m_Body->SetLinearVelocity(ToPlane(speed));
    m_Body->SetAngularVelocity(speed.z);
    m_IsPreviousPoseValid = false; // the transform is the script's
    if (isLeading) m_StepEnd = stop;
}

void Rigidbody2D::EndDrivenStep() {
    m_Body->SetTransform(m_DrivenTo.position, m_DrivenTo.angle);
    m_Body->SetLinearVelocity({});
    m_Body->SetAngularVelocity(0);
    if (IsLastDrivenStep()) StopDriving();
}

void Rigidbody2D::StopDriving() {
    m_DrivenNode.Leave();
    m_StepEnd.reset();
}
