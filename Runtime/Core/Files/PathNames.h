#pragma once
#include <string>
#include <string_view>
#include <vector>

// Pure text functions: the file system is never asked. The separator is "/".

/// Joins both with exactly one "/". If one is empty, the result is the other.
std::string AppendPathName(std::string_view a, std::string_view b);
std::string AppendPathNameExtension(std::string_view path, std::string_view extension); // "a", "b" give "a.b"

std::string GetPathNameExtension(std::string_view path);    // "a/b.tar.gz" gives "gz"
std::string DeletePathNameExtension(std::string_view path); // "a/b.tar.gz" gives "a/b.tar"
std::string GetLastPathNameComponent(std::string_view path);
std::string DeleteLastPathNameComponent(std::string_view path); // empty if there is no "/"

std::vector<std::string> SplitString(std::string_view text, char separator); // drops empty pieces

void ConvertBackslashesToSlashes(std::string& path);
/// Removes the drive, device or network share from a Windows path, and turns its backslashes into slashes.
std::string RemovePathRootPrefix(std::string_view path);
/// Resolves ".", ".." and "//" and removes the root prefix. A relative result never leads out of the folder that it is
/// appended to.
std::string NormalizePathName(std::string_view path, bool relative);
