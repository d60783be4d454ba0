#include "Runtime/Audio/AudioBehaviour.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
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
    m_LastMeasured = m_Velocity = velocity;
}

void AudioBehaviour::MeasureVelocity() {
    constexpr float kLeastJump = 20; // in metres per second; such a change shifts a pitch by a semitone
    const Vector3f lastPosition = std::exchange(m_LastPosition, GetPosition());
    if (GetTimeManager().GetDeltaTime() == 0) return; // a pitch stays as it is while the game's time stands still
    const Vector3f measured = (m_LastPosition - lastPosition) * GetTimeManager().GetInverseDeltaTime();
    const Vector3f lastMeasured = std::exchange(m_LastMeasured, measured);
    if (Magnitude(measured - lastMeasured) <= kLeastJump) m_Velocity = measured;
}
