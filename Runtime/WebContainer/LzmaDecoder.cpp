#include "Runtime/WebContainer/LzmaDecoder.h"
#include "Runtime/WebContainer/LzmaMemory.h"
#include <algorithm>
#include <cassert>
#include <lzma.h>

static const lzma_allocator kAllocator = {[](void*, size_t count, size_t size) { return LzmaAlloc(count * size); },
                                          [](void*, void* memory) { LzmaFree(memory); }, nullptr};

struct LzmaDecoder::Stream : Labeled<MemLabel::File> {
    lzma_stream lzma = LZMA_STREAM_INIT;
    ~Stream() { lzma_end(&lzma); }
};

LzmaDecoder::LzmaDecoder() = default;
LzmaDecoder::~LzmaDecoder() = default;

static LzmaResult Translate(lzma_ret result) {
    switch (result) {
    case LZMA_OK:
    case LZMA_STREAM_END:
    case LZMA_BUF_ERROR: return kLzmaOk; // LZMA_BUF_ERROR only means that it needs more input
    case LZMA_MEM_ERROR: return kLzmaOutOfMemory;
    case LZMA_FORMAT_ERROR:
    case LZMA_OPTIONS_ERROR: return kLzmaUnsupported;
    default: return kLzmaDamaged;
    }
}

LzmaResult LzmaDecoder::Open(const uint8_t* header) {
    m_Stream = std::make_unique<Stream>();
    m_Stream->lzma.allocator = &kAllocator;
    LzmaResult result = Translate(lzma_alone_decoder(&m_Stream->lzma, UINT64_MAX));

    uint8_t bytes[kHeaderSize] = {}, none;
    std::copy_n(header, 9, bytes); // leaves the high half of the decoded size at 0
    m_DecodedSize = uint32_t(bytes[8]) << 24 | uint32_t(bytes[7]) << 16 | uint32_t(bytes[6]) << 8 | bytes[5];
    std::span<const uint8_t> input = bytes;
    size_t written;
    if (result == kLzmaOk) result = Decode(input, {&none, 1}, written);
    if (result != kLzmaOk) Close();
    return result;
}

LzmaResult LzmaDecoder::Decode(std::span<const uint8_t>& input, std::span<uint8_t> output, size_t& written) {
    assert(IsOpen());
    lzma_stream& lzma = m_Stream->lzma;
    lzma.next_in = input.data(), lzma.avail_in = input.size();
    lzma.next_out = output.data(), lzma.avail_out = output.size();
    lzma_ret result = lzma_code(&lzma, LZMA_RUN);
    input = input.last(lzma.avail_in);
    written = output.size() - lzma.avail_out;
    return Translate(result);
}

void LzmaDecoder::Close() { m_Stream.reset(); }
