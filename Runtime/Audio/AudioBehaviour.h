#pragma once
#include "Platform/Sound/Basics.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Behaviour.h"

/// When a velocity is measured. Objects that physics moves only move in fixed steps, so theirs is measured in these.
enum class VelocityUpdateMode { Auto, Fixed, Dynamic };

/// What sources and listeners share: a position, which counts as it is in each frame, and its measured velocity.
class AudioBehaviour : public Behaviour {
    ENGINE_CLASS(AudioBehaviour, Behaviour, 180)
public:
    Vector3f GetPosition() const;
    void Update() override;
    void FixedUpdate() override;

protected:
    void StartAt(const Vector3f& velocity); // which counts until another has been measured
    /// A jump, such as a cut between cameras, doesn't count as movement: the velocity stays as it was. A sudden start
    /// counts from its second update.
    const Vector3f& GetVelocity() const { return m_Velocity; }

private:
    bool MeasuresIn(VelocityUpdateMode mode); // the mode is chosen on the first call
    void MeasureVelocity();                   // from the movement since the last call, one update ago

    Vector3f m_LastPosition, m_LastMeasured, m_Velocity;
    VelocityUpdateMode m_VelocityUpdateMode = VelocityUpdateMode::Auto;
};

inline SoundKit::Vector ToSoundKit(const Vector3f& v) { return {v.x, v.y, v.z}; }
