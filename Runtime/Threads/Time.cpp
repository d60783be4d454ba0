#include "Runtime/Threads/Time.h"
#include <cerrno>
#include <cmath>
#include <ctime>

void SleepSeconds(double seconds) {
    if (!(seconds > 0)) return;
    double whole = std::floor(std::fmin(seconds, 1e9)); // some thirty years
    timespec left = {time_t(whole), long((seconds - whole) * 1e6) * 1000};
    while (nanosleep(&left, &left) != 0 && errno == EINTR) {} // a signal handler ran
}
