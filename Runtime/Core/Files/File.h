#pragma once
#include <cstddef>
#include <cstdio>
#include <string>
#include <string_view>

enum FileMode : int { kReadFile, kWriteNewFile, kReadWriteFile, kAppendToFile };
enum FileOpenFlags : int { kReportOpenFailure = 0, kSilentOpen = 1, kRetryOpen = 2 };

/// An open file. It seeks only when a read or write does not follow the last one. One thread at a time.
class File {
public:
    File() = default;
    ~File() { Close(); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    /// Paths that don't begin with "/" lie in the base directory (see SetCurrentDirectory).
    bool Open(std::string_view path, FileMode mode, int flags = kReportOpenFailure);
    /// False, with a report, when something written could not be stored.
    bool Close();
    bool IsOpen() const { return m_Handle; }

    size_t Read(size_t offset, void* buffer, size_t length); // bytes read: fewer at the end, 0 on failure
    bool Write(size_t offset, const void* data, size_t length);
    bool Write(const void* data, size_t length); // where the last one ended

    /// Marks the file as in use (see IsFileOrDirectoryInUse) until it is closed; false when somebody else has.
    bool Lock();

    const std::string& GetPath() const { return m_Path; }
    size_t GetPosition() const { return m_Position; }

private:
    static constexpr size_t kUnknown = size_t(-1);
    enum class Direction : unsigned char { None, Read, Write };
    bool Prepare(size_t offset, Direction direction);

    size_t m_Position = 0; // kUnknown after a failure
    std::string m_Path;
    FILE* m_Handle = nullptr;
    Direction m_Direction = Direction::None; // the stream must seek between reading and writing
};

FILE* OpenFileStdio(std::string_view path, FileMode mode); // null on failure
