#include "ScriptCore/BinaryWriter.h"

#include "ScriptCore/Exception.h"
#include "ScriptCore/Unicode.h"

namespace Script {

void BinaryWriter::WriteCharacter(char16_t character) {
    if ((character & 0xF800) == 0xD800) throw ArgumentException("Half of a character can't be written alone.");
    std::string utf8 = ToUtf8({&character, 1});
    m_Stream->Write(utf8.data(), int(utf8.size()));
}
void BinaryWriter::Write(const String& text) {
    if (text == nullptr) throw ArgumentNullException("A null text can't be written.");
    std::string utf8 = text.Utf8();
    uint32_t left = uint32_t(utf8.size());
    for (; left >= 0x80; left >>= 7) Write(uint8_t(left | 0x80));
    Write(uint8_t(left));
    m_Stream->Write(utf8.data(), int(utf8.size()));
}

} // namespace Script
