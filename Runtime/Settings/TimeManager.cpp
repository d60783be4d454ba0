#include "Runtime/Settings/TimeManager.h"
#include "Platform/App/Clock.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <cmath>

constexpr double kSmallestStep = 0.00001;       // in seconds; every frame advances time
constexpr double kStepAfterInterruption = 0.02; // in seconds, for frames whose length is unknown

template <class Kind> void TimeManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Fixed.delta, "Fixed Timestep");
    transfer.Transfer(m_MaximumTimestep, "Maximum Allowed Timestep");
    transfer.Transfer(m_TimeScale, "m_TimeScale");
}
IMPLEMENT_TRANSFER(TimeManager)

TimeManager& GetTimeManager() { return *GetManagerInSlot<TimeManager>(ManagerSlot::TimeManager); }

float CalcInvDeltaTime(float deltaTime) { return deltaTime > 0.00001f ? 1 / deltaTime : 1; }

void TimeManager::Clock::AdvanceTo(double newTime) {
    delta = float(newTime - time);
    time = newTime;
    inverseDelta = CalcInvDeltaTime(delta);
    constexpr float kNewest = 0.2f; // share of the newest frame in the exponential moving average
    smoothingWeight = smoothingWeight * (1 - kNewest) + kNewest; // the first frame gets the full weight
    const float share = kNewest / smoothingWeight;
    smoothDelta = (1 - share) * smoothDelta + share * delta;
}

void TimeManager::SetFrameTime(double time) {
    m_Frame.AdvanceTo(time);
    m_Now = m_Frame;
    m_ZeroTime = App::GetTime() - time;
}

void TimeManager::Update() {
    ++m_FrameCount;
    if (m_IsManualTime) return;
    const double scale = m_TimeScale;
    if (m_CaptureFrameRate >= 1) return SetFrameTime(m_Frame.time + scale / m_CaptureFrameRate);

    const double now = App::GetTime();
    const bool wasInterrupted = m_IsFirstFrameAfterReset || m_IsFirstFrameAfterPause;
    m_UnscaledDeltaTime = wasInterrupted ? kStepAfterInterruption : now - m_RealtimeOrigin - m_UnscaledTime;
    m_UnscaledTime = now - m_RealtimeOrigin;
    if (m_IsFirstFrameAfterReset) {
        m_IsFirstFrameAfterReset = false;
        return;
    }
    if (m_IsFirstFrameAfterPause) {
        m_IsFirstFrameAfterPause = false;
        SetFrameTime(m_Frame.time + scale * kStepAfterInterruption);
        m_Now.smoothingWeight = m_Frame.smoothingWeight = 0;
        return;
    }

    const double gameTime = now - m_ZeroTime, elapsed = gameTime - m_Frame.time;
    if (elapsed > m_MaximumTimestep)
        SetFrameTime(m_Frame.time + m_MaximumTimestep * scale);
    else if (elapsed < kSmallestStep)
        SetFrameTime(m_Frame.time + kSmallestStep * scale);
    else if (std::abs(scale - 1) < 0.000001) { // follows the real clock without drift
        m_Frame.AdvanceTo(gameTime);
        m_Now = m_Frame;
    } else
        SetFrameTime(m_Frame.time + elapsed * scale);
}

bool TimeManager::StepFixedTime() {
    const double next = m_Fixed.time + m_Fixed.delta;
    const bool isDue = next <= m_Frame.time;
    m_IsInFixedStep = isDue || m_IsFirstFixedStepAfterReset;
    if (m_IsInFixedStep) {
        if (!m_IsFirstFixedStepAfterReset) m_Fixed.time = next; // the first step runs at time 0
        m_IsFirstFixedStepAfterReset = false;
    }
    m_Now = m_IsInFixedStep ? m_Fixed : m_Frame;
    return m_IsInFixedStep;
}

void TimeManager::ResetTime() {
    m_Frame = {.delta = float(kStepAfterInterruption), .inverseDelta = 1 / float(kStepAfterInterruption)};
    m_Fixed.time = 0;
    m_Fixed.inverseDelta = 1 / m_Fixed.delta;
    m_Now = m_Frame;
    m_IsFirstFrameAfterReset = m_IsFirstFrameAfterPause = m_IsFirstFixedStepAfterReset = true;
    m_ZeroTime = m_RealtimeOrigin = App::GetTime();
    m_FrameCount = m_CaptureFrameRate = 0;
    m_LevelLoadTime = m_UnscaledTime = m_UnscaledDeltaTime = 0;
}

void TimeManager::ResetOnNextFrame() { m_IsFirstFrameAfterPause = true; }

void TimeManager::DidFinishLoadingLevel() {
    m_LevelLoadTime = m_Frame.time;
    m_UnscaledTime = GetRealtimeSinceStartup(); // the new level's scripts don't wait from before it was loaded
    m_IsFirstFrameAfterReset = m_IsFirstFrameAfterPause = true;
}

double TimeManager::GetRealtimeSinceStartup() const { return App::GetTime() - m_RealtimeOrigin; }

static bool IsTimeScale(float scale) { return scale >= 0 && scale <= 100; }

void TimeManager::SetTimeScale(float scale) {
    if (IsTimeScale(scale))
        m_TimeScale = scale;
    else
        ReportError("Time.timeScale is out of range. Needs to be between 0 and 100.");
}

void TimeManager::CheckConsistency() {
    m_Fixed.delta = std::clamp(m_Fixed.delta, 0.0001f, 10.f);
    m_MaximumTimestep = std::max(m_MaximumTimestep, m_Fixed.delta);
    if (!IsTimeScale(m_TimeScale)) m_TimeScale = 1; // with a huge scale, a frame would never finish its fixed steps
}

void TimeManager::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    m_Fixed.inverseDelta = 1 / m_Fixed.delta;
    m_Fixed.smoothDelta = m_Fixed.delta;
}
