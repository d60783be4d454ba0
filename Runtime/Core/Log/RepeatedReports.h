#pragma once
#include <cstdint>

// An error that comes with every frame must not fill the disk. It is printed once, and then only counted.

/// How often this report has been made, this time included. Any thread may ask; nothing is allocated. One that has not
/// come for long may be forgotten, and counts from 1 again.
uint32_t CountReport(const char* message, int mode, const char* file, int line);
void ForgetReportCounts(); // when the engine ends

constexpr bool IsPowerOfTen(uint32_t count) {
    while (count % 10 == 0 && count) count /= 10;
    return count == 1;
}
