#include "Runtime/Device/CachingManager.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Hash/Hash128.h"
#include "Runtime/Core/Hash/SHA1.h"
#include "Runtime/Device/CacheInfoFile.h"
#include "Runtime/System/SystemQueries.h"
#include <ctime>

static constexpr uint64_t kNoLimit = INT64_MAX;

std::string GetCacheRoot() {
    const std::string library = GetLibraryFolder();
    return library.empty() ? "" : AppendPathName(library, "UlmarCache");
}

static void CleanTempFolders() {
    std::set<std::string> paths;
    GetFolderContents(AppendPathName(GetCacheRoot(), "Temp"), paths);
    for (const std::string& path : paths) // a locked one belongs to another process
        if (!IsFileCreated(AppendPathName(path, "__lock")) || !IsFileOrDirectoryInUse(path))
            DeleteFileOrDirectory(path);
}

CachingManager& GetCachingManager() {
    static CachingManager s_Manager;
    return s_Manager;
}

Cache& CachingManager::GetCurrentCache() {
    AutoLock lock(m_Lock);
    if (!m_Cache) {
        CleanTempFolders();
        m_Cache = std::make_unique<Cache>(AppendPathName(GetCacheRoot(), "Shared"), kNoLimit);
    }
    return *m_Cache;
}

std::string CachingManager::MakeTempDownloadFolder() {
    GetCurrentCache();
    Hash128 id;
    NewGUIDBytes(id);
    const std::string folder = AppendPathName(GetCacheRoot(), "Temp/" + Hash128ToHexString(id));
    return CreateDirectoryRecursive(folder) ? folder : "";
}

size_t CachingManager::WriteEntryInfoNow(const std::string& folder, const std::vector<std::string>& names) {
    return WriteEntryInfo(folder, names, time(nullptr));
}

std::string GetCacheKey(std::string_view url, int32_t version) {
    std::string name = GetLastPathNameComponent(url.substr(0, url.find('?')));
    if (version != 0) name += "@" + std::to_string(version);
    return SHA1ToHexString(name.data(), name.size());
}

std::string CachingManager::GetEntryPath(const std::string& url, int32_t version) {
    const std::string& folder = GetCurrentCache().GetFolder();
    CreateDirectoryRecursive(folder);
    return AppendPathName(folder, GetCacheKey(url, version));
}

void CachingManager::ExcludeFromBackup(const std::string& path) { ::ExcludeFromBackup(path); }
