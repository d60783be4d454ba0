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
    const Vector3f& GetVelocity() const { return m_MeasuredVelocity; }

private:
    bool MeasuresIn(VelocityUpdateMode mode); // the mode is chosen on the first call
    /// Compares the position with that of the last call, one update ago. A jump, such as a cut between cameras, doesn't
    /// count as movement: the velocity stays as it was.
    void MeasureVelocity();

    struct Motion {
        Vector3f velocity = {}, change = {}; // change: from the velocity before
        float lastTurn = 0;                  // how far that change was from the one before

        /// How far a velocity is both from the last one and from one that goes on changing as it did twice. Once isn't
        /// enough: a jump there and back looks like that.
        float GetSurprise(const Vector3f& next) const;
        void Add(const Vector3f& next);
    };

    Vector3f m_LastPosition, m_MeasuredVelocity;
    Motion m_InFrames, m_InSteps; // if the last movement took the frame's time, or that of its fixed steps
    float m_StepSteadiness = 0;   // above 0 if the latter has changed less of late
    double m_LastFixedTime = 0;   // at the last measurement
    VelocityUpdateMode m_VelocityUpdateMode = VelocityUpdateMode::Auto;
};

inline SoundKit::Vector ToSoundKit(const Vector3f& v) { return {v.x, v.y, v.z}; }
