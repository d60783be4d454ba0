#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"

/// The motion sensors' latest values, relative to the content's orientation. A missing or stopped sensor is at rest.
struct MotionState {
    Vector3f gyroscopeRate, rotationRate; // in radians per second; the second is corrected for drift
    Vector3f userAcceleration, gravity;   // in g
    Quaternionf attitude;
};

/// The player settings have the accelerometer's frequency. The gyroscope costs power, and starts only with an interval,
/// in seconds.
void StartMotionSensors(double gyroscopeInterval = 0);
void StopMotionSensors();

void ReadMotionSensors(); // once a frame
const MotionState& GetMotionState();

/// Converts a vector from the device's axes to those of content with this orientation.
Vector3f TurnSensorVector(const Vector3f& vector, int contentOrientation);
