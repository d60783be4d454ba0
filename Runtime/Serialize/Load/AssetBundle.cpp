#include "Runtime/Serialize/Load/AssetBundle.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Transfer/Transfer.h"
#include "Runtime/WebContainer/WebContainerLoader.h"
#include <utility>

template <class Kind> void AssetBundle::AssetInfo::Transfer(Kind& transfer) {
    transfer.Transfer(preloadIndex, "preloadIndex");
    transfer.Transfer(preloadSize, "preloadSize");
    transfer.Transfer(asset, "asset");
}

template <class Kind> void AssetBundle::ScriptInfo::Transfer(Kind& transfer) {
    transfer.Transfer(className, "className");
    transfer.Transfer(nameSpace, "nameSpace");
    transfer.Transfer(assemblyName, "assemblyName");
    transfer.Transfer(hash, "hash");
}

template <class Kind> void AssetBundle::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_PreloadTable, "m_PreloadTable");
    transfer.Transfer(m_Container, "m_Container");
    transfer.Transfer(m_MainAsset, "m_MainAsset");
    transfer.Transfer(m_ScriptCompatibility, "m_ScriptCompatibility");
    transfer.Transfer(m_ClassCompatibility, "m_ClassCompatibility");
    transfer.Transfer(m_RuntimeCompatibility, "m_RuntimeCompatibility");
}
IMPLEMENT_TRANSFER(AssetBundle)

// ---- files

void AssetBundle::TakeFiles(std::vector<std::string> paths, WebContainerLoader* download) {
    m_Files = std::move(paths);
    m_Download = download;
    if (!download) return;
    download->Retain();
    download->assetBundleID = GetInstanceID();
}

void AssetBundle::ReleaseMainThreadResources() {
    CloseFiles(std::exchange(m_Files, {}));
    if (m_Download) std::exchange(m_Download, nullptr)->Release(); // only now, since the files were reading its memory
}

void AssetBundle::CloseFiles(const std::vector<std::string>& paths) {
    if (paths.empty() || !ObjectLoader::installed) return;
    PersistentManager& manager = GetPersistentManager();
    InstanceIDMap::Unlock unlock; // lock order: the files' lock before the map's
    AutoLock lock(manager);
    for (const std::string& path : paths) {
        manager.UnloadFile(path);
        manager.SetPathRedirect(path, {});
    }
}

// ---- assets

void AssetBundle::LoadPreloadRange(const AssetInfo& info) const {
    const int64_t end = std::min(int64_t(info.preloadIndex) + info.preloadSize, int64_t(m_PreloadTable.size()));
    for (int64_t i = std::max(info.preloadIndex, 0); i < end; ++i)
        PPtrToObject(m_PreloadTable[size_t(i)].GetInstanceID());
}

void LoadPreloadRange(const AssetBundle& bundle, std::string_view assetName) {
    const AssetBundle::AssetInfo* info = &bundle.m_MainAsset;
    if (!assetName.empty()) {
        auto found = bundle.m_Container.find(std::string(assetName));
        if (found == bundle.m_Container.end()) return;
        info = &found->second;
    }
    if (!InstanceIDMap::Find(info->asset.GetInstanceID())) bundle.LoadPreloadRange(*info);
}

Object* AssetBundleLoadMainAsset(const AssetBundle& bundle) {
    LoadPreloadRange(bundle, {});
    return bundle.m_MainAsset.asset;
}
