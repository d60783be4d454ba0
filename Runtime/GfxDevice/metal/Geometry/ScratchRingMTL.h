#pragma once
#include "Platform/Metal/Buffer.h"
#include "Runtime/GfxDevice/metal/FrameIndicesMTL.h"

struct BufferSliceMTL {
    std::shared_ptr<Mtl::Buffer> buffer;
    size_t offset = 0;

    template <class T = uint8_t> T* GetContents() const { return reinterpret_cast<T*>(buffer->GetContents() + offset); }
    bool operator==(const BufferSliceMTL&) const = default;
};

/// Rounds up to where the next uniform block or scratch memory may start.
constexpr size_t AlignForMetal(size_t bytes) {
    constexpr size_t kAlignment = 64;
    return (bytes + kAlignment - 1) / kAlignment * kAlignment;
}

struct MetalScratchBuffer {
    std::shared_ptr<Mtl::Buffer> buffer; // null until it is needed
    size_t used = 0;
    int frameIndex = 0; // the last frame that allocated from it
};

/// Allocates memory that lives for one frame. Three buffers take turns, so that the CPU never waits for the GPU; one
/// that is still in flight when its turn comes is replaced.
class ScratchRingMTL {
public:
    ScratchRingMTL(const FrameIndicesMTL& frames, size_t capacity, const char* label = "")
        : m_Frames(frames),
          m_Capacity(capacity),
          m_Label(label) {}

    void SetFrame(); // call it when a frame starts

    /// Returns room for so many bytes, which the next call reuses unless Commit says how many were written.
    BufferSliceMTL EnsureCapacity(size_t bytes);
    void Commit(size_t bytes);
    /// EnsureCapacity and Commit in one. bytes may be null, to be written afterwards.
    BufferSliceMTL Add(const void* bytes, size_t size);

private:
    static constexpr size_t kSlotCount = 3;
    const FrameIndicesMTL& m_Frames;
    size_t m_Capacity; // bytes of new buffers; it grows until a frame fits
    const char* const m_Label;
    MetalScratchBuffer m_Slots[kSlotCount];
    size_t m_Current = 0;
};
