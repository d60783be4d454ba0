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
    m_LastFixedTime = GetTimeManager().GetFixedTime();
    m_MeasuredVelocity = {};
}

void AudioBehaviour::MeasureVelocity() {
    const TimeManager& time = GetTimeManager();
    const Vector3f lastPosition = std::exchange(m_LastPosition, GetPosition()), moved = m_LastPosition - lastPosition;
    const double lastFixedTime = std::exchange(m_LastFixedTime, time.GetFixedTime());
    const float physicsTime = float(m_LastFixedTime - lastFixedTime);
    if (moved == Vector3f() && physicsTime == 0) return;

    // What follows a body moves in fixed steps, of which a frame has none or several. So the movement took either the
    // frame's time or that of its steps: whichever changes the velocity less.
    Vector3f velocity = moved * time.GetInverseDeltaTime();
    const auto getChange = [&](const Vector3f& v) { return Magnitude(v - m_MeasuredVelocity); };
    if (physicsTime > 0 && getChange(moved / physicsTime) < getChange(velocity)) velocity = moved / physicsTime;

    // A larger change of velocity counts as a jump, which is ignored for one update only. So a real change is heard one
    // update later, and a strong acceleration in every second update.
    constexpr float kLeastJump = 10; // metres a second, which shift the pitch by half a semitone
    m_HasJumped = !m_HasJumped && getChange(velocity) > kLeastJump;
    if (!m_HasJumped) m_MeasuredVelocity = velocity;
}
