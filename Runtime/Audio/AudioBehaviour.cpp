#include "Runtime/Audio/AudioBehaviour.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <utility>

template <class Kind> void AudioBehaviour::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(AudioBehaviour)

Vector3f AudioBehaviour::GetPosition() const { return GetGameObject()->GetTransform()->GetPosition(); }

void AudioBehaviour::Update() {
    if (MeasuresIn(VelocityUpdateMode::Dynamic)) MeasureVelocity();
}

void AudioBehaviour::FixedUpdate() {
    if (MeasuresIn(VelocityUpdateMode::Fixed)) MeasureVelocity();
}

bool AudioBehaviour::MeasuresIn(VelocityUpdateMode mode) {
    if (m_VelocityUpdateMode == VelocityUpdateMode::Auto)
        m_VelocityUpdateMode = AudioManager::GetVelocityUpdateMode(*GetGameObject());
    return m_VelocityUpdateMode == mode;
}

void AudioBehaviour::StartAt(const Vector3f& velocity) {
    m_LastPosition = GetPosition();
    m_LastFixedTime = GetTimeManager().GetFixedTime();
    m_MeasuredVelocity = velocity;
    m_InFrames = m_InSteps = {velocity};
    m_StepSteadiness = 0;
}

float AudioBehaviour::Motion::GetSurprise(const Vector3f& next) const {
    const Vector3f nextChange = next - velocity;
    return std::min(Magnitude(nextChange), std::max(Magnitude(nextChange - change), lastTurn));
}

void AudioBehaviour::Motion::Add(const Vector3f& next) {
    const Vector3f lastChange = std::exchange(change, next - velocity);
    lastTurn = Magnitude(change - lastChange);
    velocity = next;
}

void AudioBehaviour::MeasureVelocity() {
    const TimeManager& time = GetTimeManager();
    const Vector3f lastPosition = std::exchange(m_LastPosition, GetPosition()), moved = m_LastPosition - lastPosition;
    const double lastFixedTime = std::exchange(m_LastFixedTime, time.GetFixedTime());
    const float physicsTime = float(m_LastFixedTime - lastFixedTime);
    if (time.GetDeltaTime() == 0) return; // a pitch stays as it is while the game's time stands still

    constexpr float kLeastJump = 10; // metres a second, which shift the pitch by half a semitone

    // What follows a body moves in fixed steps, of which a frame has none or several. So the movement took either the
    // frame's time or that of its steps: whichever has given the steadier velocity of late.
    constexpr float kMemory = 0.9f; // what a frame leaves of the earlier ones' evidence
    const Vector3f frameVelocity = moved * time.GetInverseDeltaTime();
    const Vector3f stepVelocity = physicsTime > 0 ? moved / physicsTime : m_InSteps.velocity + frameVelocity;
    const float frameSurprise = m_InFrames.GetSurprise(frameVelocity),
                stepSurprise = m_InSteps.GetSurprise(stepVelocity);
    m_StepSteadiness =
        kMemory * m_StepSteadiness + std::min(kLeastJump, frameSurprise) - std::min(kLeastJump, stepSurprise);
    m_InFrames.Add(frameVelocity);
    if (physicsTime > 0) m_InSteps.Add(stepVelocity);

    // A larger change counts once the new velocity has lasted for two updates, or its acceleration for three. That of a
    // jump doesn't, even if the next jump follows at once, as when one source is moved from hit to hit.
    const bool movesInSteps = m_StepSteadiness > 0;
    if (movesInSteps && physicsTime == 0) return;
    if ((movesInSteps ? stepSurprise : frameSurprise) <= kLeastJump)
        m_MeasuredVelocity = movesInSteps ? stepVelocity : frameVelocity;
}
