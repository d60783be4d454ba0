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
    m_Meter.Start(velocity, GetTimeManager().GetFixedTime());
}

void AudioBehaviour::MeasureVelocity() {
    const Vector3f lastPosition = std::exchange(m_LastPosition, GetPosition());
    const TimeManager& time = GetTimeManager();
    if (time.GetDeltaTime() == 0) return; // a pitch stays as it is while the game's time stands still
    m_Meter.Measure(m_LastPosition - lastPosition, time.GetInverseDeltaTime(), time.GetFixedTime());
}
