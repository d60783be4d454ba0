#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The file "__info" in the folder of a cached download: when it was written, and the names of the container's files.

// Returns the file's size, or 0 on failure.
size_t WriteEntryInfo(const std::string& folder, const std::vector<std::string>& names, int64_t time);
/// Returns false if the file is missing or incomplete. Times are in seconds since 1970.
bool ReadEntryInfo(const std::string& folder, int64_t& time, std::vector<std::string>* names = nullptr);

/// Writes the "__info" of a whole cache: when it expires, and when its oldest entry was written.
bool WriteCacheInfo(const std::string& folder, int64_t expirationTime, int64_t oldestEntry);
