#pragma once

/// The full-screen movie that is playing. Through this interface the application controller can stop it without linking
/// the decoders into games that play no movies.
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
