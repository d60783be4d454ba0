#include "Runtime/Serialize/Load/AssetBundleFiles.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ScriptingInterface.h"
#include "Runtime/Serialize/Load/AssetBundleCompatibility.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/WebContainer/DownloadCache.h"
#include "Runtime/WebContainer/WebContainerLoader.h"
#include <cassert>
#include <unordered_set>

/// The names of the first files tell a bundle of assets or scenes from other web containers.
static bool IsAssetBundle(const std::vector<FileStreamEntry>& files) {
    if (files.empty()) return false;
    const std::string& first = files[0].name;
    return first.starts_with("BuildPlayer-") || (files.size() > 1 && files[1].name.starts_with("BuildPlayer-")) ||
           first.starts_with("CustomAssetBundle") || first.starts_with("CAB");
}

/// A bundle's files on disk may be closed while it is loaded, but they keep their redirects.
static bool IsInUse(PersistentManager& manager, const std::string& path) {
    return manager.IsFileOpen(path) || manager.RedirectPath(path) != MakeAbsolutePath(path);
}

static bool OpenBundleFile(PersistentManager& manager, const FileStreamEntry& file, const std::string& folder) {
    if (file.blocks) return manager.LoadFileFromMemory(file.name, file.blocks, file.start, file.end);
    manager.SetPathRedirect(file.name, AppendPathName(folder, file.name));
    return manager.OpenFileForPath(file.name);
}

static AssetBundle* OpenBundle(const std::vector<FileStreamEntry>& files, const std::string& folder,
                               const std::string& bundleName, WebContainerLoader* download, bool check) {
    if (!IsAssetBundle(files)) {
        ReportError("The ulmar3d file is not a valid asset bundle.");
        return nullptr;
    }
    PersistentManager& manager = GetPersistentManager();
    std::vector<std::string> paths;
    {
        AutoLock lock(manager);
        for (const FileStreamEntry& file : files)
            if (IsInUse(manager, file.name)) {
                ReportError("The asset bundle '%s' can't be loaded because another asset bundle with the same files "
                            "are already loaded",
                            bundleName.c_str());
                return nullptr;
            }
        for (const FileStreamEntry& file : files) {
            paths.push_back(file.name);
            if (OpenBundleFile(manager, file, folder)) continue;
            ReportError("The asset bundle '%s' can't be loaded because it was not built with the right version or "
                        "build target.",
                        bundleName.c_str());
            AssetBundle::CloseFiles(paths);
            if (!folder.empty()) DeleteFileOrDirectory(folder); // so that the next request downloads it again
            return nullptr;
        }
    }
    return CreateAssetBundleForFiles(bundleName, std::move(paths), download, check);
}

AssetBundle* GetAssetBundleFromDownload(WebContainerLoader& download, const std::string& url) {
    return download.IsDone() ? ExtractAssetBundle(download, url, true) : nullptr;
}

AssetBundle* ExtractAssetBundle(WebContainerLoader& download, const std::string& bundleName, bool check) {
    const FileStream* stream = download.GetStream();
    if (!stream || download.HasError()) return nullptr;
    if (auto* bundle = DynamicCast<AssetBundle>(InstanceIDMap::Find(download.assetBundleID))) return bundle;
    const std::string folder =
        stream->IsInMemory() ? "" : GetDownloadCache()->GetEntryPath(download.GetURL(), download.GetVersion());
    return OpenBundle(stream->GetEntries(), folder, bundleName, &download, check);
}

AssetBundle* ExtractCachedAssetBundle(const std::string& folder, const std::vector<std::string>& names,
                                      const std::string& bundleName, bool check) {
    std::vector<FileStreamEntry> files;
    for (const std::string& name : names) files.push_back({name, 0, nullptr, 0});
    return OpenBundle(files, folder, bundleName, nullptr, check);
}

/// The bundle is one of the first two objects in its file. Null if neither is one.
static AssetBundle* FindBundleObject(const std::string& path) {
    PersistentManager& manager = GetPersistentManager();
    for (int32_t localID : {1, 2})
        if (manager.ClassIDForLocal(path, localID) == AssetBundle::kClassID)
            return PPtr<AssetBundle>(manager.InstanceIDForLocal(path, localID));
    return nullptr;
}

AssetBundle* CreateAssetBundleForFiles(const std::string& bundleName, std::vector<std::string> paths,
                                       WebContainerLoader* download, bool check) {
    assert(!paths.empty());
    AssetBundle* bundle = FindBundleObject(paths.front());
    if (!bundle) { // the compatibility check fails, but callers that skip it can use the files
        bundle = CreateObject<AssetBundle>();
        bundle->m_RuntimeCompatibility = 0;
    }
    bundle->TakeFiles(std::move(paths), download);
    std::string error;
    if (!check || CheckAssetBundleCompatibility(*bundle, bundleName, error)) return bundle;
    ReportError("%s", error.c_str());
    UnloadAssetBundle(*bundle, true);
    return nullptr;
}

/// A script's stored reference loads its object on first use, when the files may be closed already.
static void LoadWhatScriptsReferTo(const std::vector<std::string>& files) {
    if (!IScripting::installed) return;
    std::unordered_set<InstanceID> tried;
    while (true) {
        const size_t triedBefore = tried.size();
        const std::vector<InstanceID> references = IScripting::installed->GetPendingReferences();
        const std::unordered_set<InstanceID> wanted(references.begin(), references.end());
        for (const std::string& path : files)
            for (InstanceID id : GetPersistentManager().GetInstanceIDsOfFile(path))
                if (wanted.contains(id) && tried.insert(id).second) PPtrToObject(id);
        if (tried.size() == triedBefore) return; // else the loaded objects may refer to others
    }
}

/// All loaded objects but script assets, which components of the scene may still need. Prefabs bring components that
/// were added to them at run time.
static std::vector<Object*> CollectObjectsToUnload(const AssetBundle& bundle) {
    std::vector<Object*> objects;
    for (const std::string& path : bundle.GetFiles())
        for (InstanceID id : GetPersistentManager().CollectLoadedObjectsOfFile(path)) {
            Object* object = InstanceIDMap::Find(id);
            if (object == &bundle || object->GetClassID() == KnownClasses::kScriptAsset) continue;
            objects.push_back(object);
            const auto* prefab = DynamicCast<GameObject>(object);
            if (!prefab) continue;
            for (const GameObject::ComponentEntry& entry : prefab->GetComponents())
                objects.push_back(entry.component.Get());
        }
    return objects;
}

void UnloadAssetBundle(AssetBundle& bundle, bool unloadAllLoadedObjects) {
    if (bundle.GetFiles().empty()) return ReportError("Resource file has already been unloaded.");
    PersistentManager& manager = GetPersistentManager();
    if (manager.IsReading())
        return ReportError(
            "An asset bundle can't be unloaded while an object is loaded. Do it in Awake or later, not in "
            "a script's constructor.");
    GetPreloadManager().LockPreloading();
    const std::vector<std::string> files = bundle.GetFiles(); // a copy: callbacks may unload the bundle too
    if (unloadAllLoadedObjects)
        DeleteObjectsUnlocked(CollectObjectsToUnload(bundle));
    else
        LoadWhatScriptsReferTo(files);
    for (const std::string& path : files) manager.ForgetFileInstanceIDs(path);
    UnloadObjectByInstanceID(bundle.GetInstanceID());
    GetPreloadManager().UnlockPreloading();
}
