#pragma once

/// The full-screen movie, as the application controller knows it. A game that plays none links no decoders.
class CurrentMovie {
public:
    virtual void Stop() = 0;
    static inline CurrentMovie* playing = nullptr;

protected:
    ~CurrentMovie() = default;
};

inline void StopCurrentMovie() {
    if (CurrentMovie::playing) CurrentMovie::playing->Stop();
}
