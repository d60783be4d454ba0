#include "Runtime/Audio/AudioBehaviour.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void AudioBehaviour::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(AudioBehaviour)

bool AudioBehaviour::UpdatesIn(VelocityUpdateMode mode) {
    if (m_VelocityUpdateMode == VelocityUpdateMode::Auto)
        m_VelocityUpdateMode = AudioManager::GetVelocityUpdateMode(*GetGameObject());
    return m_VelocityUpdateMode == mode;
}

void AudioBehaviour::StartFromRest() {
    m_LastPosition = GetGameObject()->GetTransform()->GetPosition();
    m_MeasuredVelocity = {};
}

Vector3f AudioBehaviour::MeasureVelocity() {
    const Vector3f before = std::exchange(m_LastPosition, GetGameObject()->GetTransform()->GetPosition());
    const Vector3f velocity = (m_LastPosition - before) * GetTimeManager().GetInverseDeltaTime();

    // A larger change of velocity counts as a jump, which is ignored for one update only. So a real change is heard one
    // update later, and a strong acceleration in every second update.
    constexpr float kLeastJump = 10; // metres a second, which shift the pitch by half a semitone
    m_HasJumped = !m_HasJumped && Magnitude(velocity - m_MeasuredVelocity) > kLeastJump;
    if (!m_HasJumped) m_MeasuredVelocity = velocity;
    return m_MeasuredVelocity;
}
