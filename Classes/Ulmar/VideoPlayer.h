#pragma once
#include "Classes/Ulmar/CMVideoSampling.h"
#include "Platform/Media/Player.h"
#include "Platform/Media/PlayerView.h"

class VideoPlayerDelegate {
public:
    virtual ~VideoPlayerDelegate() = default;
    virtual void OnPlayerReady() = 0;
    virtual void OnPlayerDidFinishPlayingVideo() = 0;
};

using VideoPlayerView = Media::PlayerView;

/// Plays a video into a view or into a texture, for a game's own native code. Main thread only; times are in seconds.
///     player.LoadVideo(path);            // the delegate hears OnPlayerReady
///     player.PlayToTexture();
///     ... player.CurFrameTexture() ...   // every frame
class VideoPlayer {
public:
    VideoPlayer() = default;
    ~VideoPlayer() { UnloadPlayer(); }
    VideoPlayerDelegate* delegate = nullptr;

    static bool CanPlayToTexture(const std::string& url) { return Media::IsFileURL(url); }
    bool LoadVideo(const std::string& url); // false for an empty URL; the rest follows on the main loop's next pass
    void UnloadPlayer();

    bool ReadyToPlay() const { return m_Player != nullptr; }
    App::Size GetVideoSize() const { return m_VideoSize; }
    double GetDurationSeconds() const { return m_Player ? m_Player->GetAsset().duration : 0; }

    // These do nothing and return false until ReadyToPlay.
    bool PlayToView(VideoPlayerView& view) { return Play(&view); }
    bool PlayToTexture() { return Play(nullptr); }
    bool SetAudioVolume(float volume);

    /// The native texture of the first frame that is later than the player's time; 0 when there is none.
    intptr_t CurFrameTexture();

    bool IsPlaying() const { return m_Player && m_Player->IsPlaying(); }
    void Pause();
    void Resume();
    void Rewind() { SeekToTimestamp(0); }
    void SeekTo(float seconds); // to the nearest whole second
    void SeekToTimestamp(double seconds);

private:
    void PrepareAsset(const Media::Asset& asset);
    bool Play(VideoPlayerView* view);
    void PrepareReader();
    void CleanupAssetReader();

    std::shared_ptr<std::string> m_PendingURL; // the URL that is loading; resetting it cancels the load
    std::shared_ptr<Media::Player> m_Player;
    std::unique_ptr<Media::VideoReader> m_Reader;
    CMVideoSampling m_VideoSampling;
    double m_CurTime = 0, m_CurFrameTimestamp = 0;
    App::Size m_VideoSize;
    bool m_HasRouteChanged = false;
};
