#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

/// Two characters a byte, the high digit first. Characters are not checked; those beyond the text count as 0.
void HexStringToBytes(std::string_view text, size_t count, uint8_t* bytes);

void BytesToHexChars(const void* bytes, size_t count, char* text); // 2 * count characters, no terminator
std::string BytesToHexString(const void* bytes, size_t count);
