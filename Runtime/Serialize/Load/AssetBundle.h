#pragma once
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/PPtr.h"
#include <map>
#include <string>

class WebContainerLoader;

/// The table of contents of a bundle: files of assets that are delivered together, usually downloaded while the game
/// runs. AssetBundleFiles.h makes bundles available.
class AssetBundle : public NamedObject {
    ENGINE_CLASS(AssetBundle, NamedObject, 142)
public:
    AssetBundle() { SetHideFlags(kDontSave); }
    bool KeepsAssetsLoaded() const override { return false; } // it only lists them

    struct AssetInfo {
        static constexpr const char* kTypeName = "AssetInfo";
        int32_t preloadIndex = 0, preloadSize = 0; // in m_PreloadTable: what is loaded before the asset
        PPtr<Object> asset;
        template <class Kind> void Transfer(Kind& transfer);
    };
    /// A script class that objects of the bundle have, as it was when the bundle was built.
    struct ScriptInfo {
        static constexpr const char* kTypeName = "AssetBundleScriptInfo";
        std::string className, nameSpace, assemblyName;
        uint32_t hash = 0; // see GetScriptLayoutHash
        template <class Kind> void Transfer(Kind& transfer);
    };

    std::vector<PPtr<Object>> m_PreloadTable;
    std::multimap<std::string, AssetInfo> m_Container; // by name in lower case
    AssetInfo m_MainAsset;
    std::vector<ScriptInfo> m_ScriptCompatibility;
    std::vector<std::pair<ClassID, uint32_t>> m_ClassCompatibility; // with LoadingCallbacks::getRuntimeClassHash
    uint32_t m_RuntimeCompatibility = 1;                            // 0: for no player that there is

    void LoadPreloadRange(const AssetInfo& info) const;
    /// The bundle has these files open, and holds on to the download in whose memory they may lie.
    void TakeFiles(std::vector<std::string> paths, WebContainerLoader* download);
    const std::vector<std::string>& GetFiles() const { return m_Files; }
    void ReleaseMainThreadResources() override; // closes them
    static void CloseFiles(const std::vector<std::string>& paths);

private:
    std::vector<std::string> m_Files;
    WebContainerLoader* m_Download = nullptr;
};

/// Unless the asset is there already, loads what must be loaded before it. An empty name means the main asset.
void LoadPreloadRange(const AssetBundle& bundle, std::string_view assetName);
Object* AssetBundleLoadMainAsset(const AssetBundle& bundle);
