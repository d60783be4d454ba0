#pragma once
#include "SaveKit/Settings/KS9Settings.h"

namespace UlmarEngine::SaveKit {

/// Operations on a whole save or, when the settings have a tag, on that one record. What a location can't do is logged
/// as an error.
struct KS9File {
    static bool Exists(const KS9Settings& settings);
    static bool CheckForTagInBytes(const String& tag, Bytes bytes);

    /// Deletes a folder with all that is in it. It is no error if there is nothing to delete.
    static void Delete(const KS9Settings& settings);
    static void Delete(const String& identifier) { Delete(KS9Settings(identifier)); }
    static void DeleteFile(const KS9Settings& settings);

    /// A renamed tag stays in its file. A file or folder is moved, but never over another.
    static void Rename(const KS9Settings& settings, const KS9Settings& newSettings);
    static void MoveFile(const KS9Settings& settings, const KS9Settings& newSettings);

    static void CreateFolder(const String& path); ///< takes a plain path, not an identifier
    static Array<String> GetFolders(const KS9Settings& settings);
    static Array<String> GetFiles(const KS9Settings& settings, const String& pattern = "*");
    static Array<String> GetTags(const KS9Settings& settings);
};

} // namespace UlmarEngine::SaveKit
