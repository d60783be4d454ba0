#include "ScriptCore/Base64.h"

#include <openssl/evp.h>

#include "ScriptCore/Exception.h"

namespace Script {

String ToBase64String(std::span<const uint8_t> bytes) {
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), int(bytes.size()));
    return text;
}

Bytes FromBase64String(const String& text) {
    std::string digits = text.Utf8();
    std::erase_if(digits, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
    const size_t padding = digits.size() - std::min(digits.find('='), digits.size());
    const bool isPaddedWell = digits.size() % 4 == 0 && padding <= 2 && (padding == 0 || digits.back() == '=');

    Bytes bytes(digits.size() / 4 * 3);
    const auto* from = reinterpret_cast<const uint8_t*>(digits.data());
    if (!isPaddedWell || EVP_DecodeBlock(bytes.data(), from, int(digits.size())) != bytes.Count())
        throw FormatException("The text is not Base64.");
    bytes.resize(bytes.size() - padding);
    return bytes;
}

} // namespace Script
