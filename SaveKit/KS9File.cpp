#include "SaveKit/KS9File.h"
#include "SaveKit/Records/KS9Reader.h"
#include "ScriptApi/Resources/TextAsset.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/Directory.h"
#include "ScriptCore/File.h"
#include <cassert>

namespace UlmarEngine::SaveKit {

/// Whether the file, folder or preference is there, with or without the tag.
static bool HasStoredData(const KS9Settings& settings) {
    assert(settings.saveLocation != SaveLocation::Resources);
    const KS9FilenameData& name = settings.filenameData;
    if (settings.saveLocation == SaveLocation::PlayerPrefs) return PlayerPrefs::HasKey(name.playerPrefsPath);
    if (name.IsURL() || !name.HasPlaceOnDisk()) return false;
    return name.IsFolder() && !name.HasTag() ? Directory::Exists(name.filePath) : File::Exists(name.filePath);
}

bool KS9File::Exists(const KS9Settings& settings) {
    const bool hasTag = settings.filenameData.HasTag();
    if (settings.saveLocation != SaveLocation::Resources)
        return HasStoredData(settings) && (!hasTag || KS9Reader(settings).TagExists());
    const Ref<TextAsset> asset = LoadSaveResource(settings);
    return asset && (!hasTag || CheckForTagInBytes(settings.tag(), asset->bytes()));
}

bool KS9File::CheckForTagInBytes(const String& tag, Bytes bytes) {
    return KS9Reader(std::move(bytes), KS9Settings(SaveLocation::Memory)).TagExists(tag);
}

// ---- changes

static bool CanBeChanged(const KS9Settings& settings, const char* change) {
    const KS9FilenameData& name = settings.filenameData;
    const char* obstacle = nullptr;
    if (name.hasLostParameters)
        obstacle = "its identifier may have meant only a tag";
    else if (settings.saveLocation == SaveLocation::Resources)
        obstacle = "it is a resource";
    else if (name.IsFolder() && name.userFolder == "/") // such as `slot + "/"` with an empty slot
        obstacle = "it is the whole disk";
    else if (settings.saveLocation == SaveLocation::PlayerPrefs && name.IsFolder() && !name.HasTag())
        obstacle = "the preferences have no folders";
    if (obstacle) Debug::LogError("Save kit: '" + name.playerPrefsPath + "' is not " + change + ": " + obstacle + ".");
    return !obstacle && !name.IsURL();
}

static void DropCaches(const KS9Settings& settings) {
    if (settings.filenameData.IsFolder())
        KS9Cache::Clear();
    else
        KS9Cache::DeleteCachedFile(settings);
}

void KS9File::Delete(const KS9Settings& settings) {
    if (!CanBeChanged(settings, "deleted")) return;
    DropCaches(settings);
    if (settings.filenameData.HasTag()) {
        if (!HasStoredData(settings)) return;
        KS9Writer writer(settings);
        writer.Delete(settings.tag());
        writer.Save();
    } else if (settings.saveLocation == SaveLocation::File) {
        DeleteFile(settings);
    } else if (settings.saveLocation == SaveLocation::PlayerPrefs) {
        PlayerPrefs::DeleteKey(settings.filenameData.playerPrefsPath);
    }
}

void KS9File::DeleteFile(const KS9Settings& settings) {
    const KS9FilenameData& name = settings.filenameData;
    if (name.IsURL()) return;
    name.RequirePlaceOnDisk();
    DropCaches(settings);
    if (name.IsFolder() && Directory::Exists(name.filePath)) Directory::Delete(name.filePath, true);
    if (name.IsFile() && File::Exists(name.filePath)) File::Delete(name.filePath);
}

static void RenamePreference(const String& key, const String& newKey) {
    if (!PlayerPrefs::HasKey(key) || key == newKey) return;
    PlayerPrefs::SetString(newKey, PlayerPrefs::GetString(key));
    PlayerPrefs::DeleteKey(key);
}

void KS9File::Rename(const KS9Settings& settings, const KS9Settings& newSettings) {
    if (!CanBeChanged(settings, "renamed") || newSettings.filenameData.hasLostParameters) return;
    KS9Settings target = newSettings;
    target.saveLocation = settings.saveLocation;
    DropCaches(settings);
    DropCaches(target);
    if (settings.filenameData.HasTag()) {
        KS9Writer writer(settings);
        const auto lock = HasStoredData(settings) ? writer.stream->Lock() : nullptr;
        if (writer.Rename(settings.tag(), target.tag())) writer.Save(false);
    } else if (settings.saveLocation == SaveLocation::File) {
        MoveFile(settings, target);
    } else if (settings.saveLocation == SaveLocation::PlayerPrefs) {
        RenamePreference(settings.filenameData.playerPrefsPath, target.filenameData.playerPrefsPath);
    }
}

void KS9File::MoveFile(const KS9Settings& settings, const KS9Settings& newSettings) {
    const KS9FilenameData &from = settings.filenameData, &to = newSettings.filenameData;
    if (from.IsURL()) return;
    from.RequirePlaceOnDisk();
    to.RequirePlaceOnDisk();
    if (from.IsFolder() && Directory::Exists(from.filePath)) Directory::Move(from.directoryPath(), to.directoryPath());
    if (from.IsFile() && File::Exists(from.filePath)) File::Move(from.filePath, to.filePath);
}

void KS9File::CreateFolder(const String& path) { Directory::CreateDirectory(path); }

// ---- lists

static String GetFolderToList(const KS9Settings& settings, const String& what) {
    if (settings.saveLocation == SaveLocation::PlayerPrefs || settings.saveLocation == SaveLocation::Resources)
        Debug::LogError("Save kit: " + what + " are listed from the disk, not from the preferences or resources.");
    if (!settings.filenameData.IsFolder())
        Debug::LogError("Save kit: " + what + " are listed from a folder, whose identifier ends in '/'.");
    settings.filenameData.RequirePlaceOnDisk();
    return settings.filenameData.directoryPath();
}

Array<String> KS9File::GetFolders(const KS9Settings& settings) {
    return Directory::GetDirectories(GetFolderToList(settings, "folders"));
}

Array<String> KS9File::GetFiles(const KS9Settings& settings, const String& pattern) {
    return Directory::GetFiles(GetFolderToList(settings, "files"), pattern);
}

Array<String> KS9File::GetTags(const KS9Settings& settings) { return KS9Reader(settings).GetTags(); }

} // namespace UlmarEngine::SaveKit
