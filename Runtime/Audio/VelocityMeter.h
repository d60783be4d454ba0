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

    /// A jump, such as a cut between cameras, doesn't count as movement: the velocity stays as it was. A sudden start
    /// counts from its second update.
    const Vector3f& GetVelocity() const { return m_Velocity; }

private:
    Vector3f m_Velocity;
    Vector3f m_InFrames, m_InSteps; // the last velocity, if the movement took the frame's time or that of its steps
    float m_StepSteadiness = 0;     // above 0 if the latter has changed less of late
    double m_LastFixedTime = 0;     // at the last measurement
};
