/*
 * Creates, deletes and lists folders with the std::filesystem calls that report through an error
 * code, which Check turns into script exceptions. Paths are first converted by File::ToSystemPath.
 * Both listing methods are GetNames with a different flag and pattern.
 */
#include "ScriptCore/Directory.h"

#include <algorithm>
#include <filesystem>
#include <fnmatch.h>

#include "ScriptCore/Exception.h"
#include "ScriptCore/File.h"

namespace Script {
namespace fs = std::filesystem;

static void Check(std::error_code error, const String& path, const char* what) {
    if (error == std::errc::no_such_file_or_directory)
        throw DirectoryNotFoundException("There is no folder '" + path + "'.");
    if (error) throw IOException("The folder '" + path + "' can't be " + what + ": " + error.message() + ".");
}

bool Directory::Exists(const String& path) {
    std::error_code error;
    // The error is dropped: a path that can't be examined counts as no folder.
    return fs::is_directory(File::ToSystemPath(path), error);
}

void Directory::CreateDirectory(const String& path) {
    std::error_code error;
    fs::create_directories(File::ToSystemPath(path), error);
    Check(error, path, "created");
}

void Directory::Delete(const String& path, bool recursive) {
    std::error_code error;
    // Without recursive, only an empty folder can be deleted. Neither call reports a missing
    // folder as an error.
    recursive ? fs::remove_all(File::ToSystemPath(path), error) : fs::remove(File::ToSystemPath(path), error);
    Check(error, path, "deleted");
}

void Directory::Move(const String& from, const String& to) { File::Move(from, to); }

static Array<String> GetNames(const String& path, bool ofFolders, const String& searchPattern) {
    // fnmatch would read [ as the start of a character set, so each becomes a set holding only
    // itself: "a[1]*" turns into "a[[]1]*".
    const std::string pattern = searchPattern.Replace("[", "[[]").Utf8();
    std::vector<std::string> names;
    // Failing to examine a single entry goes into ignored, so it doesn't end the listing as a
    // failure of the folder does.
    std::error_code error, ignored;
    for (fs::directory_iterator entry(File::ToSystemPath(path), error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (File::IsDraft(name)) continue; // a game that lists its saves would take it for a damaged one
        if (entry->is_directory(ignored) == ofFolders && fnmatch(pattern.c_str(), name.c_str(), FNM_NOESCAPE) == 0)
            names.push_back(name);
    }
    Check(error, path, "listed");
    // The file system promises no order. This one goes by bytes, so "B" comes before "a".
    std::ranges::sort(names);
    return Array<String>(names.begin(), names.end());
}

Array<String> Directory::GetDirectories(const String& path) { return GetNames(path, true, "*"); }
Array<String> Directory::GetFiles(const String& path, const String& searchPattern) {
    return GetNames(path, false, searchPattern);
}

} // namespace Script
