#pragma once
#include "Runtime/Settings/TimeManager.h"

/// On the clock alone: nothing else hears of it. Times in seconds no longer fit into floats then.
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
