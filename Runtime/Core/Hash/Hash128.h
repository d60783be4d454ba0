#pragma once
#include <array>
#include <cstdint>
#include <string>

struct Hash128 {
    std::array<uint32_t, 4> words = {};
    auto operator<=>(const Hash128&) const = default;
};

void NewGUIDBytes(Hash128& guid); // unlike any other, anywhere

/// The digits of each word from the least significant on: 0x12345678 reads "87654321".
void Hash128ToHexChars(const Hash128& hash, char* text); // 32 characters, no terminator
std::string Hash128ToHexString(const Hash128& hash);
