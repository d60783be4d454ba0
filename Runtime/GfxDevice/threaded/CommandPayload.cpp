#include "Runtime/GfxDevice/threaded/CommandPayload.h"
#include <algorithm>

// A data block of up to half the ring fits once the reader has released everything. Larger ones are sent in chunks.

static bool IsStreamed(const ThreadedCommandBuffer& ring, uint32_t size) {
    return size + kDataBlockAlignment > ring.GetCurrentSize() / 2;
}
static uint32_t GetChunkSize(const ThreadedCommandBuffer& ring) { return std::min(ring.GetCurrentSize() / 8, 4096u); }
static constexpr uint32_t kChunkAlignment = 4;

void WriteBufferData(ThreadedCommandBuffer& queue, std::span<const std::span<const std::byte>> parts, uint32_t size) {
    queue.WriteSubmitData();
    if (!IsStreamed(queue, size)) {
        FillDataBlock(queue.GetWriteDataPointer(size, kDataBlockAlignment), parts);
        return queue.WriteSubmitData();
    }
    const auto whole = std::ranges::find(parts, size_t(size), &std::span<const std::byte>::size);
    if (whole != parts.end())
        return queue.WriteStreamingData(whole->data(), size, kChunkAlignment, GetChunkSize(queue));
    TempVector<uint8_t> block(size);
    FillDataBlock(block.data(), parts);
    queue.WriteStreamingData(block.data(), size, kChunkAlignment, GetChunkSize(queue));
}

const uint8_t* GetStreamedData(ThreadedCommandBuffer& queue, uint32_t size, PayloadScratch& scratch) {
    if (IsSmallDataBlock(queue, size)) return queue.GetReadDataPointer(size, kDataBlockAlignment);
    queue.ReadReleaseData();
    if (!IsStreamed(queue, size)) return queue.GetReadDataPointer(size, kDataBlockAlignment);
    if (scratch.size() < size) scratch.resize(size);
    queue.ReadStreamingData(scratch.data(), size, kChunkAlignment, GetChunkSize(queue));
    return scratch.data();
}
