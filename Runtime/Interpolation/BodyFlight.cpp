#include "Runtime/Interpolation/BodyFlight.h"
#include "Runtime/Math/Rotations.h"
#include <algorithm>

static Quaternionf GetTurn(const Vector3f& spin, float seconds) {
    constexpr float kMinSpeed = 1e-5f;
    const float speed = Magnitude(spin);
    if (speed <= kMinSpeed) return {};
    const float halfAngle = speed * seconds / 2;
    const Vector3f axis = spin * (std::sin(halfAngle) / speed);
    return {axis.x, axis.y, axis.z, std::cos(halfAngle)};
}

BodyPose BodyStep::GetStartAfterPush(float seconds) const {
    BodyPose start = from;
    const Vector3f flight = velocity * seconds;
    if (Magnitude(to.position - from.position) > Magnitude(flight)) start.position = to.position - flight;
    if (AngularDistance(to.rotation, from.rotation) > Magnitude(spin) * seconds)
        start.rotation = GetTurn(spin, -seconds) * to.rotation;
    return start;
}

BodyPose BodyFlight::GetPoseAt(float time, const BodyStep& step) const {
    const bool isInterpolated = step.delay > 0;
    const float fraction = isInterpolated ? std::clamp(time / step.delay, 0.f, 1.f) : 1;
    BodyPose pose = {Lerp(step.from.position, step.to.position, fraction),
                     Slerp(step.from.rotation, step.to.rotation, fraction)};
    for (int axis = 0; axis < 3; ++axis) {
        if (isInterpolated && !placedAt[axis]) continue;
        const float flightTime = fliesOn[axis] ? time - placedAt[axis].value_or(step.delay) : 0;
        pose.position[axis] = step.to.position[axis] + step.velocity[axis] * flightTime;
    }
    if (!isInterpolated || turnedAt)
        pose.rotation = GetTurn(step.spin, time - turnedAt.value_or(step.delay)) * step.to.rotation;
    return pose;
}

Vector3f BodyFlight::TakeShift(const Vector3f& before, Vector3f& now) {
    constexpr float kSmallestPush = 0.0001f; // in metres
    Vector3f shift = now - before;
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(shift[axis]) >= kSmallestPush) continue;
        shift[axis] = 0;
        now[axis] = before[axis];
    }
    return shift;
}

void BodyFlight::Place(const Vector3f& shift) {
    for (int axis = 0; axis < 3; ++axis) {
        if (shift[axis] != 0) placedAt[axis] = shownAt;
        if (std::abs(shift[axis]) > kLongestPush) fliesOn[axis] = false;
    }
}
