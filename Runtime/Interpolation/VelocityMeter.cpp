#include "Runtime/Interpolation/VelocityMeter.h"
#include <algorithm>
#include <utility>

float VelocityMeter::Motion::GetSurprise(const Vector3f& next) const {
    const Vector3f nextChange = next - velocity;
    return std::min(Magnitude(nextChange), std::max(Magnitude(nextChange - change), lastTurn));
}

void VelocityMeter::Motion::Add(const Vector3f& next) {
    const Vector3f lastChange = std::exchange(change, next - velocity);
    lastTurn = Magnitude(change - lastChange);
    velocity = next;
}

void VelocityMeter::Start(const Vector3f& velocity, double fixedTime) {
    m_Velocity = velocity;
    m_InFrames = m_InSteps = {velocity};
    m_MovesInSteps = false;
    m_StepSteadiness = 0;
    m_LastFixedTime = fixedTime;
}

void VelocityMeter::Measure(const Vector3f& movement, float updateRate, double fixedTime) {
    constexpr float kLeastJump = 10; // metres a second, which shift a pitch by half a semitone
    constexpr float kMemory = 0.9f;  // what a frame leaves of the earlier ones' evidence
    constexpr float kCertain = 0.5f; // evidence for each unit of speed, more than frames of uneven length give
    const float physicsTime = float(fixedTime - std::exchange(m_LastFixedTime, fixedTime));

    const Vector3f frameVelocity = movement * updateRate;
    const Vector3f stepVelocity = physicsTime > 0 ? movement / physicsTime : m_InSteps.velocity + frameVelocity;
    const float frameSurprise = m_InFrames.GetSurprise(frameVelocity),
                stepSurprise = m_InSteps.GetSurprise(stepVelocity);
    m_StepSteadiness =
        kMemory * m_StepSteadiness + std::min(kLeastJump, frameSurprise) - std::min(kLeastJump, stepSurprise);
    m_InFrames.Add(frameVelocity);
    if (physicsTime > 0) m_InSteps.Add(stepVelocity);

    // A larger change counts once the new velocity has lasted for two updates, or its acceleration for three. That of a
    // jump doesn't, even if the next jump follows at once, as when a source of sound is moved from hit to hit.
    const bool isInSteps = m_StepSteadiness > 0;
    const bool isJump = (isInSteps ? stepSurprise : frameSurprise) > kLeastJump;
    const bool isBetweenSteps = isInSteps && physicsTime == 0;
    if (!isJump && !isBetweenSteps) m_Velocity = isInSteps ? stepVelocity : frameVelocity;
    m_MovesInSteps = !isJump && m_StepSteadiness > (m_MovesInSteps ? 0 : kCertain * Magnitude(m_Velocity));
}
