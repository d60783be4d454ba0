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
        int32_t preloadIndex = 0, preloadSize = 0; // range of m_PreloadTable to load first
        PPtr<Object> asset;
        template <class Kind> void Transfer(Kind& transfer);
    };
    /// A script class that the bundle's objects use, with its layout when the bundle was built.
    struct ScriptInfo {
        static constexpr const char* kTypeName = "AssetBundleScriptInfo";
        std::string className, nameSpace, assemblyName;
        uint32_t hash = 0; // see GetScriptLayoutHash
        template <class Kind> void Transfer(Kind& transfer);
    };

    std::vector<PPtr<Object>> m_PreloadTable;
    std::multimap<std::string, AssetInfo> m_Container; // keys are names in lower case
    AssetInfo m_MainAsset;
    std::vector<ScriptInfo> m_ScriptCompatibility;
    std::vector<std::pair<ClassID, uint32_t>> m_ClassCompatibility; // layout hashes; see LoadingCallbacks
    uint32_t m_RuntimeCompatibility = 1;                            // 0 means that no player can use it

    void LoadPreloadRange(const AssetInfo& info) const;
    /// Makes the bundle the owner of these open files, and keeps the download in whose memory they may lie.
    void TakeFiles(std::vector<std::string> paths, WebContainerLoader* download);
    const std::vector<std::string>& GetFiles() const { return m_Files; }
    void ReleaseMainThreadResources() override; // closes its files
    static void CloseFiles(const std::vector<std::string>& paths);

private:
    std::vector<std::string> m_Files;
    WebContainerLoader* m_Download = nullptr;
};

/// Loads the objects that an asset needs first, unless the asset is loaded already. An empty name means the main asset.
void LoadPreloadRange(const AssetBundle& bundle, std::string_view assetName);
Object* AssetBundleLoadMainAsset(const AssetBundle& bundle);
