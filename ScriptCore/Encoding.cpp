#include "ScriptCore/Encoding.h"

#include <cstring>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Unicode.h"

namespace Script {

constinit const Encoding Encoding::UTF8{"utf-8"}, Encoding::Unicode{"utf-16"}, Encoding::ASCII{"us-ascii"};

Bytes Encoding::GetBytes(const String& text) const {
    if (text == nullptr) throw ArgumentNullException("A null text has no bytes.");
    if (this == &Unicode) {
        Bytes bytes(size_t(text.Length()) * 2);
        if (text.Length()) std::memcpy(bytes.data(), text.View().data(), bytes.size());
        return bytes;
    }
    if (this == &UTF8) {
        std::string utf8 = text.Utf8();
        return Bytes(utf8.begin(), utf8.end());
    }
    Bytes bytes;
    for (char16_t c : text.View()) bytes.Add(c < 0x80 ? uint8_t(c) : '?');
    return bytes;
}
String Encoding::GetString(std::span<const uint8_t> bytes) const {
    if (this == &UTF8) return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    std::u16string text;
    if (this == &Unicode) {
        for (size_t i = 0; i + 1 < bytes.size(); i += 2) text += char16_t(bytes[i] | bytes[i + 1] << 8);
        if (bytes.size() % 2) text += u'\uFFFD';
    } else {
        for (uint8_t byte : bytes) text += byte < 0x80 ? char16_t(byte) : u'?';
    }
    return String(text);
}

} // namespace Script
