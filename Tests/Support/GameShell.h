#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class DisplayConnection;
class PackedGame;
class UlmarAppController;

// A PackedGame whose `api` is kOnMetal, or has kOnTwoThreads added, plays in the real shell and has no GLScreen.
constexpr int kOnMetal = 4, kOnTwoThreads = 10;

/// The real shell around a packed game, on the current SteppedMachine: the only way to Metal and to a second thread.
/// Starting it plays two frames. At its end the game quits and the device goes, so that another may follow.
class GameShell {
public:
    GameShell(const std::string& folder, int api, bool threaded);
    ~GameShell();

    void RunFrame(); // even if none is due

private:
    std::unique_ptr<UlmarAppController> m_Controller;
};

// The lowest row first.
std::vector<uint32_t> GetShownPixels(DisplayConnection& display);
std::vector<uint32_t> GetShownPixels(PackedGame& game); // in the shell or not
