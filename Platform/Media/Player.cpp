#include "Platform/Media/Player.h"
#include "Platform/App/Clock.h"
#include "Platform/App/Notifications.h"
#include "Platform/Media/SoundTrack.h"
#include <algorithm>

namespace Media {
constexpr double kSoundLeadSeconds = 0.25; // sound is queued this far ahead, to outlast a slow frame
constexpr double kLargestSoundLag = 0.05;  // seconds; a shorter one isn't noticed

Player::Player(Asset asset) : m_Asset(std::move(asset)), m_Link([this] { Refresh(); }) {
    App::Observe(App::kWillResignActive, this, [this](auto&) { SetHeld(true); });
    App::Observe(App::kDidBecomeActive, this, [this](auto&) { SetHeld(false); });
    if (!m_Asset.hasAudio) return;
    if (auto speaker = openSpeaker()) m_Sound = std::make_unique<SoundTrack>(m_Asset.url, std::move(speaker));
}
Player::~Player() { App::StopObserving(this); }

double Player::GetTime() const {
    if (!m_IsPlaying || m_IsHeld) return m_Time;
    return std::min(m_Time + App::GetTime() - m_ClockAtThatTime, m_Asset.duration);
}

void Player::SetHeld(bool held) {
    if (m_IsPlaying) Seek(GetTime());
    m_IsHeld = held;
}

void Player::Play() {
    if (m_IsPlaying) return;
    m_IsPlaying = true;
    m_ClockAtThatTime = App::GetTime();
}

void Player::Pause() {
    if (!m_IsPlaying) return;
    Seek(GetTime());
    m_IsPlaying = false;
}

void Player::Seek(double seconds) {
    m_Time = seconds > 0 ? std::min(seconds, m_Asset.duration) : 0;
    m_ClockAtThatTime = App::GetTime();
    if (m_Sound) m_Sound->Restart(m_Time);
}

void Player::Refresh() {
    if (!m_IsPlaying || m_IsHeld) return;
    if (const double now = GetTime(); now < m_Asset.duration) {
        if (!m_Sound) return;
        if (now > m_Sound->GetQueuedUntil() + kLargestSoundLag) m_Sound->Restart(now); // the queue had run dry
        return m_Sound->QueueUpTo(now + kSoundLeadSeconds, volume);
    }
    m_Time = m_Asset.duration;
    m_IsPlaying = false;
    if (const std::function<void()> tell = onEnd) tell();
}
} // namespace Media
