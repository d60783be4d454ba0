/*
 * Runs one movie from a deferred start to a single cleanup. The constructor builds the view,
 * registers as the current movie and covers the game; the main loop's next pass loads the asset
 * and shows the view. The end of the movie, a button, a stop and the destructor all lead to
 * Finish, which undoes this.
 */
#include "Classes/Ulmar/MoviePlayerContext.h"
#include "Classes/UlmarAppController.h"
#include "Runtime/Core/Report.h"

MoviePlayerContext::MoviePlayerContext(const std::string& url, const ColorRGBAf& backgroundColor,
                                       MovieControlMode movieControlMode, Media::ScalingMode scalingMode,
                                       bool cancelOnTouch)
    : m_MovieHolderView(
          std::make_shared<MovieHolderView>(GetAppRootView()->GetBounds(), movieControlMode, cancelOnTouch)) {
    // Finishing the old movie sets playing to null, so this has to come before the assignment.
    StopCurrentMovie(); // one movie covers the screen at a time
    playing = this;

    Media::PlayerView& view = m_MovieHolderView->movieView;
    view.backgroundColor = {backgroundColor.r, backgroundColor.g, backgroundColor.b, backgroundColor.a};
    view.scalingMode = scalingMode;
    // Finish may run, and this object may be gone, before the next pass. The expired pointer is
    // therefore checked before this is used.
    App::RunOnMainThread([this, url, pending = std::weak_ptr(m_PendingStart)] {
        if (!pending.expired()) ActuallyStartTheMovie(url);
    });
    // Both buttons rely on the view being shown only after m_MoviePlayer is set.
    m_MovieHolderView->playButton.onTap = [this] { SetPaused(m_MoviePlayer->IsPlaying()); };
    m_MovieHolderView->doneButton.onTap = [this] { MoviePlayBackDidFinish(); };
    GetAppController()->CoverGame(); // last, as a script may stop the movie when it hears of the pause
}

void MoviePlayerContext::ActuallyStartTheMovie(const std::string& url) {
    const Media::Asset asset = Media::LoadAsset(url);
    if (!asset.IsPlayable()) {
        ReportError("The movie %s can't be played: %s.", url.c_str(),
                    asset.error.empty() ? "none of its tracks can be decoded" : asset.error.c_str());
        return Finish();
    }
    m_MoviePlayer = std::make_shared<Media::Player>(asset);
    m_MoviePlayer->onEnd = [this] { MoviePlayBackDidFinish(); };
    App::Observe(App::kAudioRouteChanged, this, [this](auto&) { SetPaused(false); });
    m_MovieHolderView->movieView.SetPlayer(m_MoviePlayer);
    // The root view may have changed size since the constructor read its bounds.
    m_MovieHolderView->SetFrame(GetAppRootView()->GetBounds());
    GetAppRootView()->AddSubview(*m_MovieHolderView);
    SetPaused(false);
}

void MoviePlayerContext::SetPaused(bool paused) {
    paused ? m_MoviePlayer->Pause() : m_MoviePlayer->Play();
    m_MovieHolderView->playButton.title = paused ? "Play" : "Pause";
}

void MoviePlayerContext::MoviePlayBackDidFinish() {
    Finish();
    App::SetStatusBarHidden(IsStatusBarHiddenByBundle());
}

void MoviePlayerContext::Finish() {
    // A second call, such as the destructor's after a stop, ends here.
    if (!m_MovieHolderView) return;
    playing = nullptr;
    App::StopObserving(this);
    m_MovieHolderView->RemoveFromParent();
    m_PendingStart.reset();
    if (m_MoviePlayer) m_MoviePlayer->Pause();
    // Destroyed later, as a callback of the view or of the player may have led here.
    App::RunOnMainThread([view = std::move(m_MovieHolderView), player = std::move(m_MoviePlayer)] {});
    // The fields are cleared by now, so a call that comes back into Finish returns at once.
    if (UlmarAppController* controller = GetAppController()) controller->UncoverGame();
}
