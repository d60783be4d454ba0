#include "Platform/App/Input/Motion.h"

namespace App {
void MotionSensors::StartAccelerometer(double interval, SampleHandler handler) {
    std::lock_guard lock(m_Mutex);
    accelerometerInterval = interval;
    m_Handler = std::move(handler);
}

void MotionSensors::Stop() {
    std::lock_guard lock(m_Mutex);
    accelerometerInterval = gyroscopeInterval = deviceMotionInterval = 0;
    m_Handler = nullptr;
}

void MotionSensors::Sample(const Vector& acceleration, double timestamp) {
    std::lock_guard lock(m_Mutex);
    if (m_Handler) m_Handler(acceleration, timestamp);
}
} // namespace App
