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

void AudioBehaviour::StartFromRest() { m_LastPosition = GetGameObject()->GetTransform()->GetPosition(); }

Vector3f AudioBehaviour::MeasureVelocity() {
    const Vector3f before = std::exchange(m_LastPosition, GetGameObject()->GetTransform()->GetPosition());
    return (m_LastPosition - before) * GetTimeManager().GetInverseDeltaTime();
}
