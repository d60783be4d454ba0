#include "Runtime/Device/AccelerationEvents.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/Threads/Mutex.h"

namespace {
constexpr size_t kMaxEvents = 120;

Mutex s_Mutex; // guards all variables below
std::vector<AccelerationEvent> s_Events;
Vector3f s_LastAcceleration;
double s_LastTimestamp = -1;
uint32_t s_LastFrame;
} // namespace

void ClearAccelerationEvents() {
    AutoLock lock(s_Mutex);
    s_Events.clear();
    s_LastAcceleration = {};
}

void QueueAccelerationEvent(const Vector3f& acceleration, double timestamp) {
    AutoLock lock(s_Mutex);
    const uint32_t frame = GetInputFrame();
    if (frame != s_LastFrame) ClearAccelerationEvents();
    const float deltaTime = s_LastTimestamp > 0 ? float(timestamp - s_LastTimestamp) : 0;
    if (s_Events.size() < kMaxEvents) s_Events.push_back({acceleration, deltaTime});
    s_LastAcceleration = acceleration;
    s_LastTimestamp = timestamp;
    s_LastFrame = frame;
}

std::vector<AccelerationEvent> GetAccelerationEvents() {
    AutoLock lock(s_Mutex);
    return s_Events;
}
Vector3f GetLastAcceleration() {
    AutoLock lock(s_Mutex);
    return s_LastAcceleration;
}
