#include "Runtime/Interpolation/BodyGlide.h"
#include "Runtime/Math/Rotations.h"
#include <utility>

static bool IsSamePose(const BodyPose& a, const BodyPose& b) {
    return a.position == b.position && a.rotation == b.rotation;
}

void BodyGlide::NoteStep(const BodyPose& now) {
    m_Before = std::exchange(m_After, now);
    m_Known = now;
}

void BodyGlide::Follow(const BodyPose& now) {
    if (IsSamePose(now, m_Known)) return; // only an ancestor has moved
    if (m_Posed)
        m_Posed = {m_Posed->position + now.position - m_Known.position,
                   Normalize(now.rotation * Conjugate(m_Known.rotation) * m_Posed->rotation)};
    m_Before.reset();
    m_After.reset();
    m_Known = now;
}

std::optional<BodyPose> BodyGlide::GetPoseAt(float stepsSinceStart) {
    if (!m_Before || !m_After) return std::nullopt;
    if (!m_Posed) {
        if (IsSamePose(*m_Before, m_Known) && IsSamePose(*m_After, m_Known)) return std::nullopt; // it rests
        m_Posed = m_Known;
    }
    m_Known = {Lerp(m_Before->position, m_After->position, stepsSinceStart),
               Slerp(m_Before->rotation, m_After->rotation, stepsSinceStart)};
    return m_Known;
}

std::optional<BodyPose> BodyGlide::End() {
    if (m_Posed) m_Known = *m_Posed;
    return std::exchange(m_Posed, std::nullopt);
}
