#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <cmath>

/// Game time, in seconds. There are two clocks: one for frames, and one for fixed steps, which follows the first and
/// never overtakes it. The current clock is that of fixed steps while one runs, else that of frames.
class TimeManager : public GlobalGameManager {
    ENGINE_CLASS(TimeManager, GlobalGameManager, 5)
public:
    TimeManager() { ResetTime(); }

    // The player calls these.
    void Update();                // when a frame begins
    bool StepFixedTime();         // begins the next fixed step; false if none is due
    void ResetTime();             // when the game begins
    void ResetOnNextFrame();      // after a pause, which then doesn't count as game time
    void DidFinishLoadingLevel(); // the time spent on loading doesn't count either

    // These read the current clock.
    double GetTime() const { return m_Now.time; }
    float GetDeltaTime() const { return m_Now.delta; }
    float GetInverseDeltaTime() const { return m_Now.inverseDelta; }
    float GetSmoothDeltaTime() const { return m_Now.smoothDelta; }
    double GetTimeSinceLevelLoad() const { return m_Now.time - m_LevelLoadTime; }
    bool IsInFixedStep() const { return m_IsInFixedStep; }

    double GetFixedTime() const { return m_Fixed.time; } // when the last fixed step ran
    /// Subtracted as doubles: after hours, floats would be too coarse.
    float GetTimeSinceFixedStep() const { return float(m_Now.time - m_Fixed.time); }
    float GetFixedDeltaTime() const { return m_Fixed.delta; }
    int GetFrameCount() const { return m_FrameCount; }

    float GetTimeScale() const { return m_TimeScale; }
    bool StandsStill() const { return std::abs(m_TimeScale) < 1e-6f; } // as in a pause
    void SetTimeScale(float scale); // 0 to 100; anything else is reported and ignored

    // Real time since the game began, when this frame began and at this moment.
    double GetUnscaledTime() const { return m_UnscaledTime; }
    double GetUnscaledDeltaTime() const { return m_UnscaledDeltaTime; }
    double GetRealtimeSinceStartup() const;

    /// For recordings: each frame advances time as if the game ran at exactly this rate. 0 turns it off.
    void SetCaptureFrameRate(int framesPerSecond) { m_CaptureFrameRate = framesPerSecond; }
    void SetManualTime(bool manual) { m_IsManualTime = manual; } // while set, frames are counted but time stands still

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    struct Clock {
        double time = 0;
        float delta = 0, smoothDelta = 0, smoothingWeight = 0, inverseDelta = 0;
        void AdvanceTo(double newTime);
    };
    void SetFrameTime(double time); // sets the frame clock, and makes the real clock continue from there

    Clock m_Frame, m_Fixed = {.delta = 0.02f}, m_Now;
    bool m_IsFirstFrameAfterReset = false, m_IsFirstFrameAfterPause = false, m_IsFirstFixedStepAfterReset = false;
    bool m_IsManualTime = false, m_IsInFixedStep = false;
    int m_FrameCount = 0, m_CaptureFrameRate = 0;
    double m_ZeroTime = 0;       // real time at which the frame clock would have been 0
    double m_RealtimeOrigin = 0; // real time at which the game began
    double m_LevelLoadTime = 0;  // game time at which the level was loaded
    double m_UnscaledTime = 0, m_UnscaledDeltaTime = 0;
    float m_TimeScale = 1;
    float m_MaximumTimestep = 1 / 3.f; // slow frames slow the game down instead of needing more and more fixed steps
};
TimeManager& GetTimeManager();

float CalcInvDeltaTime(float deltaTime); // 1 if deltaTime is too small to divide by
