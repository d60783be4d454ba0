#pragma once
#include "Platform/App/MainLoop.h"
#include "Platform/Media/Asset.h"
#include <memory>

namespace Media {
class SoundTrack;

/// The clock and the sound of a movie; pictures follow the clock (PlayerView.h, VideoReader.h). It stands still while
/// the application is inactive. Main thread only.
class Player {
public:
    explicit Player(Asset asset);
    ~Player();
    const Asset& GetAsset() const { return m_Asset; }

    void Play();
    void Pause();
    bool IsPlaying() const { return m_IsPlaying; } // also while the application is inactive
    void Seek(double seconds);
    double GetTime() const; // seconds, from 0 to the duration

    float volume = 1;
    std::function<void()> onEnd; // called after it has stopped; may destroy the player

private:
    void SetHeld(bool held);
    void Refresh();

    const Asset m_Asset;
    std::unique_ptr<SoundTrack> m_Sound;
    bool m_IsPlaying = false;
    bool m_IsHeld = false; // the application is inactive
    double m_Time = 0, m_ClockAtThatTime = 0;
    App::DisplayLink m_Link;
};
} // namespace Media
