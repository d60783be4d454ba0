#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Time.h"
#include <sys/file.h>

FILE* OpenFileStdio(std::string_view path, FileMode mode) {
    static constexpr const char* kModes[] = {"rb", "wb", "r+b", "ab"};
    if (unsigned(mode) >= std::size(kModes)) return nullptr;
    return fopen(MakeAbsolutePath(path).c_str(), kModes[mode]);
}

bool File::Open(std::string_view path, FileMode mode, int flags) {
    Close();
    m_Path = path;
    m_Position = 0;
    m_Direction = Direction::None;
    m_Handle = OpenFileStdio(path, mode);
    const int retries = flags & kRetryOpen ? 4 : 0;
    for (int retry = 0; !m_Handle && retry < retries; retry++) {
        SleepSeconds(0.2); // another process may be writing the file
        m_Handle = OpenFileStdio(path, mode);
    }
    if (!m_Handle) {
        if (!(flags & kSilentOpen)) ReportError("Failed to open file at path: %s", m_Path.c_str());
        return false;
    }
    if (mode == kAppendToFile) {
        fseeko(m_Handle, 0, SEEK_END);
        m_Position = size_t(ftello(m_Handle));
    }
    return true;
}

bool File::Close() {
    bool stored = !m_Handle || fclose(m_Handle) == 0;
    if (!stored) ReportError("Closing file %s", m_Path.c_str());
    m_Handle = nullptr;
    m_Path.clear();
    return stored;
}

bool File::Prepare(size_t offset, Direction direction) {
    bool known = offset != kUnknown; // after a failure it is unknown where Write(data, length) continues
    if (known && offset == m_Position && (direction == m_Direction || m_Direction == Direction::None)) {
        m_Direction = direction;
        return true;
    }
    m_Direction = direction;
    if (known && fseeko(m_Handle, off_t(offset), SEEK_SET) == 0) {
        m_Position = offset;
        return true;
    }
    m_Position = kUnknown;
    return false;
}

size_t File::Read(size_t offset, void* buffer, size_t length) {
    if (!m_Handle) {
        ReportError("Reading failed because the file was not opened");
        return 0;
    }
    if (!Prepare(offset, Direction::Read)) return 0;
    clearerr(m_Handle);
    size_t count = fread(buffer, 1, length, m_Handle);
    if (count < length && ferror(m_Handle)) {
        m_Position = kUnknown;
        return 0;
    }
    m_Position += count;
    return count;
}

bool File::Write(size_t offset, const void* data, size_t length) {
    if (!m_Handle) {
        ReportError("Writing failed because the file was not opened");
        return false;
    }
    if (!Prepare(offset, Direction::Write)) return false;
    if (fwrite(data, 1, length, m_Handle) != length) {
        m_Position = kUnknown;
        return false;
    }
    m_Position += length;
    return true;
}

bool File::Write(const void* data, size_t length) { return Write(m_Position, data, length); }

bool File::Lock() { return m_Handle && flock(fileno(m_Handle), LOCK_EX | LOCK_NB) == 0; }
