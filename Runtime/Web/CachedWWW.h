#pragma once
#include "Runtime/Web/WWW.h"
#include <vector>

class AssetBundle;

/// A request that the download cache answers: it is done at once, and has a bundle but no bytes.
class CachedWWW final : public WWW {
public:
    static CountedRef<WWW> Find(const char* url, int32_t version); // null when the cache lacks it
    AssetBundle* GetAssetBundle();                                 // returns the same one while it is loaded

    const char* GetUrl() const override { return m_URL.c_str(); }
    RequestKind GetRequestKind() const override { return kFromCache; }
    bool IsDownloadDone() const override { return true; }
    float GetProgress() const override { return 1; }
    float GetUploadProgress() const override { return 1; }
    double GetTimeLeft() const override { return 0; }
    void Cancel() override {}
    void LockPartialData() override {}
    void UnlockPartialData() override {}
    const uint8_t* GetPartialData() const override { return nullptr; }
    size_t GetPartialSize() const override { return 0; }

private:
    CachedWWW(std::string url, int32_t version, std::string folder, std::vector<std::string> names);

    const std::string m_URL, m_Folder;
    const std::vector<std::string> m_Names;
    int32_t m_BundleID = 0;
};

/// The bundle of a finished download, or of a container whose first levels are complete. Null for any other download.
AssetBundle* GetStreamedAssetBundle(WWW& download);
