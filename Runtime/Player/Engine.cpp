#include "Runtime/Player/Engine.h"
#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Core/Log/RepeatedReports.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Player/LevelLoading.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/PlayerLoop.h"
#include "Runtime/Player/PlayerPause.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Threads/JobScheduler.h"
#include <cassert>
#include <utility>

constexpr const char* kBuildRevision = "1";

static ObjectModel* s_Model; // a raw pointer, so that a process that exits early doesn't destroy it
static bool s_HasGraphics;

void InitializeEngine() {
    assert(!s_Model);
    gPlayerLoopCallbacks = {};
    StorePauseState(PauseState::Running);
    s_Model = new ObjectModel(GetPlayerAreas(), ObjectModel::kWithoutInitCallbacks);
    InstallLevelIntegration();
    CreateScreenManager();
    ClassRegistry::RunInitCallbacks();
}

void InitializeEngineGraphics() {
    assert(s_Model);
    if (std::exchange(s_HasGraphics, true)) return;
    PrintToConsole("Initialize engine version: %s (%s)\n", SerializedFileFormat::kEngineVersion, kBuildRevision);
    CreateJobScheduler();
    GetBuiltinResourceTable().FillDefaultResources(); // areas may need them when their graphics start
    ClassRegistry::RunGraphicsInitCallbacks();
    GetGlobalHookList(GlobalHook::GraphicsInitialized).InvokeAll();
}

void CleanupEngine() {
    if (HasGfxDevice()) GetGfxDevice().FinishRendering();
    if (s_Model) {
        gPlayerLoopCallbacks.emptyTextMeshCache();
        DestroyAllObjects([] {
            gPlayerLoopCallbacks.emptyTextMeshCache(); // destroying the scene may have filled it
            gPlayerLoopCallbacks.collectRenderTextures(0);
        });
        DeletePersistentManager(); // it may hold loaded objects that aren't registered yet
        delete std::exchange(s_Model, nullptr);
    }
    if (std::exchange(s_HasGraphics, false)) DestroyJobScheduler();
    if (HasScreenManager()) DestroyScreenManager();
    SetScriptLogCallback(nullptr, false);
    ForgetReportCounts();
    gPlayerLoopCallbacks = {};
    ResetPlayerFrameState();
}
