#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>

// The CRC-32 of zlib. It verifies downloads, and names animation states, paths and properties. The running state is a
// plain value:
//     uint32_t state = CRC32Begin();
//     state = CRC32Update(state, piece, length); ...
//     uint32_t checksum = CRC32End(state);
constexpr uint32_t CRC32Begin() { return 0xFFFFFFFF; }
uint32_t CRC32Update(uint32_t state, const void* data, size_t length);
constexpr uint32_t CRC32End(uint32_t state) { return ~state; }

inline uint32_t CRC32(const void* data, size_t length) { return CRC32End(CRC32Update(CRC32Begin(), data, length)); }

/// The hash that stands for a name in animation data. The name ends at its first zero byte.
inline uint32_t CRC32Name(std::string_view name) {
    name = name.substr(0, name.find('\0'));
    return CRC32(name.data(), name.size());
}
