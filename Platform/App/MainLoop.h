#pragma once
#include <functional>

namespace App {
/// Runs the work on the main thread, on a later pass of its loop: never inside this call. Any thread may call.
void RunOnMainThread(std::function<void()> work, double delaySeconds = 0);

/// Calls a function of the main thread at every refresh of the screen, or at every second, third...
class DisplayLink {
public:
    explicit DisplayLink(std::function<void()> tick);
    ~DisplayLink();
    DisplayLink(const DisplayLink&) = delete;
    DisplayLink& operator=(const DisplayLink&) = delete;

    bool paused = false; // skips ticks, but goes on counting refreshes
    int frameInterval = 1;

private:
    friend void RefreshScreens();
    std::function<void()> m_Tick;
    int m_Refreshes = 0;
};

// The steps of the loop, called by machines.
constexpr double kRefreshInterval = 1.0 / 60;
void RefreshScreens(); // ticks the display links that are due
void RunDueWork();     // runs due work that was requested before this call
void ForgetMainThreadWork();
} // namespace App
