#pragma once
#include "Runtime/Math/Vector3.h"

/// Measures how fast something moves, from its movement in each update.
///
/// What follows a body moves in fixed steps, of which a frame has none or several. So a movement took either the
/// frame's time, or that of its steps: whichever has given the steadier velocity of late.
class VelocityMeter {
public:
    // fixedTime is the game's time up to which physics has moved everything, in seconds.
    void Start(const Vector3f& velocity, double fixedTime); // which counts until another has been measured
    /// Takes the movement since the last call, and the number of such updates a second.
    void Measure(const Vector3f& movement, float updateRate, double fixedTime);

    /// A jump, such as a cut between cameras, doesn't count as movement: the velocity stays as it was.
    const Vector3f& GetVelocity() const { return m_Velocity; }
    bool MovesInSteps() const { return m_MovesInSteps; } // false for a jump, and while it is uncertain

private:
    struct Motion {
        Vector3f velocity = {}, change = {}; // change: from the velocity before
        float lastTurn = 0;                  // how far that change was from the one before

        /// How far a velocity is both from the last one and from one that goes on changing as it did twice. Once isn't
        /// enough: a jump there and back looks like that.
        float GetSurprise(const Vector3f& next) const;
        void Add(const Vector3f& next);
    };

    Vector3f m_Velocity;
    bool m_MovesInSteps = false;
    Motion m_InFrames, m_InSteps; // if the last movement took the frame's time, or that of its fixed steps
    float m_StepSteadiness = 0;   // above 0 if the latter has changed less of late
    double m_LastFixedTime = 0;   // at the last measurement
};
