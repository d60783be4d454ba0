#include "Runtime/Serialize/Load/PreloadLevelOperation.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Load/PreloadData.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"

static constexpr float kProgressOfReading = 0.9f; // the rest is the main thread's part

PreloadLevelOperation& CreateLevelLoadOperation(const std::string& levelPath, const std::string& assetPath,
                                                int levelIndex, LevelLoadMode mode, bool isSynchronous) {
    auto* operation = new PreloadLevelOperation(levelPath, assetPath, levelIndex, mode, isSynchronous);
    GetPreloadManager().AddOperation(*operation);
    return *operation;
}

static std::vector<InstanceID> ListPreloadAssets(const std::string& assetPath) {
    std::vector<InstanceID> ids;
    if (assetPath.empty()) return ids;
    PersistentManager& files = GetPersistentManager();
    AutoLock filesLock(files); // lock order: before the map's. Both together keep the object alive.
    InstanceIDMap::Lock mapLock;
    if (auto* data = DynamicCast<PreloadData>(PPtrToObject(files.InstanceIDForLocal(assetPath, 1))))
        for (const PPtr<Object>& asset : data->m_Assets) ids.push_back(asset.GetInstanceID());
    return ids;
}

/// Global managers never come from a level. An additive level brings no managers but its lightmap settings, which are
/// merged with those of the scene.
static bool IsLoadedWithLevel(ClassID id, LevelLoadMode mode) {
    if (ClassRegistry::IsDerivedFrom(id, GlobalGameManager::kClassID)) return false;
    return mode != LevelLoadMode::Additive || id == KnownClasses::kLightmapSettings ||
           !ClassRegistry::IsDerivedFrom(id, LevelGameManager::kClassID);
}

static std::vector<int32_t> ListLevelObjects(const std::string& levelPath, LevelLoadMode mode) {
    std::vector<int32_t> localIDs;
    if (levelPath.empty()) return localIDs;
    PersistentManager& files = GetPersistentManager();
    AutoLock lock(files);
    SerializedFile* file = files.OpenFileForPath(levelPath);
    if (!file) {
        if (!IsFileCreated(files.RedirectPath(levelPath))) // a damaged file was reported when it was opened
            ReportError("The level '%s' is empty, because its file is missing. If an asset bundle brought it, unload "
                        "that after the level has been loaded.",
                        levelPath.c_str());
        return localIDs;
    }
    for (int32_t localID : file->GetAllFileIDs())
        if (IsLoadedWithLevel(file->GetClassID(localID), mode)) localIDs.push_back(localID);
    return localIDs;
}

void PreloadLevelOperation::RunOnLoadingThread() {
    gLoadingCallbacks.beginLoading();
    PersistentManager& files = GetPersistentManager();
    const std::vector<InstanceID> assets = ListPreloadAssets(m_AssetPath);
    const std::vector<int32_t> levelObjects = ListLevelObjects(m_LevelPath, m_Mode);
    LoadProgress progress{&m_Progress, kProgressOfReading, float(assets.size() + levelObjects.size())};

    files.ReadListedObjectsThreaded(assets, progress);
    if (!m_LevelPath.empty()) files.ReadFileObjectsThreaded(m_AssetPath, progress);
    files.WaitForIntegration(); // so that the level's objects find their assets awake
    if (!m_LevelPath.empty()) files.ReadLevelObjectsThreaded(m_LevelPath, levelObjects, m_Queue, progress);
    files.WaitForIntegration(); // for assets that were loaded by the level's objects
    gLoadingCallbacks.finishProceduralTextures(progress);
    m_Progress = kProgressOfReading;
    if (m_LevelPath.empty()) Finish();
}

void PreloadLevelOperation::FinishOnMainThread() {
    gLoadingCallbacks.flushPendingUploads();
    switch (m_Mode) {
    case LevelLoadMode::Single: gLoadingCallbacks.integrateLoadedLevel(m_LevelIndex, m_LevelPath, m_Queue); break;
    case LevelLoadMode::Additive: gLoadingCallbacks.integrateAdditiveLevel(m_LevelPath, m_Queue); break;
    case LevelLoadMode::MainData: gLoadingCallbacks.integrateMainData(m_Queue); break;
    }
    m_Queue.Clear();
    Finish();
}

void PreloadLevelOperation::Finish() {
    m_Progress = 1;
    m_IsDone = true;
}
