#pragma once
#include "ScriptCore/List.h"
#include "ScriptCore/String.h"

namespace Script {

/// Folders. What fails throws an IOException that names the folder and the reason.
struct Directory {
    static bool Exists(const String& path);
    static void CreateDirectory(const String& path); ///< and those on the way to it
    static void Delete(const String& path, bool recursive);
    static void Move(const String& from, const String& to); ///< fails when there is something of that name

    // The names of what is in it, sorted. A pattern has * for any text and ? for any character.
    static Array<String> GetDirectories(const String& path);
    static Array<String> GetFiles(const String& path, const String& searchPattern = "*");
};

} // namespace Script
