#pragma once
#include "Platform/Sound/Basics.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Behaviour.h"

/// When a velocity is measured: what physics moves holds still between fixed steps.
enum class VelocityUpdateMode { Auto, Fixed, Dynamic };

/// What sources and listeners share: a place whose velocity is measured.
class AudioBehaviour : public Behaviour {
    ENGINE_CLASS(AudioBehaviour, Behaviour, 180)
public:
    const Vector3f& GetLastPosition() const { return m_LastPosition; }

protected:
    bool UpdatesIn(VelocityUpdateMode mode); // decided when it is first asked
    void StartFromRest();
    /// Once for each update; the last position moves on. A jump, such as a cut between cameras, is no movement: in the
    /// update that brings it the velocity stays as it was.
    Vector3f MeasureVelocity();

private:
    Vector3f m_LastPosition, m_MeasuredVelocity;
    bool m_HasJumped = false; // in the last update
    VelocityUpdateMode m_VelocityUpdateMode = VelocityUpdateMode::Auto;
};

inline SoundKit::Vector ToSoundKit(const Vector3f& v) { return {v.x, v.y, v.z}; }
