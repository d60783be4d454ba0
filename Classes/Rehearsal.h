#pragma once
#include "Classes/PlayOptions.h"
#include "Platform/App/MainLoop.h"

/// Plays as the options say: touches the screen, counts the game's frames, and ends with a picture of the last.
class Rehearsal {
public:
    explicit Rehearsal(const PlayOptions& options);

    bool HasFailed() const { return m_Failed; } // the picture could not be saved

private:
    void Refresh();
    void MoveFingers() const;

    const PlayOptions& m_Options;
    int m_Frame = 0;
    bool m_Failed = false;
    App::DisplayLink m_Link;
};

/// All views of the main window, with the last frame that was presented.
bool SavePictureOfScreen(const std::string& pngPath);
