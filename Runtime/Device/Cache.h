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

/// Downloads that are kept on this device, a folder each. They go 150 days after they were written, or earlier when
/// there is no room for new ones. A thread finds out at the start what there is. Any thread may call.
class Cache {
public:
    static constexpr int64_t kExpirationDelay = 150 * 24 * 3600; // seconds
    static bool IsExpired(int64_t timeWritten);                  // such an entry may vanish at any moment

    Cache(std::string folder, uint64_t maximumBytes);
    ~Cache();

    /// Its folder is in its place, and takes the place of one that was there before. Expired ones are deleted.
    void AddEntry(const std::string& folder, uint64_t size);
    bool EnsureSpace(uint64_t bytes); // removes the oldest entries that nobody uses; false when that isn't enough

    const std::string& GetFolder() const { return m_Folder; }
    uint64_t GetUsedBytes();
    void WaitForIndex() { m_IndexThread.WaitForExit(false); }

private:
    using Index = std::multimap<int64_t, CacheEntry>; // by the time they were written
    static void* BuildIndex(void* cache);
    Index::iterator Drop(Index::iterator entry);
    bool HasSpace(uint64_t bytes) const {
        return m_UsedBytes <= m_MaximumBytes && m_MaximumBytes - m_UsedBytes >= bytes;
    }

    const std::string m_Folder;
    const uint64_t m_MaximumBytes;
    const int64_t m_ExpirationTime;
    Mutex m_Lock; // for the two below
    uint64_t m_UsedBytes = 0;
    Index m_Index;
    Thread m_IndexThread{"CacheIndex"};
};

uint64_t GetFolderSize(const std::string& folder); // of all files in it, however deep
