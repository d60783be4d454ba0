#pragma once
#include "Runtime/Device/Cache.h"
#include "Runtime/WebContainer/DownloadCache.h"
#include <memory>

/// The cache that all downloads share, in the program's library folder, and the temporary folders of running downloads.
/// Touches no file before the first download.
class CachingManager final : public DownloadCache {
public:
    Cache& GetCurrentCache(); // made on first use, which also deletes old temporary folders
    void Close() { m_Cache.reset(); }

    std::string MakeTempDownloadFolder() override;
    bool EnsureSpace(uint64_t bytes) override { return GetCurrentCache().EnsureSpace(bytes); }
    size_t WriteEntryInfoNow(const std::string& folder, const std::vector<std::string>& names) override;
    std::string GetEntryPath(const std::string& url, int32_t version) override;
    void ExcludeFromBackup(const std::string& path) override;
    void AddEntry(const std::string& folder, uint64_t size) override { GetCurrentCache().AddEntry(folder, size); }

private:
    Mutex m_Lock;
    std::unique_ptr<Cache> m_Cache;
};
CachingManager& GetCachingManager();

std::string GetCacheRoot();
/// The name of a download's folder: a hash of the last part of its address, without the query, and of its version.
std::string GetCacheKey(std::string_view url, int32_t version);
