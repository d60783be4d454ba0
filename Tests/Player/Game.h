#pragma once
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Objects/GameObject.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/Support/TestGfxDevice.h"
#include <functional>

/// A small packed game on the disk. Each level is made by a function, which creates its objects; the first one may also
/// change the game's managers.
struct GameFolder : TemporaryFolder {
    explicit GameFolder(const std::vector<std::function<void()>>& levels);
};

/// Plays such a game. The constructor loads the first level.
class PlayedGame {
public:
    explicit PlayedGame(const std::vector<std::function<void()>>& levels = {[] {}});
    ~PlayedGame();
    void Frame(double seconds = 0.02);
    void LoadLevel(const char* name, bool additive = false); // within the next frame

    App::SteppedMachine machine;
    TestGfxDevice device;

private:
    GameFolder m_Folder;
};
