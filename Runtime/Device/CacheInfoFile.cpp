#include "Runtime/Device/CacheInfoFile.h"
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/System/SystemQueries.h"
#include <charconv>

static constexpr const char* kInfoName = "__info";

static bool WriteInfo(const std::string& folder, const std::string& text) {
    File file;
    const std::string path = AppendPathName(folder, kInfoName);
    if (!file.Open(path, kWriteNewFile, kSilentOpen | kRetryOpen)) return false;
    ExcludeFromBackup(path);
    return file.Write(text.data(), text.size()) && file.Close();
}

size_t WriteEntryInfo(const std::string& folder, const std::vector<std::string>& names, int64_t time) {
    std::string text = "-1\n" + std::to_string(time) + "\n" + std::to_string(names.size()) + "\n";
    for (const std::string& name : names) text += name + "\n";
    return WriteInfo(folder, text) ? text.size() : 0;
}

static int64_t ToNumber(const std::string& text) {
    int64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

bool ReadEntryInfo(const std::string& folder, int64_t& time, std::vector<std::string>* names) {
    std::string text;
    const std::string path = AppendPathName(folder, kInfoName);
    if (!IsFileCreated(path) || !ReadTextFile(text, path)) return false;
    std::vector<std::string> lines = SplitString(text, '\n');
    if (lines.size() < 3 || ToNumber(lines[0]) >= 0) return false;
    time = ToNumber(lines[1]);
    if (!names) return true;
    const int64_t count = ToNumber(lines[2]);
    if (count < 0 || uint64_t(count) > lines.size() - 3) return false;
    names->assign(lines.begin() + 3, lines.begin() + 3 + count);
    return true;
}

bool WriteCacheInfo(const std::string& folder, int64_t expirationTime, int64_t oldestEntry) {
    constexpr int kFormatVersion = 1;
    return IsDirectoryCreated(folder) && WriteInfo(folder, FormatString("%lld\n%d\n%lld\n", (long long)expirationTime,
                                                                        kFormatVersion, (long long)oldestEntry));
}
