#include "ScriptCore/FileStream.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "ScriptCore/Exception.h"
#include "ScriptCore/File.h"
#include "ScriptCore/Type.h"

namespace Script {

void FileStream::Describe(Description<FileStream>& type) { type.Class<Stream>("System.IO.FileStream"); }

FileStream::FileStream(const String& path, FileMode mode) : m_Path(path) {
    const std::string name = File::ToSystemPath(path);
    const int ways[] = {O_RDWR | O_CREAT | O_TRUNC, O_RDWR, O_RDWR | O_CREAT};
    int file = open(name.c_str(), ways[int(mode)] | O_CLOEXEC, 0666);
    const char* access = "r+b";
    if (file < 0 && mode == FileMode::Open && (errno == EACCES || errno == EROFS)) {
        file = open(name.c_str(), O_RDONLY | O_CLOEXEC);
        access = "rb";
    }
    if (file < 0 && errno == ENOENT) {
        if (mode == FileMode::Open) throw FileNotFoundException("There is no file '" + path + "'.");
        throw DirectoryNotFoundException("The folder of '" + path + "' doesn't exist.");
    }
    m_File = file < 0 ? nullptr : fdopen(file, access);
    if (!m_File) Fail("opened");
    if (mode == FileMode::Append) SetPosition(Length());
}
FileStream::~FileStream() {
    if (m_File) std::fclose(m_File);
}
void FileStream::Close() {
    if (m_File && std::fclose(std::exchange(m_File, nullptr))) Fail("written to the end");
}
void FileStream::Fail(const char* what) const {
    int error = errno;
    throw IOException("'" + m_Path + "' can't be " + what + ": " + std::strerror(error) + ".");
}

/// The file, moved to the stream's position. C requires a seek between reading and writing, even to the same position.
std::FILE* FileStream::At(bool forWriting) {
    if (!m_File) throw InvalidOperationException("'" + m_Path + "' was closed.");
    if (m_FilePosition != m_Position || forWriting != m_WasWritten)
        if (fseeko(m_File, m_Position, SEEK_SET)) Fail("read there");
    m_WasWritten = forWriting;
    return m_File;
}
int FileStream::Read(void* to, int count) {
    size_t read = std::fread(to, 1, size_t(count), At(false));
    if (std::ferror(m_File)) Fail("read");
    m_FilePosition = m_Position += int64_t(read);
    return int(read);
}
void FileStream::Write(const void* from, int count) {
    if (std::fwrite(from, 1, size_t(count), At(true)) != size_t(count)) Fail("written");
    m_FilePosition = m_Position += count;
}
int64_t FileStream::Length() const {
    struct stat file;
    if (!m_File || std::fflush(m_File) || fstat(fileno(m_File), &file)) Fail("measured");
    return file.st_size;
}
void FileStream::SetLength(int64_t length) {
    if (std::fflush(At(true)) || ftruncate(fileno(m_File), length)) Fail("resized");
    m_Position = std::min(m_Position, length);
}

} // namespace Script
