#pragma once
#include "Classes/PlayOptions.h"
#include "Platform/App/MainLoop.h"

/// Carries out the scripted part of the options: touches the screen, and after the given number of frames saves the
/// last one and ends the game.
class Rehearsal {
public:
    explicit Rehearsal(const PlayOptions& options);

    bool HasFailed() const { return m_IsPictureDue; } // the picture that was asked for has not been saved

private:
    void Refresh();
    void MoveFingers() const;

    const PlayOptions& m_Options;
    int m_Frame = 0;
    bool m_IsPictureDue;
    App::DisplayLink m_Link;
};

/// Saves the main window's views, with the last frame that was presented. Returns false if the file can't be written.
bool SavePictureOfScreen(const std::string& pngPath);
