#pragma once
#include <cstdint>
#include <map>
#include <string>

/// The names and paths behind an asset's IDs, which are their CRC-32.
using StringTable = std::map<uint32_t, std::string>;
