#include "Runtime/Device/MotionSensors.h"
#include "Platform/App/Input/Motion.h"
#include "Runtime/Device/AccelerationEvents.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Settings/PlayerSettings.h"
#include <atomic>

static std::atomic<int> s_Orientation = kPortrait; // atomic, as the accelerometer's thread reads it
static MotionState s_State;

Vector3f TurnSensorVector(const Vector3f& v, int contentOrientation) {
    switch (contentOrientation) {
    case kPortraitUpsideDown: return {-v.x, -v.y, v.z};
    case kLandscapeLeft: return {-v.y, v.x, v.z};
    case kLandscapeRight: return {v.y, -v.x, v.z};
    default: return v;
    }
}

static Quaternionf TurnAttitude(const Quaternionf& attitude, int contentOrientation) {
    constexpr float kSineOf45 = 0.70710677f; // quarter turns rotate by twice 45 degrees
    switch (contentOrientation) {
    case kPortraitUpsideDown: return attitude * Quaternionf{0, 0, 1, 0};
    case kLandscapeLeft: return attitude * Quaternionf{0, 0, kSineOf45, -kSineOf45};
    case kLandscapeRight: return attitude * Quaternionf{0, 0, -kSineOf45, -kSineOf45};
    default: return attitude;
    }
}

static Vector3f ToFloats(const App::Vector& v) { return {float(v.x), float(v.y), float(v.z)}; }

static void AccelerometerSampleHandler(const App::Vector& acceleration, double timestamp) {
    QueueAccelerationEvent(TurnSensorVector(ToFloats(acceleration), s_Orientation), timestamp);
}

void StartMotionSensors(double gyroscopeInterval) {
    App::MotionSensors& sensors = App::GetMotionSensors();
    if (gyroscopeInterval > 0) {
        if (sensors.hasGyroscope) sensors.StartGyroscope(gyroscopeInterval);
        if (sensors.hasDeviceMotion) sensors.StartDeviceMotion(gyroscopeInterval);
    }
    const int frequency = GetPlayerSettings().accelerometerFrequency;
    if (sensors.hasAccelerometer && sensors.accelerometerInterval == 0 && frequency >= 1)
        sensors.StartAccelerometer(1.f / float(frequency), AccelerometerSampleHandler);
}

void StopMotionSensors() { App::GetMotionSensors().Stop(); }

void ReadMotionSensors() {
    const App::MotionSensors& sensors = App::GetMotionSensors();
    const int orientation = s_Orientation = UlmarCurrentOrientation();
    const auto turn = [=](const App::Vector& v) { return TurnSensorVector(ToFloats(v), orientation); };
    const App::Quaternion& q = sensors.attitude;
    s_State.gyroscopeRate = turn(sensors.gyroscopeRate);
    s_State.rotationRate = turn(sensors.rotationRate);
    s_State.userAcceleration = turn(sensors.userAcceleration);
    s_State.gravity = turn(sensors.gravity);
    s_State.attitude = TurnAttitude({float(q.x), float(q.y), float(q.z), float(q.w)}, orientation);
}

const MotionState& GetMotionState() { return s_State; }
