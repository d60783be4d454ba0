#include "Runtime/Bindings/Player/BindPlayer.h"
#include "Runtime/Player/LevelLoading.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Serialize/Load/PreloadLevelOperation.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "ScriptApi/Object/AsyncOperation.h"

using Script::String;

static Script::Ref<UlmarEngine::AsyncOperation> LoadLevelAsync(const String& name, int32_t index, bool additive,
                                                               bool mustCompleteNextFrame) {
    LevelPaths paths;
    if (!ResolveLevelPaths(name.Utf8(), index, paths)) return nullptr;
    AsyncOperation& operation =
        CreateLevelLoadOperation(paths.level, paths.assets, paths.index,
                                 additive ? LevelLoadMode::Additive : LevelLoadMode::Single, mustCompleteNextFrame);
    return Script::New<UlmarEngine::AsyncOperation>(&operation);
}

static void BindPlayerNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Application::get_loadedLevelName", +[] { return String(GetLoadedLevelName()); });
    binder.Bind(
        "UlmarEngine.Application::get_isLoadingLevel", +[] { return GetPreloadManager().IsLoadingOrQueued(); });
    binder.Bind("UlmarEngine.Application::LoadLevelAsync", LoadLevelAsync);
    binder.Bind(
        "UlmarEngine.Debug::get_isDebugBuild", +[] { return GetBuildSettings().isDebugBuild; });
}

void BindPlayer() { BindNatives(BindPlayerNatives); }
