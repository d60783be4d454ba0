#include "Platform/App/System/ReplaceFile.h"
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace App {
/// Where the bytes are written before they get the file's name. All writers share one such file, and wait for each
/// other: those that are killed leave no more behind than that.
static int OpenDraft(const std::string& path) {
    for (;;) {
        int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
        if (file < 0) return file;
        while (flock(file, LOCK_EX) != 0 && errno == EINTR) {}
        struct stat locked, named;
        if (fstat(file, &locked) == 0 && stat(path.c_str(), &named) == 0 && locked.st_ino == named.st_ino) return file;
        close(file); // the writer before has given it the other name meanwhile
    }
}

namespace {
struct Draft {
    explicit Draft(std::string draftPath) : path(std::move(draftPath)), file(OpenDraft(path)) {}
    ~Draft() {
        if (file < 0) return;
        const int reason = errno;
        if (!isRenamed) unlink(path.c_str());
        close(file); // lets the next writer in
        errno = reason;
    }
    const std::string path;
    const int file;
    bool isRenamed = false;
};
} // namespace

static bool WriteAndFlush(int file, const std::function<std::string_view()>& nextPiece) {
    if (ftruncate(file, 0) != 0) return false;
    for (std::string_view bytes = nextPiece(); !bytes.empty();) {
        ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(size_t(written));
        if (bytes.empty()) bytes = nextPiece();
    }
    return fsync(file) == 0;
}

bool ReplaceFile(const std::string& path, std::string_view bytes) {
    return ReplaceFile(path, [&] { return std::exchange(bytes, {}); });
}

bool ReplaceFile(const std::string& path, const std::function<std::string_view()>& nextPiece) {
    std::filesystem::path target = path, folder = target.parent_path();
    std::error_code error;
    if (!folder.empty()) std::filesystem::create_directories(folder, error);

    {
        Draft draft(path + kDraftSuffix);
        if (draft.file < 0 || !WriteAndFlush(draft.file, nextPiece)) return false;
        draft.isRenamed = rename(draft.path.c_str(), path.c_str()) == 0;
        if (!draft.isRenamed) return false;
    }
    // The new name, too, should outlast a power cut.
    if (int handle = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); handle >= 0) {
        fsync(handle);
        close(handle);
    }
    return true;
}
} // namespace App
