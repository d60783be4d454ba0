#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace App {
/// Suffix of the temporary file that is written first. A process that is killed may leave one behind.
constexpr const char* kDraftSuffix = ".ulmar-draft";

/// Keeps other threads and processes from writing a file, so that what is read of it meanwhile stays true until it is
/// replaced. A thread may lock a file again; its locks end in the reverse order. Creates the folders on the way to the
/// file. Where the folder can't be written to, it locks nothing, and ReplaceFile fails.
class FileLock {
public:
    explicit FileLock(const std::string& path);
    ~FileLock();
    FileLock(const FileLock&) = delete;

    struct Draft;

private:
    std::unique_ptr<Draft> m_Draft; // null if this thread had the lock already
};

/// Replaces the file's contents in one step: if the process or the machine fails meanwhile, it has the old ones.
/// Creates the folders on the way to it. A symbolic link stays, and the file that it leads to is replaced. After false,
/// errno tells why.
bool ReplaceFile(const std::string& path, std::string_view bytes);
/// Replaces the file's contents with those that nextPiece returns, up to an empty piece. The function may throw.
bool ReplaceFile(const std::string& path, const std::function<std::string_view()>& nextPiece);
} // namespace App
