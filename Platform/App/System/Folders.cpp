#include "Platform/App/System/Folders.h"
#include <algorithm>
#include <cstdlib>
#include <filesystem>

static const std::filesystem::path& GetProgram() {
    static const std::filesystem::path s_Program = [] {
        std::error_code error;
        return std::filesystem::read_symlink("/proc/self/exe", error);
    }();
    return s_Program;
}

static std::string s_BundleFolder;
void SetBundleFolder(std::string folder) { s_BundleFolder = std::move(folder); }
std::string GetBundleFolder() { return s_BundleFolder.empty() ? GetProgram().parent_path().string() : s_BundleFolder; }

static std::string s_GameName;
void SetGameName(std::string name) { s_GameName = std::move(name); }
std::string GetGameName() {
    if (!s_GameName.empty()) return s_GameName;
    return s_BundleFolder.empty() ? GetProgram().filename() : std::filesystem::path(s_BundleFolder).filename();
}

/// The name comes from a file of the game, and must not lead out of the user's folder.
static std::string GetGameFolderName() {
    std::string name = GetGameName();
    std::ranges::replace(name, '/', '_');
    return name.empty() || name[0] == '.' ? "_" + name : name;
}

/// The game's own folder, in the one that an environment variable names or else in the usual one below the home folder.
static std::string GetUserFolder(const char* variable, const char* usual) {
    std::filesystem::path base;
    if (const char* value = getenv(variable)) base = value;
    if (!base.is_absolute()) {
        const char* home = getenv("HOME");
        if (!home || *home != '/') return "";
        base = std::filesystem::path(home) / usual;
    }
    return base / GetGameFolderName();
}

std::string GetDocumentsFolder() { return GetUserFolder("XDG_DATA_HOME", ".local/share"); }
std::string GetCachesFolder() { return GetUserFolder("XDG_CACHE_HOME", ".cache"); }
std::string GetLibraryFolder() { return GetUserFolder("XDG_STATE_HOME", ".local/state"); }
