#pragma once
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Objects/GameObject.h"
#include "Tests/Support/TestGfxDevice.h"
#include <functional>

/// A small game on the disk, as the player finds it. Each level is made by a function, which creates its objects; the
/// first one may change the game's managers too.
class GameFolder {
public:
    explicit GameFolder(const std::vector<std::function<void()>>& levels);
    ~GameFolder();
    const std::string path;
};

/// That game, played: its first level is there, and Frame runs one frame of a fiftieth of a second.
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
