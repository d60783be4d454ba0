#pragma once
#include <cstddef>
#include <set>
#include <string>
#include <string_view>

// Whole files and directories. Paths that don't begin with "/" lie in the base directory.

void SetCurrentDirectory(std::string_view path); // the base directory: the player's data folder
std::string MakeAbsolutePath(std::string_view path);

bool IsFileCreated(std::string_view path);
bool IsDirectoryCreated(std::string_view path);
size_t GetFileLength(std::string_view path); // 0 when the file cannot be opened

bool ReadFileIntoBuffer(std::string_view path, void* buffer, size_t length); // false when the file is shorter
bool ReadTextFile(std::string& text, std::string_view path);
bool WriteBytesToFile(const void* data, size_t length, std::string_view path);

bool CreateDirectory(std::string_view path);                     // also true when the directory exists
bool CreateDirectoryRecursive(std::string_view path);            // creates missing parents too
bool DeleteFileOrDirectory(std::string_view path);               // including a directory's contents
bool RenameFile(const std::string& from, const std::string& to); // doesn't apply the base directory

/// Adds the paths of a directory's entries, without hidden ones, backups and temporary files.
bool GetFolderContents(std::string_view path, std::set<std::string>& paths);

/// Whether the file, or any file in the directory, is locked (see File::Lock).
bool IsFileOrDirectoryInUse(std::string_view path);
