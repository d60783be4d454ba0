#pragma once
#include <functional>
#include <mutex>

namespace App {
struct Vector {
    double x = 0, y = 0, z = 0;
};
struct Quaternion {
    double x = 0, y = 0, z = 0, w = 1;
};

/// The motion sensors. What isn't there, or wasn't started, stays at rest.
class MotionSensors {
public:
    using SampleHandler = std::function<void(const Vector& acceleration, double timestamp)>; // in g

    bool hasAccelerometer = false, hasGyroscope = false, hasDeviceMotion = false;

    void StartAccelerometer(double interval, SampleHandler handler); // which runs on any thread
    void StartGyroscope(double interval) { gyroscopeInterval = interval; }
    void StartDeviceMotion(double interval) { deviceMotionInterval = interval; }
    void Stop(); // when it returns no handler runs

    double accelerometerInterval = 0, gyroscopeInterval = 0, deviceMotionInterval = 0; // seconds; 0 while off

    // The latest values: radians a second, and g.
    Vector gyroscopeRate, rotationRate, gravity, userAcceleration;
    Quaternion attitude;

    void Sample(const Vector& acceleration, double timestamp); // for machines, on any thread

private:
    std::mutex m_Mutex;
    SampleHandler m_Handler;
};
MotionSensors& GetMotionSensors();
} // namespace App
