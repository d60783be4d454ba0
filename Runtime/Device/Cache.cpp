#include "Runtime/Device/Cache.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Device/CacheInfoFile.h"
#include <algorithm>
#include <ctime>

uint64_t GetFolderSize(const std::string& folder) {
    std::set<std::string> paths;
    GetFolderContents(folder, paths);
    uint64_t size = 0;
    for (const std::string& path : paths) size += IsDirectoryCreated(path) ? GetFolderSize(path) : GetFileLength(path);
    return size;
}

Cache::Cache(std::string folder, uint64_t maximumBytes)
    : m_Folder(std::move(folder)),
      m_MaximumBytes(maximumBytes),
      m_ExpirationTime(time(nullptr) + kExpirationDelay) {
    m_IndexThread.Run(BuildIndex, this);
}

bool Cache::IsExpired(int64_t timeWritten) {
    const bool isKnown = timeWritten >= 1; // an entry of unknown age never expires
    return isKnown && timeWritten < time(nullptr) - kExpirationDelay;
}

Cache::~Cache() { m_IndexThread.WaitForExit(true); }

void* Cache::BuildIndex(void* userData) {
    Cache& cache = *static_cast<Cache*>(userData);
    std::set<std::string> paths;
    GetFolderContents(cache.m_Folder, paths);
    for (const std::string& path : paths) {
        if (cache.m_IndexThread.IsQuitSignaled()) return nullptr;
        if (IsDirectoryCreated(path)) cache.AddEntry(path, GetFolderSize(path));
    }
    AutoLock lock(cache.m_Lock);
    WriteCacheInfo(cache.m_Folder, cache.m_ExpirationTime, cache.m_Index.empty() ? 0 : cache.m_Index.begin()->first);
    return nullptr;
}

Cache::Index::iterator Cache::Drop(Index::iterator entry) {
    m_UsedBytes -= entry->second.size;
    return m_Index.erase(entry);
}

void Cache::AddEntry(const std::string& folder, uint64_t size) {
    int64_t written = 0;
    ReadEntryInfo(folder, written);
    if (IsExpired(written)) {
        DeleteFileOrDirectory(folder);
        return;
    }
    AutoLock lock(m_Lock);
    const auto old =
        std::find_if(m_Index.begin(), m_Index.end(), [&](const auto& entry) { return entry.second.folder == folder; });
    if (old != m_Index.end()) Drop(old);
    m_Index.insert({written, {folder, size}});
    m_UsedBytes += size;
}

bool Cache::EnsureSpace(uint64_t bytes) {
    AutoLock lock(m_Lock);
    auto entry = m_Index.begin();
    while (entry != m_Index.end() && !HasSpace(bytes)) {
        const std::string& folder = entry->second.folder;
        const bool isGone =
            !IsDirectoryCreated(folder) || (!IsFileOrDirectoryInUse(folder) && DeleteFileOrDirectory(folder));
        entry = isGone ? Drop(entry) : std::next(entry);
    }
    return HasSpace(bytes);
}

uint64_t Cache::GetUsedBytes() {
    AutoLock lock(m_Lock);
    return m_UsedBytes;
}
