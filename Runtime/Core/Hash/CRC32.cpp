#include "Runtime/Core/Hash/CRC32.h"
#include <zlib.h>

uint32_t CRC32Update(uint32_t state, const void* data, size_t length) {
    if (!length) return state; // zlib starts a new checksum when it gets a null pointer
    return ~uint32_t(crc32_z(~state, static_cast<const Bytef*>(data), length));
}
