#pragma once
#include "Runtime/Objects/Managers/GameManager.h"

/// Game time, in seconds. It has two clocks: that of the frame, and that of the fixed steps, which follows and never
/// overtakes it. "Now" is the fixed clock's while a fixed step runs, and the frame's otherwise.
class TimeManager : public GlobalGameManager {
    ENGINE_CLASS(TimeManager, GlobalGameManager, 5)
public:
    TimeManager() { ResetTime(); }

    // The player's side.
    void Update();                // a frame begins
    bool StepFixedTime();         // to the next fixed step; false when none is due
    void ResetTime();             // the game begins
    void ResetOnNextFrame();      // after a pause: the time that it took doesn't count
    void DidFinishLoadingLevel(); // nor does that of loading

    // Now.
    double GetTime() const { return m_Now.time; }
    float GetDeltaTime() const { return m_Now.delta; }
    float GetInverseDeltaTime() const { return m_Now.inverseDelta; }
    float GetSmoothDeltaTime() const { return m_Now.smoothDelta; }
    double GetTimeSinceLevelLoad() const { return m_Now.time + m_LevelLoadTime; }
    bool IsInFixedStep() const { return m_IsInFixedStep; }

    double GetFixedTime() const { return m_Fixed.time; } // of the last fixed step
    float GetFixedDeltaTime() const { return m_Fixed.delta; }
    int GetFrameCount() const { return m_FrameCount; }

    float GetTimeScale() const { return m_TimeScale; }
    void SetTimeScale(float scale); // 0 to 100; anything else is an error and changes nothing

    // Real time since the game began: as of this frame, and of this very moment.
    double GetUnscaledTime() const { return m_UnscaledTime; }
    double GetUnscaledDeltaTime() const { return m_UnscaledDeltaTime; }
    double GetRealtimeSinceStartup() const;

    /// For recordings: each frame takes as long as it would at this rate, however long it really took. 0 for off.
    void SetCaptureFrameRate(int framesPerSecond) { m_CaptureFrameRate = framesPerSecond; }
    void SetManualTime(bool manual) { m_IsManualTime = manual; } // frames are counted, time stands still

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    struct Clock {
        double time = 0;
        float delta = 0, smoothDelta = 0, smoothingWeight = 0, inverseDelta = 0;
        void AdvanceTo(double newTime);
    };
    void SetFrameTime(double time); // real time that passed beyond it is forgotten

    Clock m_Frame, m_Fixed = {.delta = 0.02f}, m_Now;
    bool m_IsFirstFrameAfterReset = false, m_IsFirstFrameAfterPause = false, m_IsFirstFixedStepAfterReset = false;
    bool m_IsManualTime = false, m_IsInFixedStep = false;
    int m_FrameCount = 0, m_CaptureFrameRate = 0;
    double m_ZeroTime = 0;       // the real time at which the frame's clock would have shown 0
    double m_RealtimeOrigin = 0; // when the game began
    double m_LevelLoadTime = 0;  // below 0
    double m_UnscaledTime = 0, m_UnscaledDeltaTime = 0;
    float m_TimeScale = 1;
    float m_MaximumTimestep = 1 / 3.f; // a slow frame slows the game down, rather than asking for ever more fixed steps
};
TimeManager& GetTimeManager();

float CalcInvDeltaTime(float deltaTime); // 1 for one that is too small to divide by
