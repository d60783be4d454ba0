#include "Platform/Web/Unpacker.h"
#include <zlib.h>

namespace Web {
static void EndStream(z_stream* stream) {
    inflateEnd(stream);
    delete stream;
}

Unpacker::Unpacker() : m_Stream(new z_stream(), EndStream), m_Piece(64 * 1024) {
    constexpr int kEitherHeader = 32;
    if (inflateInit2(m_Stream.get(), MAX_WBITS + kEitherHeader) != Z_OK) m_State = kFailed;
}

void Unpacker::Add(std::span<const uint8_t> packed) {
    if (m_State == kAtStart && !packed.empty()) m_State = kInside;
    if (m_State == kInside) m_Input.insert(m_Input.end(), packed.begin(), packed.end()); // ignores a tail after the end
}

std::span<const uint8_t> Unpacker::Unpack() {
    if (m_State != kInside) return {};
    m_Stream->next_in = m_Input.data() + m_UsedInput;
    m_Stream->avail_in = uInt(m_Input.size() - m_UsedInput);
    m_Stream->next_out = m_Piece.data();
    m_Stream->avail_out = uInt(m_Piece.size());
    const int result = inflate(m_Stream.get(), Z_NO_FLUSH);
    if (result == Z_STREAM_END)
        m_State = kAtEnd;
    else if (result != Z_OK && result != Z_BUF_ERROR)
        m_State = kFailed;

    m_UsedInput = m_Input.size() - m_Stream->avail_in;
    if (m_Stream->avail_in == 0) {
        m_Input.clear();
        m_UsedInput = 0;
    }
    return std::span(m_Piece).first(m_Piece.size() - m_Stream->avail_out);
}
} // namespace Web
