#pragma once
#include <span>

#include "ScriptCore/List.h"
#include "ScriptCore/String.h"

namespace Script {

/// Whole files. What fails throws an IOException that names the file and the reason.
struct File {
    static bool Exists(const String& path); ///< false for a folder
    static Array<uint8_t> ReadAllBytes(const String& path);
    /// All or nothing: after a failure, a crash or a power cut the file still has its old bytes. Creates the folders on
    /// the way to it.
    static void Replace(const String& path, std::span<const uint8_t> bytes);
    static void Delete(const String& path); ///< there need be none
};

} // namespace Script
