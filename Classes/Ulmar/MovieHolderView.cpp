/*
 * Stacks a movie view and, depending on the control mode, its buttons; the owner supplies the
 * player and the button actions.
 */
#include "Classes/Ulmar/MovieHolderView.h"
#include "Classes/Ulmar/CurrentMovie.h"

constexpr double kButtonMargin = 8, kButtonWidth = 72, kButtonHeight = 36; // points

// Done starts at 2 * 8 + 72 = 88 points, one margin after the first button, which ends at 80.
MovieHolderView::MovieHolderView(const App::Rect& frame, MovieControlMode controlMode, bool cancelOnTouch)
    : View(frame),
      movieView(frame),
      playButton({kButtonMargin, kButtonMargin, kButtonWidth, kButtonHeight}),
      doneButton({2 * kButtonMargin + kButtonWidth, kButtonMargin, kButtonWidth, kButtonHeight}),
      m_CancelOnTouch(cancelOnTouch) {
    flexible = movieView.flexible = true;
    playButton.title = "Pause";
    doneButton.title = "Done";
    // The movie goes in first, so that the buttons lie above it.
    AddSubview(movieView);
    if (controlMode != MovieControlMode::None) AddSubview(playButton);
    if (controlMode == MovieControlMode::FullScreen) AddSubview(doneButton);
}

void MovieHolderView::TouchesChanged(App::TouchPhase phase, const App::TouchEvent&) {
    if (phase == App::TouchPhase::Ended && m_CancelOnTouch) StopCurrentMovie();
}
