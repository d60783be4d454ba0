#pragma once
#include <cstddef>
#include <cstdio>
#include <string>
#include <string_view>

enum FileMode : int { kReadFile, kWriteNewFile, kReadWriteFile, kAppendToFile };
enum FileOpenFlags : int { kReportOpenFailure = 0, kSilentOpen = 1, kRetryOpen = 2 };

/// An open file. It seeks only when a read or write doesn't continue where the last one ended. Not thread-safe.
class File {
public:
    File() = default;
    ~File() { Close(); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    /// Paths that don't begin with "/" lie in the base directory (see SetCurrentDirectory).
    bool Open(std::string_view path, FileMode mode, int flags = kReportOpenFailure);
    /// Returns false, with a report, when buffered data could not be written.
    bool Close();
    bool IsOpen() const { return m_Handle; }

    size_t Read(size_t offset, void* buffer, size_t length); // bytes read: fewer at the file's end, 0 on failure
    bool Write(size_t offset, const void* data, size_t length);
    bool Write(const void* data, size_t length); // where the last read or write ended

    /// Marks the file as in use (see IsFileOrDirectoryInUse) until it is closed. Returns false when it is in use
    /// already.
    bool Lock();

    size_t GetPosition() const { return m_Position; }

private:
    static constexpr size_t kUnknown = size_t(-1);
    enum class Direction : unsigned char { None, Read, Write };
    bool Prepare(size_t offset, Direction direction);

    size_t m_Position = 0; // kUnknown after a failure
    std::string m_Path;
    FILE* m_Handle = nullptr;
    Direction m_Direction = Direction::None; // C streams must seek between reading and writing
};

FILE* OpenFileStdio(std::string_view path, FileMode mode); // null on failure
