#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The file "__info" in the folder of a cached download: when it was written, and the names of the container's files.

size_t WriteEntryInfo(const std::string& folder, const std::vector<std::string>& names, int64_t time); // 0 on failure
/// False when the folder has no such file, or not all of it. Times are seconds since 1970.
bool ReadEntryInfo(const std::string& folder, int64_t& time, std::vector<std::string>* names = nullptr);

/// The same name in the folder of a whole cache: when it expires, and when its oldest entry was written.
bool WriteCacheInfo(const std::string& folder, int64_t expirationTime, int64_t oldestEntry);
