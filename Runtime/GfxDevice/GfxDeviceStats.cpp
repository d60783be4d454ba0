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

void GfxDeviceStats::SetLimits(int32_t p1, int32_t p2, int32_t p3, int32_t p4, int32_t p5, int32_t p6) {
    m_Limits[0] = p1;
    m_Limits[1] = p2;
    if (p4 >= 0) m_Limits[2] = p4;
    if (p3 >= 0) m_Limits[3] = p3;
    if (p5 >= 0) m_Limits[4] = p5;
    if (p6 >= 0) m_Limits[5] = p6;
    m_DerivedSize = p1 * p2 * (m_Limits[2] + std::max(m_Limits[5], 1) * (m_Limits[3] + m_Limits[4]));
}
