#include "Runtime/GfxDevice/threaded/ThreadedCommandBuffer.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Time.h"
#include <algorithm>
#include <cassert>
#include <cstdlib>
#include <new>

static constexpr uint32_t kLeastGrowth = 8192; // bytes
static constexpr size_t kBufferAlignment = 16;
static constexpr uint32_t kChunkMarker = 1234; // ends each chunk of streamed data
static constexpr double kRingPollSeconds = 0.0001;
// In bytes: the size of some tens of draw calls, which cost the writer as much as waking the reader.
static constexpr uint32_t kLongestSubmitInterval = 8192;

static uint8_t* Allocate(uint32_t size) {
    return size ? static_cast<uint8_t*>(LabeledMalloc(size, kBufferAlignment, MemLabel::Utility)) : nullptr;
}

void ThreadedCommandBuffer::Create(BufferMode mode, uint32_t size) {
    Destroy();
    m_Mode = mode;
    m_Buffer = Allocate(size);
    m_BufferSize = size;
    ResetState();
}

void ThreadedCommandBuffer::CreateInBlock(BufferMode mode, uint32_t blockSize, void* block) {
    Destroy();
    m_Mode = mode;
    m_ReaderState = static_cast<BufferState*>(block);
    m_WriterState = m_ReaderState + 1;
    m_Buffer = reinterpret_cast<uint8_t*>(m_WriterState + 1);
    static_assert(kBlockHeaderSize == 2 * sizeof(BufferState));
    m_BufferSize = blockSize - kBlockHeaderSize;
    ResetState();
}

void ThreadedCommandBuffer::CreateReadOnly(const void* data, uint32_t size) {
    Destroy();
    m_Buffer = static_cast<uint8_t*>(const_cast<void*>(data));
    m_BufferSize = m_ReaderState->bufferEnd = size;
}

void ThreadedCommandBuffer::ResetState() {
    new (m_ReaderState) BufferState;
    new (m_WriterState) BufferState;
    m_WriterState->bufferEnd = m_BufferSize;
    m_SubmitInterval = std::min(m_BufferSize / 4, kLongestSubmitInterval);
}

void ThreadedCommandBuffer::Destroy() {
    if (m_Mode != kModeReadOnly && m_ReaderState == &m_OwnReader) LabeledFree(m_Buffer, MemLabel::Utility);
    m_Mode = kModeReadOnly;
    m_Buffer = nullptr;
    m_BufferSize = 0;
    m_ReaderState = &m_OwnReader;
    m_WriterState = &m_OwnWriter;
    readerWaitTime = writerWaitTime = 0;
    ResetState();
}

// Published positions

/// When the side has wrapped, offset 0 is published first: it is valid with the old wrap count and with the new one.
void ThreadedCommandBuffer::BufferState::Publish() {
    if (bufferWrapCount != publishedWrapCount.load(std::memory_order_relaxed)) {
        publishedPos = 0;
        publishedWrapCount = bufferWrapCount;
    }
    publishedPos = bufferPos;
}

/// A sequence lock: the offset belongs to the wrap count if that is the same before and after the offset was read.
ThreadedCommandBuffer::Position ThreadedCommandBuffer::BufferState::GetPublished() const {
    for (;;) {
        const uint32_t wrapCount = publishedWrapCount;
        const uint32_t offset = publishedPos;
        if (wrapCount == publishedWrapCount) return {offset, wrapCount};
    }
}

void ThreadedCommandBuffer::Sleeper::Wake() {
    if (isWaiting && isWaiting.exchange(false)) semaphore.Signal();
}

/// Can't miss a wake-up: the other side checks isWaiting after it publishes, and a position that it published before
/// isWaiting was set is found by the second look at GetPublished.
double ThreadedCommandBuffer::Sleep(Sleeper& self, const BufferState& other, Position seen) {
    const uint64_t start = GetTicks();
    if (m_Mode == kModeExternalBlock) {
        SleepSeconds(kRingPollSeconds);
    } else {
        self.isWaiting = true;
        if (other.GetPublished() != seen) self.Wake();
        self.semaphore.WaitForSignal();
    }
    return TicksToSeconds(GetTicks() - start);
}

