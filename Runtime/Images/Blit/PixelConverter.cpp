#include "Runtime/Images/Blit/PixelConverter.h"
#include <algorithm>
#include <bit>
#include <cassert>
#include <cstring>
#include <span>
#if defined(__x86_64__)
#include <tmmintrin.h>
#elif defined(__aarch64__)
#include <arm_neon.h>
#endif

namespace {
constexpr int kBlock = 16; // how many pixels are converted at a time

int GetTopBit(uint32_t mask) { return std::bit_width(mask) - 1; }
uint32_t Shift(uint32_t bits, int left) { return left >= 0 ? bits << left : bits >> -left; }

template <class Word> void Widen(const uint8_t* source, uint32_t* pixels) {
    Word words[kBlock];
    memcpy(words, source, sizeof words);
    for (int i = 0; i < kBlock; ++i) pixels[i] = words[i];
}
template <class Word> void Narrow(const uint32_t* pixels, uint8_t* destination) {
    Word words[kBlock];
    for (int i = 0; i < kBlock; ++i) words[i] = Word(pixels[i]);
    memcpy(destination, words, sizeof words);
}

void ReadBlock(const uint8_t* source, int bytesPerPixel, uint32_t* pixels) {
    switch (bytesPerPixel) {
    case 1: return Widen<uint8_t>(source, pixels);
    case 2: return Widen<uint16_t>(source, pixels);
    case 3:
        for (int i = 0; i < kBlock; ++i, source += 3)
            pixels[i] = uint32_t(source[0] | source[1] << 8 | source[2] << 16);
        return;
    default: memcpy(pixels, source, kBlock * 4);
    }
}
void WriteBlock(const uint32_t* pixels, int bytesPerPixel, uint8_t* destination) {
    switch (bytesPerPixel) {
    case 1: return Narrow<uint8_t>(pixels, destination);
    case 2: return Narrow<uint16_t>(pixels, destination);
    case 3:
        for (int i = 0; i < kBlock; ++i) memcpy(destination + i * 3, pixels + i, 3);
        return;
    default: memcpy(destination, pixels, kBlock * 4);
    }
}

/// The brightness of a pixel with one byte per channel, and red as the lowest one.
inline uint32_t MixGrey(uint32_t pixel) {
    return uint32_t((pixel & 0xFF) * 0.299f) + uint32_t((pixel >> 8 & 0xFF) * 0.587f) +
           uint32_t((pixel >> 16 & 0xFF) * 0.114f);
}

// Byte shuffles of sixteen bytes at once, where the processor has them.
#if defined(__x86_64__)
#define SHUFFLE_TARGET __attribute__((target("ssse3")))
using Bytes = __m128i;
bool HasShuffle() { return __builtin_cpu_supports("ssse3"); }
SHUFFLE_TARGET inline Bytes Shuffle(Bytes bytes, Bytes order) { return _mm_shuffle_epi8(bytes, order); }
#elif defined(__aarch64__)
#define SHUFFLE_TARGET
using Bytes = uint8x16_t;
bool HasShuffle() { return true; }
inline Bytes Shuffle(Bytes bytes, Bytes order) { return vqtbl1q_u8(bytes, order); }
#else
#define SHUFFLE_TARGET
using Bytes = uint64_t __attribute__((vector_size(16)));
bool HasShuffle() { return false; }
inline Bytes Shuffle(Bytes bytes, Bytes) { return bytes; }
#endif

/// Converts four pixels at a time. Each step writes sixteen bytes, and the next one overwrites those beyond the four
/// pixels, so the last pixels are copied by themselves.
SHUFFLE_TARGET void ShuffleRow(uint8_t* to, int toBytes, const uint8_t* from, int fromBytes, int count,
                               const uint8_t* orderBytes, const uint8_t* setBytes) {
    Bytes order, set, bytes;
    memcpy(&order, orderBytes, 16);
    memcpy(&set, setBytes, 16);
    for (int enough = 16 / std::min(toBytes, fromBytes) + 1; count >= enough; count -= 4) {
        memcpy(&bytes, from, 16);
        bytes = Shuffle(bytes, order) | set;
        memcpy(to, &bytes, 16);
        from += 4 * fromBytes;
        to += 4 * toBytes;
    }
    for (; count > 0; count -= 4) {
        bytes = Bytes{};
        memcpy(&bytes, from, size_t(std::min(count, 4) * fromBytes));
        bytes = Shuffle(bytes, order) | set;
        memcpy(to, &bytes, size_t(std::min(count, 4) * toBytes));
        from += 4 * fromBytes;
        to += 4 * toBytes;
    }
}
} // namespace

