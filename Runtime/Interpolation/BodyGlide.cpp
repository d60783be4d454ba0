#include "Runtime/Interpolation/BodyGlide.h"
#include "Runtime/Math/Rotations.h"
#include <algorithm>
#include <utility>

static bool IsSamePose(const BodyPose& a, const BodyPose& b) {
    return a.position == b.position && a.rotation == b.rotation;
}

/// True for a lift whose clip begins anew, and not for a plane that is fast in each step.
bool BodyGlide::HasJumpedTo(const BodyPose& now) const {
    constexpr float kShortestJump = 1; // in metres
    constexpr float kSuddenness = 4;   // times as far as in the step before
    if (!m_Before || !m_After) return false;
    const float way = Magnitude(now.position - m_After->position);
    return way > kShortestJump && way > kSuddenness * Magnitude(m_After->position - m_Before->position);
}

void BodyGlide::NoteStep(const BodyPose& now) {
    if (HasJumpedTo(now)) Jump();
    m_Before = std::exchange(m_After, now);
    m_Known = now;
}

void BodyGlide::Jump() {
    m_Before.reset();
    m_After.reset();
}

void BodyGlide::Follow(const BodyPose& now) {
    if (IsSamePose(now, m_Known)) return; // only an ancestor has moved
    const Vector3f shift = now.position - m_Known.position;
    const Quaternionf turn = now.rotation * Conjugate(m_Known.rotation);
    for (std::optional<BodyPose>* pose : {&m_Before, &m_After, &m_Posed})
        if (*pose) *pose = {(*pose)->position + shift, Normalize(turn * (*pose)->rotation)};
    m_Known = now;
}

std::optional<BodyPose> BodyGlide::GetPoseAt(float stepsSinceLast, bool extrapolates) {
    if (!m_Before || !m_After) return std::nullopt;
    if (!m_Posed) {
        if (IsSamePose(*m_Before, m_Known) && IsSamePose(*m_After, m_Known)) return std::nullopt; // it rests
        m_Posed = m_Known;
    }
    const float way = extrapolates ? 1 + stepsSinceLast : std::clamp(stepsSinceLast, 0.0f, 1.0f);
    m_Known = {Lerp(m_Before->position, m_After->position, way), Slerp(m_Before->rotation, m_After->rotation, way)};
    return m_Known;
}

std::optional<BodyPose> BodyGlide::End() {
    if (m_Posed) m_Known = *m_Posed;
    return std::exchange(m_Posed, std::nullopt);
}
