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
    PlayerLoadGlobalManagers(""); // all with their defaults
}

static void AddDefaultResources(PackedFiles& files, const DefaultResourcesFile& resources) {
    for (const DefaultResourcesFile::Entry& entry : resources.entries) {
        const InstanceID id = GetPersistentManager().InstanceIDForLocal(kDefaultResourcesPath, entry.localID);
        files.AddExisting(kDefaultResourcesPath, entry.localID, id);
        if (!entry.shaderName.empty()) GetScriptMapper().AddShader(id, entry.shaderName);
    }
}

static void AddLevels(PackedFiles& files, const std::vector<LevelSource>& levels) {
    GetBuildSettings().version = SerializedFileFormat::kEngineVersion;
    GetBuildSettings().levels.clear();
    for (const LevelSource& level : levels)
        GetBuildSettings().levels.push_back("Assets/Scenes/" + level.name + ".scene");
    for (const LevelSource& level : levels) {
        try {
            files.AddLevel(level);
        } catch (const Script::Exception& exception) {
            ReportError("Making the level \"%s\" threw %s: %s\n%s", level.name.c_str(), exception.Name().c_str(),
                        exception.what(), exception.StackTrace().c_str());
        }
    }
}

/// Other keys stay.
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

/// The player takes the game's name from there, for its window and for the folder of its saves.
static bool WriteBundleName(const std::filesystem::path& dataFolder) {
    const std::string& name = GetPlayerSettings().productName;
    if (name.empty()) return true;
    const std::string path = dataFolder.parent_path() / "Info.plist";
    if (!SetBundleName(name, path)) {
        ReportError("The game's name could not be written to %s.", path.c_str());
        return false;
    }
    LetAllRead(path);
    return true;
}

bool PackGame(const std::string& relativeFolder, const std::vector<LevelSource>& levels) {
    const std::string folder = std::filesystem::absolute(relativeFolder);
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
