#include "Runtime/Core/Files/PathNames.h"
#include <algorithm>

std::string AppendPathName(std::string_view a, std::string_view b) {
    if (a.empty()) return std::string(b);
    if (b.empty()) return std::string(a);
    if (a.ends_with('/')) a.remove_suffix(1);
    if (b.starts_with('/')) b.remove_prefix(1);
    std::string joined;
    joined.reserve(a.size() + 1 + b.size());
    return joined.append(a).append(1, '/').append(b);
}

std::string AppendPathNameExtension(std::string_view path, std::string_view extension) {
    std::string result(path);
    if (!extension.empty()) result.append(1, '.').append(extension);
    return result;
}

/// Position of the last "." in the last path component, or npos.
static size_t FindExtension(std::string_view path) {
    size_t dot = path.rfind('.'), slash = path.rfind('/');
    return dot != path.npos && slash != path.npos && dot < slash ? path.npos : dot;
}

std::string GetPathNameExtension(std::string_view path) {
    size_t dot = FindExtension(path);
    return std::string(dot == path.npos ? "" : path.substr(dot + 1));
}

std::string DeletePathNameExtension(std::string_view path) { return std::string(path.substr(0, FindExtension(path))); }

std::string GetLastPathNameComponent(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }

std::string DeleteLastPathNameComponent(std::string_view path) {
    size_t slash = path.rfind('/');
    return std::string(path.substr(0, slash == path.npos ? 0 : slash));
}

std::vector<std::string> SplitString(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    for (size_t start = 0; start < text.size();) {
        size_t end = std::min(text.find(separator, start), text.size());
        if (end > start) pieces.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
    return pieces;
}

void ConvertBackslashesToSlashes(std::string& path) { std::replace(path.begin(), path.end(), '\\', '/'); }

/// Removes everything before the `count`th slash from `start` on, or the last one if there are fewer.
static void RemoveThroughSlashes(std::string& path, size_t start, int count) {
    for (; count > 0; count--) {
        const size_t slash = path.find('/', start);
        if (slash == path.npos) break;
        start = slash + 1;
    }
    path.erase(0, start - 1);
}

std::string RemovePathRootPrefix(std::string_view original) {
    std::string path(original);
    ConvertBackslashesToSlashes(path);
    if (path.starts_with("//?/")) // extended-length path: a drive, a device or a network share
        RemoveThroughSlashes(path, path.compare(4, 4, "UNC/") == 0 ? 9 : 5, path.find(':', 4) != path.npos ? 1 : 2);
    if (path.starts_with("//./")) RemoveThroughSlashes(path, 5, 1); // device path
    if (path.starts_with("//")) RemoveThroughSlashes(path, 3, 2);   // network share: server and share name
    if (size_t colon = path.find(':'); colon != path.npos) path.erase(0, colon + 1); // drive letter
    return path;
}

std::string NormalizePathName(std::string_view original, bool relative) {
    std::string path = RemovePathRootPrefix(original);
    bool fromRoot = path.starts_with('/') && !relative, isFolder = path.ends_with('/');

    std::vector<std::string> kept;
    for (std::string& piece : SplitString(path, '/')) {
        if (piece == ".") continue;
        if (piece != "..")
            kept.push_back(std::move(piece));
        else if (!kept.empty())
            kept.pop_back();
        else if (!relative)
            kept.push_back(std::move(piece));
    }

    std::string result;
    for (const std::string& piece : kept) {
        if (fromRoot || !result.empty()) result += '/';
        result += piece;
    }
    return isFolder && !result.empty() ? result + '/' : result;
}
