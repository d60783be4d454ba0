#pragma once
#include "Runtime/Settings/TimeManager.h"

/// Advances the game's clock by a day, without running frames. Such a time in seconds is no longer exact as a float.
inline void PassADay() {
    constexpr double kDay = 24 * 60 * 60;
    TimeManager& time = GetTimeManager();
    const double end = time.GetTime() + kDay;
    time.SetCaptureFrameRate(3);
    time.SetTimeScale(100);
    while (time.GetTime() < end) {
        time.Update();
        while (time.StepFixedTime()) {}
    }
    time.SetTimeScale(1);
    time.SetCaptureFrameRate(0);
}
