#include "Runtime/Core/Hash/Hash128.h"
#include <random>

void NewGUIDBytes(Hash128& guid) {
    std::random_device random;
    for (uint32_t& word : guid.words) word = random();
    // A random UUID has version 4 in byte 6 and variant 1 in byte 8.
    guid.words[1] = (guid.words[1] & 0xFF0FFFFF) | 0x00400000;
    guid.words[2] = (guid.words[2] & 0xFFFFFF3F) | 0x00000080;
}

void Hash128ToHexChars(const Hash128& hash, char* text) {
    for (uint32_t word : hash.words)
        for (int digit = 0; digit < 8; digit++, word >>= 4) *text++ = "0123456789abcdef"[word & 15];
}

std::string Hash128ToHexString(const Hash128& hash) {
    std::string text(32, 0);
    Hash128ToHexChars(hash, text.data());
    return text;
}
