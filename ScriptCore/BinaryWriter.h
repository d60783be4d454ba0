#pragma once
#include "ScriptCore/Number.h"
#include "ScriptCore/Stream.h"

namespace Script {

/// Writes values without gaps or type information, numbers in little-endian order.
class BinaryWriter {
public:
    explicit BinaryWriter(Ref<Stream> stream) : m_Stream(std::move(stream)) {}
    const Ref<Stream>& BaseStream() const { return m_Stream; }
    void Close() { m_Stream->Close(); }

    template <Number T> void Write(T number) {
        static_assert(std::endian::native == std::endian::little);
        if constexpr (std::is_same_v<T, char16_t>)
            WriteCharacter(number);
        else
            m_Stream->Write(&number, sizeof(number));
    }
    void Write(const String& text); ///< its length in bytes as LEB128, then UTF-8
    void Write(const Bytes& bytes) { m_Stream->Write(bytes.data(), bytes.Count()); } ///< without their count

private:
    void WriteCharacter(char16_t character); ///< in UTF-8
    Ref<Stream> m_Stream;
};

} // namespace Script
