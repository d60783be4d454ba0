#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

/// What a cached download asks of the cache on this device. The workers of several downloads may call it at once.
class DownloadCache {
public:
    virtual std::string MakeTempDownloadFolder() = 0; // a new one, and its full path; empty on failure
    virtual bool EnsureSpace(uint64_t bytes) = 0;     // removes old entries when it must

    /// Writes the list of an entry's files into its folder, and tells that file's size; 0 on failure.
    virtual size_t WriteEntryInfoNow(const std::string& folder, const std::vector<std::string>& names) = 0;
    /// The full path where a download's folder belongs. The folder that holds it exists.
    virtual std::string GetEntryPath(const std::string& url, int32_t version) = 0;
    virtual void ExcludeFromBackup(const std::string& path) = 0;
    virtual void AddEntry(const std::string& folder, uint64_t size) = 0; // now that it lies in its place

protected:
    ~DownloadCache() = default;
};

/// Without one, null, downloads stay in memory.
void SetDownloadCache(DownloadCache* cache);
DownloadCache* GetDownloadCache();
