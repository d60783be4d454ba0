#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace App {
/// Ends the name of the file that the bytes go to first. A process that is killed may leave one behind.
constexpr const char* kDraftSuffix = ".ulmar-draft";

/// Makes the file hold these bytes and no others, even when the process or the machine ends meanwhile: it then still
/// has its old ones. Creates the folders on the way to it. After false, errno tells why.
bool ReplaceFile(const std::string& path, std::string_view bytes);
/// The same with bytes that come piece by piece, up to an empty one. The function may throw.
bool ReplaceFile(const std::string& path, const std::function<std::string_view()>& nextPiece);
} // namespace App
