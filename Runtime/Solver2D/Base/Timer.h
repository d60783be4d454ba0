#pragma once
#include "Runtime/Core/Time.h"

namespace Solver2D {

/// A stopwatch that runs from its construction.
class Timer {
public:
    void Reset() { m_Start = GetTicks(); }
    float GetMilliseconds() const { return float(1000 * TicksToSeconds(GetTicks() - m_Start)); }

private:
    uint64_t m_Start = GetTicks();
};

} // namespace Solver2D
