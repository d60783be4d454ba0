#pragma once
#include "Runtime/Screen/DisplaySurface.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Tests/Support/TestGfxDevice.h"
#include <functional>
#include <string>
#include <utility>
#include <vector>

/// Records the shell's calls to the engine. In this program it implements Runtime/Player/EngineInterface.h instead of
/// the engine.
struct FakeEngine {
    std::vector<std::string> calls;
    int targetFrameRate = 30;
    int highestAPI = -1;
    int samples = 0;
    int targetResolution = 0;
    bool paused = false;
    void (*duringFrame)() = nullptr;
    std::function<void()> duringPause; // what scripts do when they hear of it

    FakeEngine(); // installs surfaces without buffers
    ~FakeEngine();

    std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }
    static FakeEngine* current;
    TestGfxDevice device;
};
