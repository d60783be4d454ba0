#pragma once
#include "SaveKit/Settings/SavePath.h"

namespace UlmarEngine::SaveKit {

struct KS9Settings;
enum class SaveLocation { PlayerPrefs, File, Resources, Memory };

/// An identifier, parsed: "folder/file.sav?tag=gold&encrypt=true". Docs/Saving.md lists the parameters.
struct KS9FilenameData : SavePath {
    KS9FilenameData() = default;
    /// The parameters go into the settings, whose tag counts unless one of them names another.
    KS9FilenameData(const String& path, KS9Settings& settings, bool useParameters = true);

    bool operator==(const KS9FilenameData&) const = default;

    bool hasLostParameters = false; ///< to a second question mark: it may have been meant for a tag

    String resourcesPath() const;
    String GetSavePath(SaveLocation saveLocation) const;
    static bool PathIsAbsolute(const String& path);
    static String GetPersistentPath();

    static inline String persistentDataPath; ///< the engine is asked once

private:
    void ProcessParameter(const String& name, const String& value, KS9Settings& settings);
};

} // namespace UlmarEngine::SaveKit
