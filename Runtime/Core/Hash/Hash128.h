#pragma once
#include <array>
#include <cstdint>
#include <string>

struct Hash128 {
    std::array<uint32_t, 4> words = {};
    auto operator<=>(const Hash128&) const = default;
};

void NewGUIDBytes(Hash128& guid); // a random UUID

/// Writes each word's hexadecimal digits from the least significant on: 0x12345678 gives "87654321".
void Hash128ToHexChars(const Hash128& hash, char* text); // 32 characters, no terminator
std::string Hash128ToHexString(const Hash128& hash);
