/*
 * Loads a video on the main loop's next pass, then plays it into a view or hands out its frames as
 * textures. Loading makes the player and tells the delegate; playing to a texture adds a reader
 * over the same file. The player is the clock: CurFrameTexture compares its time with that of the
 * last frame and moves the reader on when needed. Seeking moves both, and unloading clears all of
 * it.
 */
#include "Classes/Ulmar/VideoPlayer.h"
#include "Platform/App/Notifications.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include <cassert>
#include <cmath>
#include <utility>

static void ReportErrorWithString(const std::string& text, const char* category) {
    PrintToConsole("[%s]Error: %s\n", category, text.c_str());
}

static void ReportFailedOpen(const std::string& url, const std::string& reason, const char* category) {
    ReportErrorWithString(url + " can't be opened", category);
    PrintToConsole("%s\n", reason.c_str());
}

bool VideoPlayer::LoadVideo(const std::string& url) {
    assert(IsMainThread());
    if (url.empty()) return false;
    // A second call replaces this string, so the first load finds its weak pointer expired and
    // only the latest URL is opened. Unloading or destroying the player cancels the load the same
    // way.
    m_PendingURL = std::make_shared<std::string>(url);
    App::RunOnMainThread([this, pending = std::weak_ptr(m_PendingURL)] {
        if (const auto wanted = pending.lock()) PrepareAsset(Media::LoadAsset(*wanted));
    });
    return true;
}

void VideoPlayer::PrepareAsset(const Media::Asset& asset) {
    if (!asset.error.empty()) return ReportFailedOpen(asset.url, asset.error, "prepareAsset");
    if (!asset.IsPlayable()) return ReportErrorWithString("Item cannot be played", "prepareAsset");

    // Comes after the checks, so a video that fails to open leaves the earlier one in place.
    UnloadPlayer();
    m_Player = std::make_shared<Media::Player>(asset);
    m_Player->onEnd = [this] {
        if (delegate) delegate->OnPlayerDidFinishPlayingVideo();
    };
    App::Observe(App::kAudioRouteChanged, this, [this](auto&) { m_HasRouteChanged = true; });
    m_VideoSize = {double(asset.width), double(asset.height)};
    // Comes last, as the delegate may start playing at once and needs the player and the size.
    if (delegate) delegate->OnPlayerReady();
}

void VideoPlayer::CleanupAssetReader() {
    ReleaseVideoSampling(m_VideoSampling);
    m_Reader.reset();
}

void VideoPlayer::UnloadPlayer() {
    App::StopObserving(this);
    CleanupAssetReader();
    m_PendingURL.reset();
    m_Player.reset();
    m_VideoSize = {};
    m_CurTime = m_CurFrameTimestamp = 0;
    m_HasRouteChanged = false;
}

bool VideoPlayer::Play(VideoPlayerView* view) {
    if (!m_Player) return false;
    if (view)
        view->SetPlayer(m_Player);
    else
        PrepareReader();
    m_CurFrameTimestamp = 0;
    m_Player->Play();
    return true;
}

void VideoPlayer::PrepareReader() {
    CleanupAssetReader();
    const std::string& url = m_Player->GetAsset().url;
    // On this and the failures below m_Reader stays null. Play still starts the player, and
    // CurFrameTexture returns 0.
    if (!CanPlayToTexture(url)) return ReportErrorWithString("non-file url. no video to texture.", "prepareReader");
    auto reader = std::make_unique<Media::VideoReader>(url);
    if (!reader->GetOpenError().empty()) return ReportFailedOpen(url, reader->GetOpenError(), "prepareReader");
    if (!reader->HasTrack()) return ReportErrorWithString("canAddOutput returned false", "prepareReader");
    m_Reader = std::move(reader);
    InitVideoSampling(m_VideoSampling);
}

intptr_t VideoPlayer::CurFrameTexture() {
    if (!m_Reader) return 0;
    if (std::exchange(m_HasRouteChanged, false)) m_Player->Play(); // the system pauses it when headphones are unplugged

    const double time = m_Player->GetTime();
    const bool hasTimeMoved = std::exchange(m_CurTime, time) != time;
    // If the last frame is stamped 0.50 and the time has moved to 0.48, that frame is still ahead
    // and its texture is given again. At 0.52 the next one is read.
    if (!hasTimeMoved || !m_Reader->IsReading() || m_CurFrameTimestamp > time)
        return GetLastSampledVideoTexture(m_VideoSampling);

    const Media::SampleBuffer buffer = m_Reader->CopyNextSampleBuffer(time);
    if (!buffer.image) {
        ReleaseVideoSampling(m_VideoSampling);
        return 0;
    }
    m_CurFrameTimestamp = buffer.presentationTime;
    if (!m_VideoSampling.cvTextureCache) InitVideoSampling(m_VideoSampling); // the video had ended, and was rewound
    int width, height;
    const intptr_t texture = SampleVideoBuffer(m_VideoSampling, buffer, width, height);
    m_VideoSize = {double(width), double(height)};
    return texture;
}

void VideoPlayer::Pause() {
    // Otherwise a route change noted earlier would make the next CurFrameTexture resume the
    // player.
    m_HasRouteChanged = false;
    if (m_Player) m_Player->Pause();
}

void VideoPlayer::Resume() {
    if (m_Player) m_Player->Play();
}

// 2.4 goes to 2, and a half goes away from zero, so 2.5 goes to 3.
void VideoPlayer::SeekTo(float seconds) { SeekToTimestamp(std::round(seconds)); }

void VideoPlayer::SeekToTimestamp(double seconds) {
    if (!m_Player) return;
    m_Player->Seek(seconds);
    // Takes the time the player reports, not the argument, so that the reader follows the player.
    // A stamp equal to the time is not later than it, so CurFrameTexture reads a new frame.
    m_CurFrameTimestamp = m_Player->GetTime();
    m_CurTime = NAN; // differs from every time, so that the next request takes a frame
    if (m_Reader) m_Reader->Seek(m_CurFrameTimestamp);
}

bool VideoPlayer::SetAudioVolume(float volume) {
    if (m_Player) m_Player->volume = volume;
    // False means that there was no player, and that the volume was not kept for a later one.
    return ReadyToPlay();
}
