#pragma once
#include "Runtime/Threads/Mutex.h"
#include "Runtime/Threads/Thread.h"
#include <cstdint>
#include <map>
#include <string>

struct CacheEntry {
    std::string folder;
    uint64_t size;
};

/// Downloads that are kept on this device, each in a folder. They are deleted 150 days after they were written, or
/// earlier to make room for new ones. A thread of its own lists the existing ones first. Any thread may call.
class Cache {
public:
    static constexpr int64_t kExpirationDelay = 150 * 24 * 3600; // seconds
    static bool IsExpired(int64_t timeWritten);                  // an expired entry may be deleted at any time

    Cache(std::string folder, uint64_t maximumBytes);
    ~Cache();

    /// Lists a finished download, whose folder already lies in the cache's, or updates its entry. Deletes the folder
    /// instead if it has expired.
    void AddEntry(const std::string& folder, uint64_t size);
    bool EnsureSpace(uint64_t bytes); // deletes unused entries, oldest first; false if that isn't enough

    const std::string& GetFolder() const { return m_Folder; }
    uint64_t GetUsedBytes();
    void WaitForIndex() { m_IndexThread.WaitForExit(false); }

private:
    using Index = std::multimap<int64_t, CacheEntry>; // by the time of writing
    static void* BuildIndex(void* cache);
    Index::iterator Drop(Index::iterator entry);
    bool HasSpace(uint64_t bytes) const {
        return m_UsedBytes <= m_MaximumBytes && m_MaximumBytes - m_UsedBytes >= bytes;
    }

    const std::string m_Folder;
    const uint64_t m_MaximumBytes;
    const int64_t m_ExpirationTime;
    Mutex m_Lock; // guards the two below
    uint64_t m_UsedBytes = 0;
    Index m_Index;
    Thread m_IndexThread{"CacheIndex"};
};

uint64_t GetFolderSize(const std::string& folder); // in bytes, with all subfolders
