#include "Runtime/Core/Text/Hexadecimal.h"

static unsigned GetDigit(char c) { return unsigned(c <= '9' ? c - '0' : c <= 'Z' ? c - 'A' + 10 : c - 'a' + 10); }

void HexStringToBytes(std::string_view text, size_t count, uint8_t* bytes) {
    auto digit = [text](size_t i) { return i < text.size() ? GetDigit(text[i]) : 0; };
    for (size_t i = 0; i < count; i++) bytes[i] = uint8_t(digit(2 * i) << 4 | digit(2 * i + 1));
}

void BytesToHexChars(const void* bytes, size_t count, char* text) {
    static constexpr char kDigits[] = "0123456789abcdef";
    for (size_t i = 0; i < count; i++) {
        uint8_t byte = static_cast<const uint8_t*>(bytes)[i];
        *text++ = kDigits[byte >> 4];
        *text++ = kDigits[byte & 15];
    }
}

std::string BytesToHexString(const void* bytes, size_t count) {
    std::string text(2 * count, 0);
    BytesToHexChars(bytes, count, text.data());
    return text;
}
