#pragma once
#include "ScriptCore/Number.h"
#include "ScriptCore/Stream.h"

namespace Script {

/// Reads what a BinaryWriter wrote. Throws EndOfStreamException when the data ends within a value.
class BinaryReader {
public:
    explicit BinaryReader(Ref<Stream> stream) : m_Stream(std::move(stream)) {}
    const Ref<Stream>& BaseStream() const { return m_Stream; }
    void Close() { m_Stream->Close(); }

    template <Number T> T Read() {
        if constexpr (std::is_same_v<T, bool>) {
            return Read<uint8_t>() != 0;
        } else if constexpr (std::is_same_v<T, char16_t>) {
            return ReadCharacter();
        } else {
            T number;
            Fill(&number, sizeof(number));
            return number;
        }
    }
    String ReadString();
    Bytes ReadBytes(int count); ///< returns fewer at the end of the stream

private:
    void Fill(void* to, int count);
    char16_t ReadCharacter();
    Ref<Stream> m_Stream;
};

} // namespace Script
