#include "Runtime/Device/MotionSensors.h"
#include "Runtime/Device/AccelerationEvents.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Tests/Device/World.h"
#include <thread>

struct MotionSensorsTest : DeviceTest {
    MotionSensorsTest() { machine.motion.hasAccelerometer = machine.motion.hasGyroscope = true; }
};

TEST_F(MotionSensorsTest, AccelerationOfAFrame) {
    StartMotionSensors();
    EXPECT_FLOAT_EQ(float(machine.motion.accelerometerInterval), 1 / 60.f);
    EXPECT_EQ(machine.motion.gyroscopeInterval, 0) << "only games that ask for it pay for its power";
    std::thread([&] {
        machine.motion.Sample({1, 0, 2}, 10);
        for (int i = 1; i < 200; ++i) machine.motion.Sample({0, double(i), 0}, 10 + i * 0.5);
    }).join();
    std::vector<AccelerationEvent> events = GetAccelerationEvents();
    ASSERT_EQ(events.size(), 120u);
    EXPECT_EQ(events[0].acceleration, (Vector3f{1, 0, 2}));
    EXPECT_EQ(events[1].deltaTime, 0.5f);
    EXPECT_EQ(GetLastAcceleration().y, 199);

    Frame();
    machine.motion.Sample({0, 0, 1}, 200);
    EXPECT_EQ(GetAccelerationEvents().size(), 1u);
}

TEST_F(MotionSensorsTest, StaysOffWhenTheGameDoesNotWantIt) {
    GetPlayerSettings().accelerometerFrequency = 0;
    StartMotionSensors(0.01);
    EXPECT_EQ(machine.motion.accelerometerInterval, 0);
    EXPECT_EQ(machine.motion.gyroscopeInterval, 0.01);
}

TEST_F(MotionSensorsTest, TurnsWithTheContent) {
    const Vector3f v = {1, 0, 5};
    EXPECT_EQ(TurnSensorVector(v, kPortrait), v);
    EXPECT_EQ(TurnSensorVector(v, kPortraitUpsideDown), (Vector3f{-1, 0, 5}));
    EXPECT_EQ(TurnSensorVector(v, kLandscapeLeft), (Vector3f{0, 1, 5}));
    EXPECT_EQ(TurnSensorVector(v, kLandscapeRight), (Vector3f{0, -1, 5}));

    machine.motion.gravity = {0, -1, 0};
    Frame();
    EXPECT_EQ(GetMotionState().gravity, (Vector3f{0, -1, 0}));
    EXPECT_EQ(GetMotionState().attitude, Quaternionf());
}
