#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>

constexpr size_t kChunkSize = 131072;

/// Buffers of kChunkSize bytes, in which downloads pass on their data. A few released ones are kept for reuse. Any
/// thread.
struct ReleaseChunkBuffer {
    void operator()(uint8_t* buffer) const;
};
using ChunkBuffer = std::unique_ptr<uint8_t, ReleaseChunkBuffer>;

ChunkBuffer AcquireChunkBuffer();
void FreeSpareChunkBuffers(); // called when the engine ends
