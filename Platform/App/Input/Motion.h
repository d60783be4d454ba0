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

/// The motion sensors. One that is missing or stopped has the values of a device at rest.
class MotionSensors {
public:
    using SampleHandler = std::function<void(const Vector& acceleration, double timestamp)>; // in g and in seconds

    bool hasAccelerometer = false, hasGyroscope = false, hasDeviceMotion = false;

    void StartAccelerometer(double interval, SampleHandler handler); // the handler may run on any thread
    void StartGyroscope(double interval) { gyroscopeInterval = interval; }
    void StartDeviceMotion(double interval) { deviceMotionInterval = interval; }
    void Stop(); // waits for a running handler

    double accelerometerInterval = 0, gyroscopeInterval = 0, deviceMotionInterval = 0; // seconds; 0 while off

    // The latest values, in radians per second and in g.
    Vector gyroscopeRate, rotationRate, gravity, userAcceleration;
    Quaternion attitude;

    void Sample(const Vector& acceleration, double timestamp); // called by machines, on any thread

private:
    std::mutex m_Mutex;
    SampleHandler m_Handler;
};
MotionSensors& GetMotionSensors();
} // namespace App
