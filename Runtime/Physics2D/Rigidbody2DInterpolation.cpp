// Where the transform shows a body: after a step, and on its way between two.
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/LocalPose.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

/// Takes a body that a script has placed to where it has got by the next step, and the transform to the body.
void Rigidbody2D::ResetInterpolatedPose() {
    ShowLocalPose(*GetGameObject()->GetTransform(), m_Glide.End());
    if (IsAboard()) {
        ReadTransform();
        if (std::exchange(m_IsPlacedAboard, false)) Teleport(ToPlane(m_ShownPose.position), GetShownAngle());
        return ReadBody();
    }
    if (!m_Flight) return;
    const BodyStep last = GetLastStep();
    const bool wasPlaced = m_Flight->IsPlaced();
    if (wasPlaced) {
        const float turn = last.spin.z * (last.delay - m_Flight->turnedAt.value_or(last.delay));
        Teleport(ToPlane(m_Flight->GetPoseAt(last.delay, last).position), m_Body->GetAngle() + turn);
    }
    m_Flight.reset();
    ReadBody();
    if (wasPlaced) m_LeftPose = m_CurrentPose;
    WritePose(m_CurrentPose);
}

/// A kinematic body that was moved between two steps is where it was shown then, which differs if an ancestor is
/// interpolated.
void Rigidbody2D::ReturnToTransform() {
    constexpr float kSmallestMove = 0.0001f, kSmallestTurn = 0.0001f; // m and rad; less may be a rounding error
    if (!m_Body || !m_IsKinematic) return;
    const BodyPose before = m_ShownPose;
    ReadTransform();
    if (Magnitude(m_ShownPose.position - before.position) > kSmallestMove ||
        AngularDistance(before.rotation, m_ShownPose.rotation) > kSmallestTurn)
        MoveAlong(before);
}

void Rigidbody2D::RecordPoseBeforeStep() {
    m_PreviousPose.reset();
    if (m_Interpolate != kNoInterpolation && !m_IsKinematic) m_PreviousPose = m_CurrentPose;
}

void Rigidbody2D::WritePoseToTransform() {
    const std::optional<BodyPose> leftPose = std::exchange(m_LeftPose, std::nullopt);
    if (!m_Body->IsAwake()) return;
    m_Body->EndSharedMotion();
    ReadBody();
    if (leftPose && m_PreviousPose) {
        m_PreviousPose = {{leftPose->position.x, leftPose->position.y, m_CurrentPose.position.z}, leftPose->rotation};
        m_PreviousPose = GetLastStep().GetStartAfterPush(GetTimeManager().GetFixedDeltaTime());
    }
    // A sword has got where its transform is. Written again and again, it would drift out of the hand.
    if (MovesByItself()) WritePose(m_CurrentPose);
}

/// True for a dynamic child of a platform that animates physics. Like a kinematic one, it is seen gliding in the
/// platform's frame, and stands still on it however that is shown.
bool Rigidbody2D::IsAboard() const { return !m_IsKinematic && m_Glide.IsGliding(); }

void Rigidbody2D::RecordPoseAfterStep() {
    const bool wasCarried = std::exchange(m_IsCarried, false);
    if (m_IsKinematic || wasCarried)
        m_Glide.NoteStep(GetLocalPose(*GetGameObject()->GetTransform()));
    else
        m_Glide = {};
}

void Rigidbody2D::InterpolatePose(float sinceLastStep) {
    if (m_Interpolate == kNoInterpolation) return;
    if (m_IsKinematic || IsAboard()) {
        const float steps = sinceLastStep / GetTimeManager().GetFixedDeltaTime();
        ShowLocalPose(*GetGameObject()->GetTransform(), m_Glide.GetPoseAt(steps, m_Interpolate == kExtrapolate));
        if (!m_IsKinematic) ReadTransform();
        return;
    }
    if (!m_PreviousPose || !m_Body->IsAwake()) return;
    if (!m_Flight) m_Flight.emplace();
    m_Flight->shownAt = sinceLastStep;
    WritePose(m_Flight->GetPoseAt(sinceLastStep, GetLastStep()));
}

void Rigidbody2D::ReadBody() {
    if (!IsValidPose(m_Body->GetPosition(), m_Body->GetAngle())) ResetInvalidPose();
    const Transform& transform = *GetGameObject()->GetTransform();
    const Vector2f position = m_Body->GetPosition();
    m_CurrentPose = {{position.x, position.y, transform.GetPosition().z},
                     TurnToBodyAngle(GetVisibleRotation(transform))};
    m_CurrentAngle = m_Body->GetAngle();
}

BodyStep Rigidbody2D::GetLastStep() const {
    const Vector2f velocity = m_Body->GetVelocityAt(m_Body->GetPosition());
    return {m_PreviousPose.value_or(m_CurrentPose),
            m_CurrentPose,
            {velocity.x, velocity.y, 0},
            {0, 0, GetAngularVelocityDegrees() * Solver2D::radiansPerDegree},
            m_Interpolate == kInterpolate ? GetTimeManager().GetFixedDeltaTime() : 0};
}

void Rigidbody2D::WritePose(const BodyPose& pose) {
    m_IsWriting = true;
    SetVisiblePose(*GetGameObject()->GetTransform(), pose.position, pose.rotation);
    m_ShownPose = pose;
    m_IsWriting = false;
}
