#include "Runtime/Core/Files/StandardFolders.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"

std::string GetAppDataFolder() { return AppendPathName(GetBundleFolder(), "Data"); }

static std::string Ensure(std::string folder) {
    if (folder.empty() || !CreateDirectoryRecursive(folder)) return "";
    return folder;
}

std::string GetPersistentDataPath() { return Ensure(GetDocumentsFolder()); }
std::string GetTemporaryCachePath() { return Ensure(GetCachesFolder()); }
