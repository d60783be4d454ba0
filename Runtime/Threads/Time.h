#pragma once
#include <cstdint>

void SleepSeconds(double seconds); // whole microseconds; less than one does not sleep

/// The system's clock counts nanoseconds.
constexpr uint64_t TicksToNanoseconds(uint64_t ticks) { return ticks; }
