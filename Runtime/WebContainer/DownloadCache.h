#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

/// The interface through which downloads use the cache on this device. Worker threads of several downloads may call it
/// at once.
class DownloadCache {
public:
    virtual std::string MakeTempDownloadFolder() = 0; // returns its full path, or "" on failure
    virtual bool EnsureSpace(uint64_t bytes) = 0;     // removes old entries if necessary

    /// Writes the list of an entry's files into its folder. Returns the size of that list in bytes, or 0 on failure.
    virtual size_t WriteEntryInfoNow(const std::string& folder, const std::vector<std::string>& names) = 0;
    /// The full path of a download's folder in the cache, whose parent folder exists.
    virtual std::string GetEntryPath(const std::string& url, int32_t version) = 0;
    virtual void ExcludeFromBackup(const std::string& path) = 0;
    virtual void AddEntry(const std::string& folder, uint64_t size) = 0; // after it was moved into place

protected:
    ~DownloadCache() = default;
};

/// Null means that there is no cache: downloads stay in memory.
void SetDownloadCache(DownloadCache* cache);
DownloadCache* GetDownloadCache();
