#include "ScriptCore/BinaryReader.h"

#include <algorithm>
#include <bit>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Unicode.h"

namespace Script {

void BinaryReader::Fill(void* to, int count) {
    if (m_Stream->Read(to, count) != count) throw EndOfStreamException("The data ends in the middle of a value.");
}
char16_t BinaryReader::ReadCharacter() {
    char utf8[4] = {Read<char>()};
    int length = std::countl_one(uint8_t(utf8[0]));
    if (length > 1 && length < 4) Fill(utf8 + 1, length - 1);
    return ToUtf16({utf8, size_t(std::clamp(length, 1, 3))})[0];
}
String BinaryReader::ReadString() {
    uint64_t length = 0;
    for (int shift = 0;; shift += 7) {
        if (shift > 28) throw FormatException("The length of a text is damaged.");
        uint8_t byte = Read<uint8_t>();
        length |= uint64_t(byte & 0x7F) << shift;
        if (byte < 0x80) break;
    }
    if (length > uint64_t(m_Stream->Length() - m_Stream->Position())) // before memory is taken for it
        throw EndOfStreamException("The data ends in the middle of a text.");
    std::string utf8(size_t(length), '\0');
    Fill(utf8.data(), int(length));
    return utf8;
}
Bytes BinaryReader::ReadBytes(int count) {
    if (count < 0) throw ArgumentOutOfRangeException("Fewer than 0 bytes can't be read.");
    int64_t left = std::max<int64_t>(0, m_Stream->Length() - m_Stream->Position());
    Bytes bytes(static_cast<size_t>(std::min<int64_t>(count, left)));
    bytes.resize(size_t(m_Stream->Read(bytes.data(), bytes.Count())));
    return bytes;
}

} // namespace Script
