#pragma once
#include "Packer/GamePacker.h"
#include <memory>

class GLScreen;
namespace App {
class SteppedMachine;
}

/// A game that is packed into a temporary folder and played from there, by the real player on a real device:
///     PackedGame game({{"Quay", [](auto& scene) { AddComponent(Place(scene, "Eye"), "Camera"); }}});
///     game.RunFrames(2);
///     EXPECT_EQ(game.GetPixel(32, 32), 0xFF0000FF); // red, as 0xAABBGGRR
/// No engine class is visible here, so that a test may read as a script does.
class PackedGame {
public:
    struct Options {
        int api = 3; // of OpenGL ES; GameShell.h tells how to choose Metal or a second thread
        int width = 64, height = 64;
        void (*registerScripts)() = nullptr; // an area of the test's own
    };
    explicit PackedGame(const std::vector<LevelSource>& levels) : PackedGame(levels, Options()) {}
    PackedGame(const std::vector<LevelSource>& levels, Options options);
    ~PackedGame();

    void RunFrames(int count = 1, double secondsEach = 0.02);
    void LoadLevel(const char* name, bool additive = false); // takes a frame

    uint32_t GetPixel(int x, int y); // from the lower left corner
    GLScreen& GetScreen();           // all pixels, and SavePNG to look at them
    App::SteppedMachine& GetMachine();

private:
    struct Running;
    std::unique_ptr<Running> m_Running;
};
