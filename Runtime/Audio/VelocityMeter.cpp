#include "Runtime/Audio/VelocityMeter.h"
#include <algorithm>
#include <utility>

void VelocityMeter::Start(const Vector3f& velocity, double fixedTime) {
    m_Velocity = m_InFrames = m_InSteps = velocity;
    m_StepSteadiness = 0;
    m_LastFixedTime = fixedTime;
}

void VelocityMeter::Measure(const Vector3f& movement, float updateRate, double fixedTime) {
    constexpr float kLeastJump = 20; // metres a second, which shift a pitch by a semitone
    constexpr float kMemory = 0.9f;  // what a frame leaves of the earlier ones' evidence
    const float physicsTime = float(fixedTime - std::exchange(m_LastFixedTime, fixedTime));

    const Vector3f inFrames = movement * updateRate;
    const Vector3f inSteps = physicsTime > 0 ? movement / physicsTime : m_InSteps + inFrames;
    const float frameChange = Magnitude(inFrames - m_InFrames), stepChange = Magnitude(inSteps - m_InSteps);
    m_StepSteadiness =
        kMemory * m_StepSteadiness + std::min(kLeastJump, frameChange) - std::min(kLeastJump, stepChange);
    m_InFrames = inFrames;
    if (physicsTime > 0) m_InSteps = inSteps;

    const bool isInSteps = m_StepSteadiness > 0, isBetweenSteps = isInSteps && physicsTime == 0;
    const bool isJump = (isInSteps ? stepChange : frameChange) > kLeastJump;
    if (!isJump && !isBetweenSteps) m_Velocity = isInSteps ? inSteps : inFrames;
}
