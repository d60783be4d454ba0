#pragma once
#include "SaveKit/Settings/SavePath.h"

namespace UlmarEngine::SaveKit {

struct KS9Settings;
enum class SaveLocation { PlayerPrefs, File, Resources, Memory };

/// An identifier, parsed: "folder/file.sav?tag=gold&encrypt=true". Docs/Saving.md lists the parameters.
struct KS9FilenameData : SavePath {
    KS9FilenameData() = default;
    /// Writes the parameters into the settings. The tag is that of the settings unless a parameter names another.
    KS9FilenameData(const String& path, KS9Settings& settings, bool useParameters = true);

    bool operator==(const KS9FilenameData&) const = default;

    /// Whether the parameters were ignored because of a second question mark, which may belong to a tag.
    bool hasLostParameters = false;

    String resourcesPath() const;
    String GetSavePath(SaveLocation saveLocation) const;
    static bool PathIsAbsolute(const String& path);
    static String GetPersistentPath();

    static inline String persistentDataPath; ///< cached from Application

private:
    void ProcessParameter(const String& name, const String& value, KS9Settings& settings);
};

} // namespace UlmarEngine::SaveKit
