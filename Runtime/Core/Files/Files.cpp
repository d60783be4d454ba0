#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Text/Compare.h"
#include <filesystem>
#include <sys/stat.h>

static std::string s_BaseDirectory;

void SetCurrentDirectory(std::string_view path) { s_BaseDirectory = path; }

std::string MakeAbsolutePath(std::string_view path) {
    return path.starts_with('/') ? std::string(path) : AppendPathName(s_BaseDirectory, path);
}

bool IsFileCreated(std::string_view path) {
    std::error_code error;
    return std::filesystem::is_regular_file(MakeAbsolutePath(path), error);
}

bool IsDirectoryCreated(std::string_view path) {
    std::error_code error;
    return std::filesystem::is_directory(MakeAbsolutePath(path), error);
}

/// Only regular files have a length: a directory opens as well, but has no bytes to read.
static bool Measure(FILE* file, size_t& length) {
    struct stat status;
    if (fstat(fileno(file), &status) != 0 || !S_ISREG(status.st_mode)) return false;
    length = size_t(status.st_size);
    return true;
}

size_t GetFileLength(std::string_view path) {
    size_t length = 0;
    if (FILE* file = OpenFileStdio(path, kReadFile)) {
        Measure(file, length);
        fclose(file);
    }
    return length;
}

bool ReadFileIntoBuffer(std::string_view path, void* buffer, size_t length) {
    File file;
    return file.Open(path, kReadFile, kSilentOpen) && file.Read(0, buffer, length) == length;
}

bool ReadTextFile(std::string& text, std::string_view path) {
    text.clear();
    FILE* file = OpenFileStdio(path, kReadFile);
    if (!file) return false;
    size_t length = 0;
    bool whole = Measure(file, length);
    text.resize(length);
    whole = whole && fread(text.data(), 1, length, file) == length;
    if (!whole) text.clear();
    fclose(file);
    return whole;
}

bool WriteBytesToFile(const void* data, size_t length, std::string_view path) {
    File file;
    if (!file.Open(path, kWriteNewFile)) return false;
    bool written = file.Write(data, length);
    return file.Close() && written;
}

bool CreateDirectory(std::string_view path) {
    return mkdir(MakeAbsolutePath(path).c_str(), 0755) == 0 || IsDirectoryCreated(path);
}

bool CreateDirectoryRecursive(std::string_view path) {
    std::string parent = DeleteLastPathNameComponent(path);
    if (!parent.empty() && !IsDirectoryCreated(parent) && !CreateDirectoryRecursive(parent)) return false;
    return CreateDirectory(path);
}

bool DeleteFileOrDirectory(std::string_view path) {
    std::error_code error;
    return std::filesystem::remove_all(MakeAbsolutePath(path), error) > 0 && !error;
}

bool RenameFile(const std::string& from, const std::string& to) { return rename(from.c_str(), to.c_str()) == 0; }

static bool IsIgnored(std::string_view name) {
    return name.starts_with('.') || name.ends_with('~') || StrICmp(name, "cvs") == 0 ||
           (name.size() >= 4 && StrICmp(name.substr(name.size() - 4), ".tmp") == 0);
}

bool GetFolderContents(std::string_view path, std::set<std::string>& paths) {
    std::error_code error;
    std::filesystem::directory_iterator entry(MakeAbsolutePath(path), error);
    if (error) return false;
    for (; entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        std::string name = entry->path().filename();
        if (!IsIgnored(name)) paths.insert(AppendPathName(path, name));
    }
    return true;
}

bool IsFileOrDirectoryInUse(std::string_view path) {
    if (IsDirectoryCreated(path)) {
        std::set<std::string> entries;
        GetFolderContents(path, entries);
        for (const std::string& entry : entries)
            if (IsFileOrDirectoryInUse(entry)) return true;
        return false;
    }
    if (!IsFileCreated(path)) return false;
    File file;
    return !file.Open(path, kReadFile) || !file.Lock(); // closing the file unlocks it
}
