#include "Platform/App/Machine.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/PlayerLoop.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Tests/Support/TestGfxDevice.h"
#include <benchmark/benchmark.h>

/// The cost of the frame loop itself: a game without objects, on a device that draws nothing.
static void EmptyFrame(benchmark::State& state) {
    App::Machine machine;
    TestGfxDevice device;
    device.isRecording = false;
    CreatePathNamePersistentManager();
    {
        ObjectModel model(GetPlayerAreas());
        CreateScreenManager();
        PlayerLoadGlobalManagers("");
        for (auto _ : state) PlayerLoop();
        DestroyScreenManager();
        DeletePreloadManager();
        DeletePersistentManager();
    }
}
BENCHMARK(EmptyFrame);
