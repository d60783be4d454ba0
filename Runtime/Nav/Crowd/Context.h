#pragma once

namespace Nav {

enum class Timer { NeighbourGrid = 4, Requests = 6 };

/// Measures how long the steps of a crowd's update take, where a derived class does so. The base records nothing.
class Context {
public:
    virtual ~Context() = default;
    virtual void startTimer(Timer) {}
    virtual void stopTimer(Timer) {}
    virtual int accumulatedTime(Timer) const { return -1; }

    void time(Timer timer, auto step) {
        if (areTimersEnabled) startTimer(timer);
        step();
        if (areTimersEnabled) stopTimer(timer);
    }

    bool areTimersEnabled = true;
};

} // namespace Nav
