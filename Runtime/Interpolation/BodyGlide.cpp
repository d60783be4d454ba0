#include "Runtime/Interpolation/BodyGlide.h"
#include "Runtime/Math/Rotations.h"
#include <algorithm>
#include <utility>

static bool IsSamePose(const BodyPose& a, const BodyPose& b) {
    return a.position == b.position && a.rotation == b.rotation;
}

void BodyGlide::NoteStep(const BodyPose& now) {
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
