#include "Runtime/Audio/AudioBehaviour.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"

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

void AudioBehaviour::StartFromRest() {
    m_LastPosition = GetPosition();
    m_MeasuredVelocity = {};
}

void AudioBehaviour::MeasureVelocity() {
    const Vector3f before = std::exchange(m_LastPosition, GetPosition());
    const Vector3f velocity = (m_LastPosition - before) * GetTimeManager().GetInverseDeltaTime();

    // A larger change of velocity counts as a jump, which is ignored for one update only. So a real change is heard one
    // update later, and a strong acceleration in every second update.
    constexpr float kLeastJump = 2; // metres a second, which shift the pitch by a tenth of a semitone
    m_HasJumped = !m_HasJumped && Magnitude(velocity - m_MeasuredVelocity) > kLeastJump;
    if (!m_HasJumped) m_MeasuredVelocity = velocity;
}
