#include "Platform/App/System/ReplaceFile.h"
#include <cassert>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace App {
static std::string FollowLinks(std::filesystem::path path) {
    constexpr int kMostLinks = 40; // as many as the system follows
    std::error_code error;
    for (int count = 0; count < kMostLinks && std::filesystem::is_symlink(path, error); ++count)
        path = path.parent_path() / std::filesystem::read_symlink(path, error);
    return path;
}

/// Opens and locks the temporary file that is written first and then renamed. All writers of a file share one, so that
/// killed ones leave no more than that behind.
static int OpenDraft(const std::string& path) {
    for (;;) {
        int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
        if (file < 0) return file;
        while (flock(file, LOCK_EX) != 0 && errno == EINTR) {}
        struct stat locked, named;
        if (fstat(file, &locked) == 0 && stat(path.c_str(), &named) == 0 && locked.st_ino == named.st_ino) return file;
        close(file); // the previous writer has renamed the file that we locked
    }
}

struct FileLock::Draft {
    explicit Draft(const std::string& target)
        : target(target),
          path(target + kDraftSuffix),
          file(OpenDraft(path)),
          outer(std::exchange(s_Innermost, this)) {}
    ~Draft() {
        assert(s_Innermost == this && "a thread's locks end in the reverse order");
        s_Innermost = outer;
        if (file < 0) return;
        const int reason = errno;
        if (!isRenamed) unlink(path.c_str());
        close(file); // also unlocks it
        errno = reason;
    }
    static Draft* Find(const std::string& target) {
        Draft* draft = s_Innermost;
        while (draft && (draft->file < 0 || draft->isRenamed || draft->target != target)) draft = draft->outer;
        return draft;
    }

    const std::string target, path;
    const int file;
    bool isRenamed = false; // the lock ended with its name

private:
    Draft* const outer;
    static inline thread_local Draft* s_Innermost = nullptr;
};

FileLock::FileLock(const std::string& path) {
    const std::string target = FollowLinks(path);
    if (Draft::Find(target)) return;
    std::error_code error;
    if (const auto folder = std::filesystem::path(target).parent_path(); !folder.empty())
        std::filesystem::create_directories(folder, error);
    m_Draft = std::make_unique<Draft>(target);
}
FileLock::~FileLock() = default;

static bool WriteAndFlush(int file, const std::function<std::string_view()>& nextPiece) {
    if (ftruncate(file, 0) != 0 || lseek(file, 0, SEEK_SET) != 0) return false;
    for (std::string_view bytes = nextPiece(); !bytes.empty();) {
        ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(size_t(written));
        if (bytes.empty()) bytes = nextPiece();
    }
    return fsync(file) == 0;
}

/// Whether the path is a folder, a device or a pipe, which must not be replaced. If so, errno tells which.
static bool IsTaken(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0 || S_ISREG(status.st_mode)) return false;
    errno = S_ISDIR(status.st_mode) ? EISDIR : EPERM;
    return true;
}

/// Makes a renamed file survive a power cut under its new name.
static void FlushFolder(const std::filesystem::path& folder) {
    const int handle = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    fsync(handle);
    close(handle);
}

bool ReplaceFile(const std::string& path, std::string_view bytes) {
    return ReplaceFile(path, [&] { return std::exchange(bytes, {}); });
}

bool ReplaceFile(const std::string& path, const std::function<std::string_view()>& nextPiece) {
    const std::string target = FollowLinks(path);
    if (IsTaken(target)) return false;
    {
        const FileLock lock(target);
        FileLock::Draft* draft = FileLock::Draft::Find(target);
        if (!draft || !WriteAndFlush(draft->file, nextPiece)) return false;
        draft->isRenamed = rename(draft->path.c_str(), target.c_str()) == 0;
        if (!draft->isRenamed) return false;
    }
    FlushFolder(std::filesystem::path(target).parent_path());
    return true;
}
} // namespace App
