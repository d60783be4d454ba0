#pragma once
#include "Runtime/Math/Vector3.h"
#include <vector>

// Samples of the accelerometer, in g. They may be queued on any thread.

struct AccelerationEvent {
    Vector3f acceleration;
    float deltaTime; // seconds since the sample before
};

void QueueAccelerationEvent(const Vector3f& acceleration, double timestamp);
void ClearAccelerationEvents();

std::vector<AccelerationEvent> GetAccelerationEvents(); // of the current input frame: the first 120
Vector3f GetLastAcceleration();
