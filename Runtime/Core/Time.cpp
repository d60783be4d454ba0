#include "Runtime/Core/Time.h"
#include <cerrno>
#include <cmath>
#include <ctime>

void SleepSeconds(double seconds) {
    if (!(seconds > 0)) return;
    seconds = std::fmin(seconds, 1e9); // some thirty years; more could overflow time_t
    double whole = std::floor(seconds);
    timespec left = {time_t(whole), long((seconds - whole) * 1e6) * 1000};
    while (nanosleep(&left, &left) != 0 && errno == EINTR) {} // a signal handler ran
}

uint64_t GetTicks() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return uint64_t(now.tv_sec) * 1'000'000'000 + uint64_t(now.tv_nsec);
}
