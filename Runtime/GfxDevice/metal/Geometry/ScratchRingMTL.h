#pragma once
#include "Platform/Metal/Buffer.h"
#include "Runtime/GfxDevice/metal/FrameIndicesMTL.h"

struct BufferSliceMTL {
    std::shared_ptr<Mtl::Buffer> buffer;
    size_t offset = 0;

    template <class T = uint8_t> T* GetContents() const { return reinterpret_cast<T*>(buffer->GetContents() + offset); }
    bool operator==(const BufferSliceMTL&) const = default;
};

constexpr size_t AlignForMetal(size_t bytes) { return (bytes + 63) & ~size_t(63); }

struct MetalScratchBuffer {
    std::shared_ptr<Mtl::Buffer> buffer; // null before it is used, and when a new one is due
    size_t used = 0;
    int frameIndex = 0; // the last one that took from it
};

/// Memory for what lives one frame. Three buffers take turns, so that the CPU never waits for the GPU; one that is
/// still in flight when its turn comes is replaced.
class ScratchRingMTL {
public:
    ScratchRingMTL(const FrameIndicesMTL& frames, size_t capacity, const char* label = "")
        : m_Frames(frames),
          m_Capacity(capacity),
          m_Label(label) {}

    void SetFrame(); // to the current one

    /// Room for so many bytes, of which Commit then takes those that were written.
    BufferSliceMTL EnsureCapacity(size_t bytes);
    void Commit(size_t bytes) { m_Slots[m_Current].used += AlignForMetal(bytes); }
    /// Both at once. The bytes may be null, to be written afterwards.
    BufferSliceMTL Add(const void* bytes, size_t size);

private:
    static constexpr size_t kSlotCount = 3;
    const FrameIndicesMTL& m_Frames;
    size_t m_Capacity; // of new buffers; it grows until a frame fits
    const char* const m_Label;
    MetalScratchBuffer m_Slots[kSlotCount];
    size_t m_Current = 0;
};
