#pragma once
#include "ScriptCore/List.h"
#include "ScriptCore/String.h"

namespace Script {

/// Folders. A failure throws an IOException that names the folder and the reason.
struct Directory {
    static bool Exists(const String& path);
    static void CreateDirectory(const String& path); ///< and its missing parents
    static void Delete(const String& path, bool recursive);
    static void Move(const String& from, const String& to); ///< as File::Move does

    // Names alone, without the path, sorted. In a pattern, * stands for any text and ? for any character.
    static Array<String> GetDirectories(const String& path);
    static Array<String> GetFiles(const String& path, const String& searchPattern = "*");
};

} // namespace Script
