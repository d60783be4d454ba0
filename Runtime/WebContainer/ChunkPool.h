#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>

constexpr size_t kChunkSize = 131072;

/// Downloads pass their data on in buffers of kChunkSize bytes, and a few spare ones serve the next download.
struct ReleaseChunkBuffer {
    void operator()(uint8_t* buffer) const;
};
using ChunkBuffer = std::unique_ptr<uint8_t, ReleaseChunkBuffer>;

ChunkBuffer AcquireChunkBuffer();
void FreeSpareChunkBuffers(); // when the engine ends
