#pragma once
#include <cstdint>

void SleepSeconds(double seconds); // whole microseconds; less than one does not sleep

/// The system's monotonic clock, in nanoseconds.
uint64_t GetTicks();
constexpr uint64_t TicksToNanoseconds(uint64_t ticks) { return ticks; }
constexpr double TicksToSeconds(uint64_t ticks) { return double(ticks) * 1e-9; }
