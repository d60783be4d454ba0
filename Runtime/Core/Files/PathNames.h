#pragma once
#include <string>
#include <string_view>
#include <vector>

// Paths use "/" alone, and are never looked up here: these functions only take texts apart and put them together.

/// Both with exactly one "/" between; one alone when the other is empty.
std::string AppendPathName(std::string_view a, std::string_view b);
std::string AppendPathNameExtension(std::string_view path, std::string_view extension); // "a", "b" give "a.b"

std::string GetPathNameExtension(std::string_view path);    // of "a/b.tar.gz": "gz"
std::string DeletePathNameExtension(std::string_view path); // of "a/b.tar.gz": "a/b.tar"
std::string GetLastPathNameComponent(std::string_view path);
std::string DeleteLastPathNameComponent(std::string_view path); // empty without a "/"

std::vector<std::string> SplitString(std::string_view text, char separator); // without the empty pieces

void ConvertBackslashesToSlashes(std::string& path);
/// Drops the drive, device or network share of a path from another system, and turns its backslashes.
std::string RemovePathRootPrefix(std::string_view path);
/// The same path without ".", "..", "//" and root prefix. A relative one never leaves the folder that it is joined to.
std::string NormalizePathName(std::string_view path, bool relative);