uint32_t ThreadedCommandBuffer::WrapWhenPastTheEnd(BufferState& side, uint32_t start, uint32_t size) const {
    if (start + size <= m_BufferSize) return start;
    side.bufferPos = 0;
    ++side.bufferWrapCount;
    return 0;
}

// The writer

uint32_t ThreadedCommandBuffer::WriteOverflow(uint32_t start, uint32_t size) {
    if (m_Mode == kModeGrowable) {
        const uint32_t newSize = std::max(m_BufferSize + std::max(m_BufferSize / 2, kLeastGrowth), start + size);
        uint8_t* grown = Allocate(newSize);
        std::copy_n(m_Buffer, m_WriterState->bufferPos, grown);
        LabeledFree(m_Buffer, MemLabel::Utility);
        m_Buffer = grown;
        m_BufferSize = m_WriterState->bufferEnd = newSize;
        return start;
    }
    assert(size <= m_BufferSize / 2); // a larger item might never fit
    start = WrapWhenPastTheEnd(*m_WriterState, start, size);
    for (;;) {
        const Position reader = m_ReaderState->GetPublished();
        const uint32_t lapsAhead = m_WriterState->bufferWrapCount - reader.wrapCount;
        m_WriterState->bufferEnd = lapsAhead == 0 ? m_BufferSize : lapsAhead == 1 ? reader.offset : 0;
        if (start + size <= m_WriterState->bufferEnd) return start;
        writerWaitTime += Sleep(m_WriterSleeper, *m_ReaderState, reader);
    }
}

void ThreadedCommandBuffer::WriteSubmitData() {
    m_WriterState->Publish();
    SendReadSignal();
}

void ThreadedCommandBuffer::WriteStreamingData(const void* data, uint32_t size, uint32_t alignment,
                                               uint32_t chunkSize) {
    WriteValueType(size);
    for (uint32_t offset = 0; offset < size; offset += chunkSize) {
        const uint32_t length = std::min(chunkSize, size - offset);
        uint8_t* chunk = GetWriteDataPointer(Align(length, alignment), alignment);
        memcpy(chunk, static_cast<const uint8_t*>(data) + offset, length);
        WriteValueType(kChunkMarker);
        WriteSubmitData();
    }
    WriteSubmitData();
}

// The reader

uint32_t ThreadedCommandBuffer::ReadOverflow(uint32_t start, uint32_t size) {
    if (!IsRing()) std::abort(); // reader and writer disagree about the items, and the next one lies past the end
    start = WrapWhenPastTheEnd(*m_ReaderState, start, size);
    for (;;) {
        const Position writer = m_WriterState->GetPublished();
        const uint32_t lapsBehind = writer.wrapCount - m_ReaderState->bufferWrapCount;
        m_ReaderState->bufferEnd = lapsBehind == 0 ? writer.offset : lapsBehind == 1 ? m_BufferSize : 0;
        if (start + size <= m_ReaderState->bufferEnd) return start;
        readerWaitTime += Sleep(m_ReaderSleeper, *m_WriterState, writer);
    }
}

void ThreadedCommandBuffer::ReadReleaseData() {
    m_ReaderState->Publish();
    SendWriteSignal();
}

void ThreadedCommandBuffer::ReadStreamingData(void* destination, uint32_t size, uint32_t alignment,
                                              uint32_t chunkSize) {
    ReadValueType<uint32_t>(); // the size
    for (uint32_t offset = 0; offset < size; offset += chunkSize) {
        const uint32_t length = std::min(chunkSize, size - offset);
        const uint8_t* chunk = GetReadDataPointer(Align(length, alignment), alignment);
        if (destination) memcpy(static_cast<uint8_t*>(destination) + offset, chunk, length);
        ReadValueType<uint32_t>(); // the marker
        ReadReleaseData();
    }
}
