#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace App {
/// Ends the name of the file that the bytes go to first. A process that is killed may leave one behind.
constexpr const char* kDraftSuffix = ".ulmar-draft";

/// The right to write a file, for as long as it lasts. Other threads and processes that want it wait, so what is read
/// of the file meanwhile holds until it is replaced. A thread that has it already gets it at once; its locks end in the
/// reverse order. Creates the folders on the way to the file. Without a right to the folder it keeps nobody out, and
/// ReplaceFile fails.
class FileLock {
public:
    explicit FileLock(const std::string& path);
    ~FileLock();
    FileLock(const FileLock&) = delete;

    struct Draft;

private:
    std::unique_ptr<Draft> m_Draft; // none when this thread had the lock already
};

/// Makes the file hold these bytes and no others, even when the process or the machine ends meanwhile: it then still
/// has its old ones. Creates the folders on the way to it. A symbolic link stays, and the file that it leads to is
/// replaced. After false, errno tells why.
bool ReplaceFile(const std::string& path, std::string_view bytes);
/// The same with bytes that come piece by piece, up to an empty one. The function may throw.
bool ReplaceFile(const std::string& path, const std::function<std::string_view()>& nextPiece);
} // namespace App
