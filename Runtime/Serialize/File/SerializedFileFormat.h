#pragma once
#include <cstddef>
#include <cstdint>

/// What the reader and the writer of serialized files share. The newest version of the format:
///     header      sizes and version, four big-endian words; the byte order; 3 unused bytes
///     metadata    engine version, build target, type trees, width of local IDs; the objects; the files they refer to
///     data        the objects, each in its stored form
namespace SerializedFileFormat {
constexpr size_t kHeaderSize = 20;
constexpr uint32_t kNewestVersion = 9;
constexpr char kEngineVersion[] = "4.6.7f1";
constexpr int16_t kFormerClassID = 1012, kCurrentClassID = 1011; // one class was renumbered

inline uint32_t GetBigEndian(const uint8_t* from) {
    return uint32_t(from[0]) << 24 | uint32_t(from[1]) << 16 | uint32_t(from[2]) << 8 | from[3];
}
inline void PutBigEndian(uint8_t* to, uint32_t value) {
    for (int i = 0; i < 4; ++i) to[i] = uint8_t(value >> (24 - 8 * i));
}
} // namespace SerializedFileFormat
