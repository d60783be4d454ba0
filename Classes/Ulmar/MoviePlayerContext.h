#pragma once
#include "Classes/Ulmar/CurrentMovie.h"
#include "Classes/Ulmar/MovieHolderView.h"
#include "Platform/Media/Player.h"
#include "Runtime/Math/Color.h"

/// Plays a movie over the whole game, which is paused meanwhile. The movie appears on the main loop's next pass, and
/// goes at its end, at a touch if that is allowed, when the application resigns active, or with this object.
class MoviePlayerContext final : public CurrentMovie {
public:
    MoviePlayerContext(const std::string& url, const ColorRGBAf& backgroundColor, MovieControlMode movieControlMode,
                       Media::ScalingMode scalingMode, bool cancelOnTouch);
    ~MoviePlayerContext() { Finish(); }

    static bool IsPlaying() { return playing; }

    void Stop() override { Finish(); }
    void Finish();

private:
    void ActuallyStartTheMovie(const std::string& url);
    void SetPaused(bool paused);
    void MoviePlayBackDidFinish();

    std::shared_ptr<void> m_PendingStart = std::make_shared<bool>(); // resetting it cancels the deferred start
    std::shared_ptr<Media::Player> m_MoviePlayer;
    std::shared_ptr<MovieHolderView> m_MovieHolderView; // null once it has finished
};
