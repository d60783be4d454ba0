#include "ScriptCore/File.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

#include "Platform/App/System/ReplaceFile.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/FileStream.h"

namespace Script {

std::string File::ToSystemPath(const String& path) {
    std::string name = path.Utf8();
    if (name.empty() || name.find('\0') != name.npos) throw ArgumentException("'" + path + "' is no path of a file.");
    return name;
}

[[noreturn]] static void Fail(const String& path, const char* what) {
    const int error = errno;
    throw IOException("'" + path + "' can't be " + what + ": " + std::strerror(error) + ".");
}

bool File::Exists(const String& path) {
    struct stat status;
    return stat(ToSystemPath(path).c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

Array<uint8_t> File::ReadAllBytes(const String& path) {
    FileStream file(path, FileMode::Open);
    if (file.Length() > INT32_MAX) throw IOException("'" + path + "' is too long to be read at once.");
    Array<uint8_t> bytes(size_t(file.Length()));
    if (!bytes.empty()) bytes.resize(size_t(file.Read(bytes.data(), bytes.Count())));
    return bytes;
}

void File::Replace(const String& path, std::span<const uint8_t> bytes) {
    if (!App::ReplaceFile(ToSystemPath(path),
                          std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size())))
        Fail(path, "written");
}

void File::Replace(const String& path, const std::function<std::span<const uint8_t>()>& nextPiece) {
    const auto nextText = [&] {
        const std::span<const uint8_t> piece = nextPiece();
        return std::string_view(reinterpret_cast<const char*>(piece.data()), piece.size());
    };
    if (!App::ReplaceFile(ToSystemPath(path), nextText)) Fail(path, "written");
}

std::shared_ptr<void> File::Lock(const String& path) { return std::make_shared<App::FileLock>(ToSystemPath(path)); }

bool File::IsDraft(std::string_view name) { return name.ends_with(App::kDraftSuffix); }

void File::Move(const String& from, const String& to) {
    struct stat status;
    if (lstat(ToSystemPath(to).c_str(), &status) == 0)
        throw IOException("'" + from + "' can't be moved: there is a '" + to + "' already.");
    std::error_code ignored; // rename reports a folder that is still missing
    std::filesystem::create_directories(std::filesystem::path(ToSystemPath(to)).parent_path(), ignored);
    if (std::rename(ToSystemPath(from).c_str(), ToSystemPath(to).c_str()) != 0) Fail(from, "moved");
}

void File::Delete(const String& path) {
    if (unlink(ToSystemPath(path).c_str()) != 0 && errno != ENOENT && errno != ENOTDIR) Fail(path, "deleted");
}

} // namespace Script
