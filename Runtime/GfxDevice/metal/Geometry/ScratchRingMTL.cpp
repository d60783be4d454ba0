#include "Runtime/GfxDevice/metal/Geometry/ScratchRingMTL.h"
#include <algorithm>
#include <cassert>

void ScratchRingMTL::SetFrame() {
    m_Current = size_t(m_Frames.current) % kSlotCount;
    MetalScratchBuffer& slot = m_Slots[m_Current];
    if (m_Frames.IsInFlight(slot.frameIndex)) slot.buffer = nullptr; // command buffers in flight keep it alive
    slot.used = 0;
}

BufferSliceMTL ScratchRingMTL::EnsureCapacity(size_t bytes) {
    MetalScratchBuffer& slot = m_Slots[m_Current];
    const size_t needed = slot.used + AlignForMetal(bytes);
    if (!slot.buffer || needed > slot.buffer->GetLength()) {
        if (needed > m_Capacity) m_Capacity = std::max(needed, 2 * m_Capacity);
        slot.buffer = Mtl::Buffer::Create(nullptr, m_Capacity);
        slot.buffer->label = m_Label;
        slot.used = 0;
    }
    slot.frameIndex = m_Frames.current;
    return {slot.buffer, slot.used};
}

void ScratchRingMTL::Commit(size_t bytes) {
    MetalScratchBuffer& slot = m_Slots[m_Current];
    slot.used += AlignForMetal(bytes);
    assert(slot.used <= slot.buffer->GetLength());
}

BufferSliceMTL ScratchRingMTL::Add(const void* bytes, size_t size) {
    const BufferSliceMTL slice = EnsureCapacity(size);
    if (bytes) memcpy(slice.GetContents(), bytes, size);
    Commit(size);
    return slice;
}
