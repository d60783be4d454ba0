#include "Platform/Media/Player.h"
#include "Platform/App/Clock.h"
#include "Platform/Media/SoundTrack.h"
#include <algorithm>

namespace Media {
constexpr double kSoundLeadSeconds = 0.25; // the queue outlasts a slow frame

Player::Player(Asset asset) : m_Asset(std::move(asset)), m_Link([this] { Refresh(); }) {
    if (!m_Asset.hasAudio) return;
    if (auto speaker = openSpeaker()) m_Sound = std::make_unique<SoundTrack>(m_Asset.url, std::move(speaker));
}
Player::~Player() = default;

double Player::GetTime() const {
    return m_IsPlaying ? std::min(m_Time + App::GetTime() - m_ClockAtThatTime, m_Asset.duration) : m_Time;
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
    if (!m_IsPlaying) return;
    if (GetTime() < m_Asset.duration) {
        if (m_Sound) m_Sound->QueueUpTo(GetTime() + kSoundLeadSeconds, volume);
        return;
    }
    m_Time = m_Asset.duration;
    m_IsPlaying = false;
    if (const std::function<void()> tell = onEnd) tell();
}
} // namespace Media
