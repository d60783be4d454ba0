#pragma once
#include <cstdint>

// An error that comes with every frame must not fill the disk. It is printed once, and then only counted.

/// Counts this report and returns how often it has been made. Any thread may call it; nothing is allocated. A report
/// that hasn't been made for long may be forgotten, and then counts from 1 again.
uint32_t CountReport(const char* message, int mode, const char* file, int line);
void ForgetReportCounts(); // called when the engine ends

constexpr bool IsPowerOfTen(uint32_t count) {
    while (count % 10 == 0 && count) count /= 10;
    return count == 1;
}
