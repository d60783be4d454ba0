#include "Runtime/Settings/TimeManager.h"
#include "Tests/Settings/World.h"
#include <cmath>

namespace {
struct TimeTest : SettingsTest {
    TimeManager& time = GetTimeManager();
    int fixedSteps = 0;

    TimeTest() { // skips the first two frames, which ignore the clock
        Frame(0);
        Frame(0);
    }
    /// Runs a frame that begins this long after the last one. Returns how far game time advanced.
    double Frame(double seconds) {
        machine.time += seconds;
        const double before = time.GetTime();
        time.Update();
        const double step = time.GetTime() - before;
        for (fixedSteps = 0; time.StepFixedTime(); ++fixedSteps) {}
        return step;
    }
};
} // namespace

TEST_F(TimeTest, GameTimeFollowsRealTimeWithinLimits) {
    struct Case {
        float scale;
        double seconds, step;
    };
    for (auto [scale, seconds, step] : {Case{1, 0.01, 0.01},
                                        {1, 2, 1 / 3.f}, // not longer than a third of a second
                                        {1, 0, 0.00001},
                                        {2, 0.01, 0.02},
                                        {2, 2, 2 / 3.f},
                                        {0, 0.01, 0},
                                        {0, 2, 0}}) {
        time.SetTimeScale(scale);
        EXPECT_NEAR(Frame(seconds), step, 1e-9) << scale << " times " << seconds;
        EXPECT_NEAR(time.GetDeltaTime(), step, 1e-7);
        EXPECT_NEAR(time.GetUnscaledDeltaTime(), seconds, 1e-9);
    }
    EXPECT_EQ(time.GetInverseDeltaTime(), 1) << "there is no inverse of 0";
}

TEST_F(TimeTest, AtScale1TimeDoesntDriftFromTheRealClock) {
    Frame(0.02);
    const double start = time.GetTime() - machine.time;
    for (int i = 0; i < 100000; ++i) Frame(0.0166);
    EXPECT_NEAR(time.GetTime() - machine.time, start, 1e-9);
    EXPECT_NEAR(time.GetSmoothDeltaTime(), 0.0166, 1e-6);
}

TEST_F(TimeTest, FixedStepsFollowTheFrameAndNeverOvertakeIt) {
    Frame(2);
    EXPECT_TRUE(fixedSteps == 16 || fixedSteps == 17) << fixedSteps;
    for (int i = 0; i < 1000; ++i) {
        Frame(0.007);
        EXPECT_LE(time.GetFixedTime(), time.GetTime());
        EXPECT_LT(time.GetTime() - time.GetFixedTime(), 0.0201);
    }
    machine.time += 0.02;
    time.Update();
    const double frameTime = time.GetTime();
    ASSERT_TRUE(time.StepFixedTime());
    EXPECT_TRUE(time.IsInFixedStep());
    EXPECT_EQ(time.GetTime(), time.GetFixedTime());
    EXPECT_EQ(time.GetDeltaTime(), 0.02f);
    EXPECT_EQ(time.GetInverseDeltaTime(), 50);
    while (time.StepFixedTime()) {}
    EXPECT_FALSE(time.IsInFixedStep());
    EXPECT_EQ(time.GetTime(), frameTime);
}

TEST_F(TimeTest, StartsPausesAndLoadingAddNoTime) {
    time.ResetTime();
    EXPECT_EQ(Frame(5), 0);
    EXPECT_EQ(fixedSteps, 1) << "one step runs at time 0";
    EXPECT_EQ(time.GetFixedTime(), 0);
    EXPECT_NEAR(Frame(5), 0.02, 1e-9);
    EXPECT_EQ(fixedSteps, 1);
    EXPECT_EQ(time.GetFrameCount(), 2);
    EXPECT_EQ(time.GetRealtimeSinceStartup(), 10);

    time.SetTimeScale(0.5f);
    machine.time += 3600;
    time.ResetOnNextFrame();
    EXPECT_NEAR(Frame(0), 0.01, 1e-9);

    time.DidFinishLoadingLevel();
    EXPECT_EQ(time.GetTimeSinceLevelLoad(), 0);
    EXPECT_EQ(Frame(7), 0);
    EXPECT_EQ(time.GetUnscaledDeltaTime(), 0.02);
    EXPECT_NEAR(Frame(7), 0.01, 1e-9);
    EXPECT_EQ(time.GetUnscaledDeltaTime(), 0.02);
    EXPECT_NEAR(Frame(0.01), 0.005, 1e-9);
    EXPECT_NEAR(time.GetUnscaledDeltaTime(), 0.01, 1e-9);
    EXPECT_EQ(time.GetUnscaledTime(), time.GetRealtimeSinceStartup());
    EXPECT_NEAR(time.GetTimeSinceLevelLoad(), 0.015, 1e-9);
}

TEST_F(TimeTest, CaptureRateAndManualTimeIgnoreTheClock) {
    time.SetCaptureFrameRate(25);
    EXPECT_NEAR(Frame(2), 0.04, 1e-12);
    EXPECT_NEAR(Frame(0), 0.04, 1e-12);
    time.SetCaptureFrameRate(0);
    EXPECT_NEAR(Frame(0.01), 0.01, 1e-9);
    time.SetManualTime(true);
    const int frames = time.GetFrameCount();
    EXPECT_EQ(Frame(1), 0);
    EXPECT_EQ(time.GetFrameCount(), frames + 1);
}

TEST_F(TimeTest, TimeScaleIsBetween0And100) {
    for (float scale : {100.5f, -0.1f, NAN}) time.SetTimeScale(scale);
    EXPECT_EQ(time.GetTimeScale(), 1);
    EXPECT_EQ(TakeReports(),
              std::vector<std::string>(3, "Time.timeScale is out of range. Needs to be between 0 and 100."));
    time.SetTimeScale(100);
    EXPECT_EQ(time.GetTimeScale(), 100);
}

TEST_F(TimeTest, StoredValuesAreBroughtIntoTheirRanges) {
    struct Case {
        float fixedStep, maximumStep, scale, expectedFixedStep, expectedStep;
    };
    for (auto [fixedStep, maximumStep, scale, expectedFixedStep, expectedStep] : {Case{0, 0.01f, 1, 0.0001f, 0.01f},
                                                                                  {0.02f, 0.01f, 1, 0.02f, 0.02f},
                                                                                  {99, 0.1f, 1, 10, 10},
                                                                                  {0.02f, 0.1f, 2, 0.02f, 0.2f},
                                                                                  {0.02f, 0.1f, 1e30f, 0.02f, 0.1f}}) {
        auto& loaded = Load<TimeManager>(ManagerSlot::TimeManager, Words({fixedStep, maximumStep, scale}));
        EXPECT_EQ(loaded.GetFixedDeltaTime(), expectedFixedStep);
        loaded.Update();
        loaded.Update();
        machine.time += 1000;
        loaded.Update();
        EXPECT_NEAR(loaded.GetDeltaTime(), expectedStep, 1e-6);
    }
}
