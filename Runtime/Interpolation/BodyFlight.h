#pragma once
#include "Runtime/Math/Quaternion.h"
#include <optional>

/// A pose in the world, as it is drawn.
struct BodyPose {
    Vector3f position;
    Quaternionf rotation;
};

/// What the last physics step did with a body.
struct BodyStep {
    BodyPose from, to; // `to` is the body's own pose, also where a script has put it since
    Vector3f velocity; // of its origin, which goes round the centre of mass of an axe that spins as it flies
    Vector3f spin;     // in radians a second
    float delay = 0;   // in seconds: interpolation shows `to` when the next step is due, extrapolation at once

    /// Corrects `from` if a script has moved the body for this step. One that is held back in each step, such as a
    /// paddle at the edge of its field, glides on from where the step before left it. One that got farther than it
    /// flies or spins appears there: it may have been put into a wall, out of which the step has pushed it.
    BodyPose GetStartAfterPush(float seconds) const;
};

/// How a body that flies through the world is shown between two physics steps: on its way through the last one, or
/// ahead by its speed. From where a script moves it meanwhile, it flies on by its speed. Times are in seconds since the
/// step.
struct BodyFlight {
    /// In metres. A script that moves a body farther has put it back, such as one who fell: he must not sink into the
    /// floor.
    static constexpr float kLongestPush = 0.25f;

    float shownAt = 0;
    std::optional<float> placedAt[3], turnedAt; // when a script moved it along each axis, or turned it
    bool fliesOn[3] = {true, true, true};       // false for each axis along which a script has moved it far

    BodyPose GetPoseAt(float time, const BodyStep& step) const;
    void Place(const Vector3f& shift); // a script has moved it by so much, and left it alone along axes with a 0

    /// How far a script has moved a transform from where it was shown before, with a 0 along the axes that it left
    /// alone. A tiny move may be a rounding error: `now` goes back there, so that many of them add up.
    static Vector3f TakeShift(const Vector3f& before, Vector3f& now);
    void Turn() { turnedAt = shownAt; }
    bool IsPlaced() const { return placedAt[0] || placedAt[1] || placedAt[2] || turnedAt; }
};
