/*
 * Writes the bytes to a temporary file beside the target, flushes it and only then renames it over
 * the target, so that a reader finds either the old content or the whole new one. A failure up to
 * the rename returns false and leaves the target as it was.
 */
#include "Platform/App/ReplaceFile.h"
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace App {
static bool WriteAndFlush(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(size_t(written));
    }
    return fsync(file) == 0;
}

bool ReplaceFile(const std::string& path, std::string_view bytes) {
    std::filesystem::path target = path, folder = target.parent_path();
    std::error_code error;
    if (!folder.empty()) std::filesystem::create_directories(folder, error);

    std::string temporary = path + ".XXXXXX"; // another process may write the same file
    int file = mkostemp(temporary.data(), O_CLOEXEC);
    if (file < 0) return false;
    bool written = WriteAndFlush(file, bytes);
    // close stands before "written", so that the file is closed even after a failed write.
    written = close(file) == 0 && written;
    if (!written || rename(temporary.c_str(), path.c_str()) != 0) {
        unlink(temporary.c_str());
        return false;
    }
    // The new name, too, should outlast a power cut.
    if (int handle = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); handle >= 0) {
        fsync(handle);
        close(handle);
    }
    return true;
}
} // namespace App
