#pragma once
#include "Runtime/Serialize/Load/AssetBundleFiles.h"
#include "Runtime/Serialize/Load/PreloadManagerOperation.h"

/// Creates a bundle from a download in the disk cache, as an operation that scripts can wait for.
class AssetBundleCreateOperation final : public PreloadManagerOperation, public Labeled<MemLabel::Serialization> {
public:
    AssetBundleCreateOperation(std::string folder, std::vector<std::string> names, std::string bundleName)
        : m_Folder(std::move(folder)),
          m_Names(std::move(names)),
          m_BundleName(std::move(bundleName)) {}

    bool IsDone() override { return m_IsDone; }
    float GetProgress() override { return m_IsDone; }
    void RunOnLoadingThread() override {}
    bool NeedsMainThreadStep() override { return true; }
    void FinishOnMainThread() override {
        m_Bundle = ExtractCachedAssetBundle(m_Folder, m_Names, m_BundleName, m_IsChecked);
        m_IsDone = true;
    }
    AssetBundle* GetAssetBundle() const { return m_Bundle; } // null before IsDone, after an error or Unload
    void DisableCompatibilityChecks() { m_IsChecked = false; }

private:
    const std::string m_Folder;
    const std::vector<std::string> m_Names;
    const std::string m_BundleName;
    PPtr<AssetBundle> m_Bundle;
    bool m_IsChecked = true, m_IsDone = false;
};
