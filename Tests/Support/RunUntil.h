#pragma once
#include <chrono>
#include <thread>

/// Calls step until another thread or process has made isReached true. Returns false after so many seconds.
inline bool RunUntil(auto step, auto isReached, double seconds = 60) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    for (step(); !isReached(); step()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
    return true;
}