PixelConverter::PixelConverter(const PixelLayout& destination, const PixelLayout& source)
    : m_SourceBytes(source.bytesPerPixel),
      m_DestinationBytes(destination.bytesPerPixel) {
    assert(source.component == PixelLayout::kInteger && destination.component == PixelLayout::kInteger);
    PixelLayout to = destination;
    if (to.isGrey && to.blue) { // convert to RGBA32 first: ConvertBlock then mixes the colours
        m_GreyMask = to.blue;
        m_GreyAlpha = to.alpha;
        to = GetPixelLayout(RGBA32);
    }
    AddChannel(source.isGrey ? source.blue : source.red, to.red);
    AddChannel(source.isGrey ? source.blue : source.green, to.green);
    AddChannel(source.blue, to.blue);
    AddChannel(source.alpha, to.alpha, IsDeviceLayout(source) && IsDeviceLayout(destination));
    if (!source.alpha) m_Opaque = to.alpha;
    m_CanShuffle = !m_GreyMask && FindShuffle();
}

void PixelConverter::AddChannel(uint32_t source, uint32_t destination, bool repeatBits) {
    if (!source || !destination) return;
    int left = GetTopBit(destination) - GetTopBit(source);
    while (uint32_t mask = Shift(source, left) & destination) {
        AddMove(mask, left);
        if (!repeatBits) break;
        left -= std::popcount(source);
    }
}

void PixelConverter::AddMove(uint32_t mask, int left) {
    for (Move& move : std::span(m_Moves, m_MoveCount))
        if (move.left - move.right == left) {
            move.mask |= mask;
            return;
        }
    m_Moves[m_MoveCount++] = {mask, std::max(left, 0), std::max(-left, 0)};
}

bool PixelConverter::FindShuffle() {
    if (!HasShuffle()) return false;
    for (int i = 0; i < 16; ++i) {
        int pixel = i / m_DestinationBytes, byte = i % m_DestinationBytes;
        m_Shuffle[i] = 0x80; // makes the shuffle write 0
        m_Set[i] = uint8_t(m_Opaque >> byte * 8);
        for (const Move& move : std::span(m_Moves, m_MoveCount)) {
            int left = move.left - move.right;
            uint8_t mask = uint8_t(move.mask >> byte * 8);
            if (!mask) continue;
            if (mask != 0xFF || left % 8) return false;
            m_Shuffle[i] = uint8_t(pixel < 4 ? pixel * m_SourceBytes + byte - left / 8 : 0x80);
        }
    }
    return true;
}

void PixelConverter::ConvertRow(uint8_t* to, const uint8_t* from, int count) const {
    if (m_CanShuffle) return ShuffleRow(to, m_DestinationBytes, from, m_SourceBytes, count, m_Shuffle, m_Set);

    for (; count >= kBlock; count -= kBlock, to += kBlock * m_DestinationBytes, from += kBlock * m_SourceBytes)
        ConvertBlock(to, from);
    if (count <= 0) return;
    uint8_t in[kBlock * 4] = {}, out[kBlock * 4];
    memcpy(in, from, size_t(count * m_SourceBytes));
    ConvertBlock(out, in);
    memcpy(to, out, size_t(count * m_DestinationBytes));
}

void PixelConverter::ConvertBlock(uint8_t* to, const uint8_t* from) const {
    using Four = uint32_t __attribute__((vector_size(16)));
    Four in[kBlock / 4], out[kBlock / 4];
    uint32_t pixels[kBlock];
    ReadBlock(from, m_SourceBytes, pixels);
    memcpy(in, pixels, sizeof pixels);
    for (Four& four : out) four = Four{} + m_Opaque;
    for (const Move& move : std::span(m_Moves, m_MoveCount)) {
#pragma GCC unroll 4
        for (int i = 0; i < kBlock / 4; ++i) out[i] |= (in[i] << move.left >> move.right) & move.mask;
    }
    memcpy(pixels, out, sizeof pixels);
    if (m_GreyMask)
        for (uint32_t& pixel : pixels)
            pixel = (Shift(MixGrey(pixel), GetTopBit(m_GreyMask) - 7) & m_GreyMask) |
                    (Shift(pixel >> 24, GetTopBit(m_GreyAlpha) - 7) & m_GreyAlpha);
    WriteBlock(pixels, m_DestinationBytes, to);
}
