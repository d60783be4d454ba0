#include "Packer/GamePacker.h"
#include "Packer/DefaultResources/DefaultResources.h"
#include "Packer/PackedFiles.h"
#include "Platform/App/Property.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/gles/Targets/OffScreenGLES.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Player/Engine.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/TextAssets/ScriptMapper.h"
#include "ScriptCore/Exception.h"
#include <filesystem>

/// Levels use the built-in resources from their file, as the player will.
static void StartEngine(const std::string& defaultResourcesPath) {
    CreatePathNamePersistentManager();
    GetPersistentManager().SetPathRedirect(kDefaultResourcesPath, defaultResourcesPath);
    InitializeEngine();
    InitializeEngineGraphics();
    PlayerLoadGlobalManagers(""); // without a path, all have their defaults
}

static void AddDefaultResources(PackedFiles& files, const DefaultResourcesFile& resources) {
    for (const DefaultResourcesFile::Entry& entry : resources.entries) {
        const InstanceID id = GetPersistentManager().InstanceIDForLocal(kDefaultResourcesPath, entry.localID);
        files.AddExisting(kDefaultResourcesPath, entry.localID, id);
        if (!entry.shaderName.empty()) GetScriptMapper().AddShader(id, entry.shaderName);
    }
}

/// Scripts load levels by their names.
static void ListLevels(const std::vector<LevelSource>& levels) {
    BuildSettings& settings = GetBuildSettings();
    settings.version = SerializedFileFormat::kEngineVersion;
    settings.levels.clear();
    for (const LevelSource& level : levels) settings.levels.push_back("Assets/Scenes/" + level.name + ".scene");
    for (int index = 0; index < int(levels.size()); ++index) {
        const std::string& name = levels[size_t(index)].name;
        if (const int found = settings.GetLevelIndexByName(name); found < 0 || name.empty())
            ReportError("No script could load the level \"%s\" by that name. It needs one without a slash.",
                        name.c_str());
        else if (found != index)
            ReportError("The levels \"%s\" and \"%s\" have one name: capital letters don't count.",
                        levels[size_t(found)].name.c_str(), name.c_str());
    }
}

static void AddLevels(PackedFiles& files, const std::vector<LevelSource>& levels) {
    ListLevels(levels);
    for (const LevelSource& level : levels) {
        try {
            files.AddLevel(level);
        } catch (const Script::Exception& exception) {
            ReportError("Making the level \"%s\" threw %s: %s\n%s", level.name.c_str(), exception.Name().c_str(),
                        exception.what(), exception.StackTrace().c_str());
        }
    }
}

/// Keeps the other keys of the property list.
static bool SetBundleName(const std::string& name, const std::string& path) {
    const App::Property stored = App::ReadProperties(path);
    if (stored["CFBundleName"].ToText() == name) return true;
    App::Property::Dictionary info;
    if (const auto* keys = stored.As<App::Property::Dictionary>()) info = *keys;
    info["CFBundleName"] = {name};
    const bool wouldLoseKeys = stored.IsNone() && IsFileCreated(path);
    return !wouldLoseKeys && App::WriteProperties({info}, path);
}

/// Property lists are written for their user alone, but a game may be installed for all.
static void LetAllRead(const std::string& path) {
    using std::filesystem::perms;
    std::error_code ignored;
    std::filesystem::permissions(path, perms::group_read | perms::others_read, std::filesystem::perm_options::add,
                                 ignored);
}

/// The player reads the game's name from Info.plist, for its window and for the folder of its saves.
static bool WriteBundleName(const std::filesystem::path& dataFolder) {
    const std::string& name = GetPlayerSettings().productName;
    if (name.empty()) return true;
    const std::string path = dataFolder.parent_path() / "Info.plist";
    if (!SetBundleName(name, path)) {
        ReportError("The game's name could not be written to %s: it can't be changed, or is no valid property list.",
                    path.c_str());
        return false;
    }
    LetAllRead(path);
    return true;
}

/// Without a final slash.
static std::string GetFullPath(const std::filesystem::path& folder) {
    const std::filesystem::path full = std::filesystem::absolute(folder).lexically_normal();
    return full.has_filename() ? full : full.parent_path();
}

bool PackGame(const std::string& relativeFolder, const std::vector<LevelSource>& levels) {
    const std::string folder = GetFullPath(relativeFolder);
    if (!folder.ends_with("/Data")) {
        ReportError("The game can't be packed into %s: the player looks for a folder \"Data\".", folder.c_str());
        return false;
    }
    const uint32_t errorsBefore = CountReportedErrors();
    OffScreenSurfaceGLES surface(kRenderingAPIOpenGLES3, 1, 1);
    if (!surface.IsValid()) {
        ReportError("Packing compiles shaders, and needs OpenGL ES 3. A software driver will do: libgl1-mesa-dri.");
        return false;
    }
    ScopedDeviceGLES device;

    const DefaultResourcesFile& resources = GetDefaultResourcesFile();
    const std::string resourcesPath = folder + "/ulmar default resources";
    if (!CreateDirectoryRecursive(folder) ||
        !WriteBytesToFile(resources.bytes.data(), resources.bytes.size(), resourcesPath)) {
        ReportError("The folder %s could not be written to.", folder.c_str());
        return false;
    }

    StartEngine(resourcesPath);
    PackedFiles files;
    AddDefaultResources(files, resources);
    AddLevels(files, levels);
    const bool isWritten = CountReportedErrors() == errorsBefore && files.Write(folder) && WriteBundleName(folder);
    CleanupEngine();
    return isWritten;
}
