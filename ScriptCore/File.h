#pragma once
#include <functional>
#include <memory>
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
    static void Replace(const String& path,
                        const std::function<std::span<const uint8_t>()>& nextPiece); ///< up to an empty one
    /// Others who want to write the file, in this process or another, wait until the result is gone. What is read of
    /// the file meanwhile holds until this thread replaces it.
    [[nodiscard]] static std::shared_ptr<void> Lock(const String& path);
    static void Delete(const String& path);                 ///< there need be none
    static void Move(const String& from, const String& to); ///< fails when there is something of that name

    static bool IsDraft(std::string_view name);          ///< what a process that was killed in Replace has left behind
    static std::string ToSystemPath(const String& path); ///< ArgumentException when it is empty or has a zero
};

} // namespace Script
