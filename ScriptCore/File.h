#pragma once
#include <functional>
#include <memory>
#include <span>

#include "ScriptCore/List.h"
#include "ScriptCore/String.h"

namespace Script {

/// Whole files. A failure throws an IOException that names the file and the reason.
struct File {
    static bool Exists(const String& path); ///< false for a folder
    static Array<uint8_t> ReadAllBytes(const String& path);
    /// Writes atomically: after a failure, a crash or a power cut the file still has its old bytes. Creates missing
    /// folders.
    static void Replace(const String& path, std::span<const uint8_t> bytes);
    static void Replace(const String& path,
                        const std::function<std::span<const uint8_t>()>& nextPiece); ///< an empty piece ends the file
    /// Locks out other writers, in this process and others, until the result is destroyed. So a file can be read,
    /// changed and replaced without losing anyone's changes.
    [[nodiscard]] static std::shared_ptr<void> Lock(const String& path);
    static void Delete(const String& path);                 ///< no error when the file is missing
    static void Move(const String& from, const String& to); ///< creates missing folders; fails when `to` is taken

    static bool IsDraft(std::string_view name);          ///< whether Replace gives such names to unfinished files
    static std::string ToSystemPath(const String& path); ///< throws ArgumentException for an impossible path
};

} // namespace Script
