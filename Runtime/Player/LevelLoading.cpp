#include "Runtime/Player/LevelLoading.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/IAudio.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ScriptingInterface.h"
#include "Runtime/Player/LightmapMerging.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/PlayerLoop.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Load/PreloadLevelOperation.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "ScriptCore/StackTrace.h"
#include <malloc.h>

namespace {
int s_LevelIndex = -1;      // -1 means a downloaded level
std::string s_StreamedName; // the name of the downloaded level
constexpr std::string_view kStreamedPrefix = "BuildPlayer-";

/// A downloaded level's file stays open: it is only in memory, and couldn't be opened again.
void CloseLevelFile(const std::string& path) {
    if (!GetPersistentManager().IsMemoryFile(path)) GetPersistentManager().UnloadFile(path);
}

/// Registers all objects before the first wakes: managers wake first, then the others.
void WakeLevel(const std::string& path, LoadedObjectQueue& queue) {
    queue.RegisterAll();
    SetUpLevelManagers(queue);
    CloseLevelFile(path);
    PersistentManager::AwakeQueuedObjects(queue);
}

/// Has the game's global managers apply their settings to a new level.
void ApplyGlobalSettings() {
    if (GameManager* physics = GetManagerInSlot(ManagerSlot::PhysicsManager))
        physics->AwakeAfterLoad(kAwakeFieldsWritten);
    GetDelayedCallManager().Update(kRunAfterLevelLoad);
    GetQualitySettings().ApplySettings();
}

void DestroyLevel() {
    const uint64_t start = GetTicks();
    DestroySceneObjects();
    DestroyLevelManagers();
    GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
    PrintToConsole("UnloadTime: %f ms\n", TicksToSeconds(GetTicks() - start) * 1000);
}

void FreeWhatTheOldLevelUsed() {
    // Otherwise the variables of destroyed scripts would keep their assets until the frame ends.
    if (IScripting::installed && !Script::ScriptCallScope::IsInside()) IScripting::installed->FreeReleasedHalves();
    UnloadUnusedAssets();
    gPlayerLoopCallbacks.emptyTextMeshCache();
    gPlayerLoopCallbacks.collectRenderTextures(0);
    GetGfxDevice().InvalidateState();
    malloc_trim(0); // otherwise the C library keeps the gaps between used blocks, more with each level
}

void UpdateNewRenderers() {
    gPlayerLoopCallbacks.beginParticles();
    gPlayerLoopCallbacks.updateParticleEmitters();
    gPlayerLoopCallbacks.finishParticles();
    gPlayerLoopCallbacks.updateMovedRenderers();
}

void IntegrateMainData(LoadedObjectQueue& queue) {
    DestroyLevelManagers();
    WakeLevel("mainData", queue);
    ApplyGlobalSettings();
}

void IntegrateLoadedLevel(int index, const std::string& path, LoadedObjectQueue& queue) {
    IDevice::Get().HideKeyboard();
    if (IAudio* audio = GetIAudio()) audio->PauseVideoTextures();
    DestroyLevel();
    s_LevelIndex = index;
    if (index < 0) s_StreamedName = path.substr(kStreamedPrefix.size());
    WakeLevel(path, queue);
    FreeWhatTheOldLevelUsed();
    UpdateNewRenderers();
    ApplyGlobalSettings();
    SendMessageToAllActiveGameObjects(kOnLevelWasLoaded(index));
    GetGlobalHookList(GlobalHook::LevelWasLoaded).InvokeAll();
    GetTimeManager().DidFinishLoadingLevel();
}

void IntegrateAdditiveLevel(const std::string& path, LoadedObjectQueue& queue) {
    queue.RegisterAll();
    CloseLevelFile(path);
    PersistentManager::AwakeQueuedObjects(queue);
    MergeLightmaps(queue);
}
} // namespace

void InstallLevelIntegration() {
    gLoadingCallbacks.integrateMainData = IntegrateMainData;
    gLoadingCallbacks.integrateLoadedLevel = IntegrateLoadedLevel;
    gLoadingCallbacks.integrateAdditiveLevel = IntegrateAdditiveLevel;
    gLoadingCallbacks.getRuntimeClassHash = [](ClassID id) { return GetBuildSettings().GetRuntimeClassHash(id); };
}

std::string GetLoadedLevelName() {
    return s_LevelIndex >= 0 ? GetBuildSettings().GetLevelName(s_LevelIndex) : s_StreamedName;
}

bool ResolveLevelPaths(const std::string& name, int index, LevelPaths& paths) {
    paths = {};
    if (index == -1) {
        const std::string streamed = std::string(kStreamedPrefix) + name;
        PersistentManager& files = GetPersistentManager();
        if (files.IsMemoryFile(streamed) || IsFileCreated(files.RedirectPath(streamed))) {
            paths = {streamed, streamed + ".sharedAssets", -1};
            return true;
        }
        index = GetBuildSettings().GetLevelIndexByName(name);
    }
    const std::string level = GetBuildSettings().GetLevelPathName(index);
    if (level.empty() || !IsFileCreated(level)) {
        ReportError("Level '%s' (%d) couldn't be loaded because it has not been added to the build settings.\n"
                    "To add a level to the build settings use the menu File->Build Settings...",
                    name.c_str(), index);
        if (!level.empty()) ReportError("The file '%s' of the level '%s' is missing.", level.c_str(), name.c_str());
        return false;
    }
    paths = {level, "sharedassets" + std::to_string(index) + ".assets", index};
    return true;
}

void PlayerLoadFirstLevel(int index) {
    LoadedObjectQueue none;
    SetUpLevelManagers(none); // default managers, for a level that lacks some
    s_LevelIndex = 0;
    ForgetKeptObjects();
    GetTimeManager().ResetTime();
    UpdateTimeOfDelayedCalls();
    if (LevelPaths paths; index > 0 && ResolveLevelPaths("", index, paths)) {
        const auto& [levelPath, assetPath, levelIndex] = paths;
        CreateLevelLoadOperation(levelPath, assetPath, levelIndex, LevelLoadMode::Single, true).Release();
    } else
        CreateLevelLoadOperation("mainData", "sharedassets0.assets", 0, LevelLoadMode::MainData, true).Release();
    GetPreloadManager().WaitForAllOperations();
    GetTimeManager().ResetTime(); // the first frame doesn't count the time that loading took
    UpdateTimeOfDelayedCalls();
}
