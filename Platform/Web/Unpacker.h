#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct z_stream_s;

namespace Web {
/// Unpacks gzip or zlib data as it arrives. The caller fetches the result piece by piece, since a few bytes can unpack
/// to gigabytes.
class Unpacker {
public:
    Unpacker();
    void Add(std::span<const uint8_t> packed);
    std::span<const uint8_t> Unpack(); // valid until the next call; empty when there is no more for now

    bool HasFailed() const { return m_State == kFailed; }
    bool IsWhole() const { return m_State == kAtStart || m_State == kAtEnd; }

private:
    enum { kAtStart, kInside, kAtEnd, kFailed } m_State = kAtStart;
    std::unique_ptr<z_stream_s, void (*)(z_stream_s*)> m_Stream;
    std::vector<uint8_t> m_Input, m_Piece;
    size_t m_UsedInput = 0;
};
} // namespace Web
