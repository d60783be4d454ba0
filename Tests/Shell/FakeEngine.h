#pragma once
#include "Runtime/Screen/DisplaySurface.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Tests/Support/TestGfxDevice.h"
#include <string>
#include <utility>
#include <vector>

/// Stands where the engine would, and writes down what the shell asks of it. It takes the place of
/// Runtime/Player/EngineInterface.cpp in this program.
struct FakeEngine {
    std::vector<std::string> calls;
    int targetFrameRate = 30;
    int highestAPI = -1;
    int samples = 0;
    int targetResolution = 0;
    bool paused = false;
    void (*duringFrame)() = nullptr;

    FakeEngine(); // with a screen manager, and surfaces that are only records
    ~FakeEngine();

    std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }
    static FakeEngine* current;
    TestGfxDevice device;
};
