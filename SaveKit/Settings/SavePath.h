#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::SaveKit {

enum class PathType { File, Folder, URL };

/// The path of an identifier, in every form that a storage needs. Both the current kit and the legacy reader have one.
struct SavePath {
    String fullString;     ///< the identifier as it was given, passwords and all
    String persistentPath; ///< what a relative path starts from; empty for an absolute one
    String userFolder, filename;
    String extension; ///< begins with the dot
    String tag;       ///< names one record of the file; empty for the whole file
    String playerPrefsPath, filePath;
    PathType pathType = PathType::File;
    bool isAbsolute = false;

    bool operator==(const SavePath&) const = default;
    bool HasTag() const { return !String::IsNullOrEmpty(tag); }
    bool IsURL() const { return pathType == PathType::URL; }
    bool IsFolder() const { return pathType == PathType::Folder; }
    bool IsFile() const { return pathType == PathType::File; }
    bool IsAbsolute() const { return isAbsolute; }
    String directoryPath() const;

    /// False for a relative path on a machine without a persistent folder: it would lead into the root folder.
    bool HasPlaceOnDisk() const { return isAbsolute || !String::IsNullOrEmpty(persistentPath); }
    void RequirePlaceOnDisk() const; ///< throws DirectoryNotFoundException

    static PathType GetPathType(const String& path);
    static bool PathIsURL(const String& path);
    static bool PathIsFolder(const String& path);

protected:
    /// Fills in all but the tag. The empty identifier is the persistent folder itself.
    void ParsePath(const String& identifier, bool (*pathIsAbsolute)(const String&), const String& persistentFolder);
};

} // namespace UlmarEngine::SaveKit
