#include "Runtime/GfxDevice/GfxDeviceStats.h"
#include "Runtime/Core/Time.h"
#include <algorithm>

void GfxDeviceStats::Clear() {
    GfxDeviceCounters::operator=({});
    RenderLoopCounters::operator=({});
}
void GfxDeviceStats::ClearTimes() {
    RenderLoopCounters::operator=({});
    renderTime = 0;
}

void GfxDeviceStats::CopyCounters(const GfxDeviceStats& from) {
    GfxDeviceCounters::operator=(from);
    secondTime = from.secondTime;
}
void GfxDeviceStats::CopyTimes(const GfxDeviceStats& from) {
    RenderLoopCounters::operator=(from);
    renderTime = from.renderTime;
}

void GfxDeviceStats::BeginTimer() { m_TimerStart = GetTicks(); }
float GfxDeviceStats::EndTimer() { return float(TicksToSeconds(GetTicks() - m_TimerStart)); }

void GfxDeviceStats::SetLimits(int32_t width, int32_t height, int32_t colorBytesPerSample,
                               int32_t resolvedBytesPerPixel, int32_t depthBytesPerSample, int32_t sampleCount) {
    if (colorBytesPerSample >= 0) m_ColorBytesPerSample = colorBytesPerSample;
    if (resolvedBytesPerPixel >= 0) m_ResolvedBytesPerPixel = resolvedBytesPerPixel;
    if (depthBytesPerSample >= 0) m_DepthBytesPerSample = depthBytesPerSample;
    if (sampleCount >= 0) m_SampleCount = sampleCount;
    const int32_t bytesPerSample = m_ColorBytesPerSample + m_DepthBytesPerSample;
    m_ScreenBytes = width * height * (m_ResolvedBytesPerPixel + std::max(m_SampleCount, 1) * bytesPerSample);
}
