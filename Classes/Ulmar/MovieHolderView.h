#pragma once
#include "Platform/App/Input/Controls.h"
#include "Platform/Media/PlayerView.h"

enum class MovieControlMode : int64_t {
    None,
    Embedded,   // a button that pauses and resumes
    FullScreen, // the same, and a button that ends the movie
};

/// Covers the game's view with a movie and its controls, and keeps every touch from the game.
class MovieHolderView : public App::View {
public:
    MovieHolderView(const App::Rect& frame, MovieControlMode controlMode, bool cancelOnTouch);

    Media::PlayerView movieView;
    App::Button playButton, doneButton;

    void TouchesChanged(App::TouchPhase phase, const App::TouchEvent& event) override;

private:
    const bool m_CancelOnTouch;
};
