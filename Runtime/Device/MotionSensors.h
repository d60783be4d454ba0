#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"

/// What the motion sensors said last, turned as the content is. A sensor that isn't there, or is off, is at rest.
struct MotionState {
    Vector3f gyroscopeRate, rotationRate; // radians a second; the second without the sensor's own drift
    Vector3f userAcceleration, gravity;   // g
    Quaternionf attitude;
};

/// The accelerometer runs as often as the player settings say. The gyroscope costs power: games that want it give its
/// interval in seconds.
void StartMotionSensors(double gyroscopeInterval = 0);
void StopMotionSensors();

void ReadMotionSensors(); // once a frame
const MotionState& GetMotionState();

/// Of a device whose content is turned that way.
Vector3f TurnSensorVector(const Vector3f& vector, int contentOrientation);
