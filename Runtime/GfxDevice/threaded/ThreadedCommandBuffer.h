#pragma once
#include "Runtime/Threads/Semaphore.h"
#include <atomic>
#include <cstdint>
#include <cstring>

/// A stream of bytes from one writer to one reader. It consists of items, which are aligned and contiguous. The reader
/// must ask for items of the same sizes and alignments, in the same order, as the writer did.
///     ring.WriteValueType(42);                    int answer = ring.ReadValueType<int>();
///     ring.WriteSubmitData();                     ring.ReadReleaseData();
///
/// As a ring it is a lock-free queue between two threads. A side sleeps when it would overtake the position that the
/// other has published, so each must publish before it has moved by a quarter of the ring (the ...WhenDue functions),
/// and no item may take more than half of it. Nothing marks a wrap: both sides wrap before the same item.
class ThreadedCommandBuffer {
public:
    enum BufferMode {
        kModeThreaded,      // a ring in memory of its own
        kModeReadOnly,      // a view of a growable buffer's contents
        kModeGrowable,      // grows with its contents; never wraps and never waits
        kModeExternalBlock, // a ring in the caller's block. The sides share no semaphore, so they poll.
    };

    ThreadedCommandBuffer() = default;
    ~ThreadedCommandBuffer() { Destroy(); }
    ThreadedCommandBuffer(const ThreadedCommandBuffer&) = delete;

    void Create(BufferMode mode, uint32_t size);
    static constexpr uint32_t kBlockHeaderSize = 40;
    /// The caller's block must be aligned to 8 bytes. It begins with the reader's and the writer's positions.
    void CreateInBlock(BufferMode mode, uint32_t blockSize, void* block);
    void CreateReadOnly(const void* data, uint32_t size);
    void ResetState(); // empties the buffer, and keeps its memory
    void Destroy();

    bool IsRing() const { return m_Mode == kModeThreaded || m_Mode == kModeExternalBlock; }
    uint32_t GetCurrentSize() const { return m_Mode == kModeGrowable ? m_WriterState->bufferPos : m_BufferSize; }
    const uint8_t* GetBuffer() const { return m_Buffer; }

    // For the writer.
    uint8_t* GetWriteDataPointer(uint32_t size, uint32_t alignment) {
        uint32_t start = Align(m_WriterState->bufferPos, alignment);
        if (start + size > m_WriterState->bufferEnd) [[unlikely]]
            start = WriteOverflow(start, size);
        m_WriterState->bufferPos = start + size;
        return m_Buffer + start;
    }
    template <class T> void WriteValueType(const T& value) {
        memcpy(GetWriteDataPointer(sizeof(T), alignof(T)), &value, sizeof(T));
    }
    /// Writes data of any size in chunks, so that it may be larger than the ring. The reader must use
    /// ReadStreamingData.
    void WriteStreamingData(const void* data, uint32_t size, uint32_t alignment, uint32_t chunkSize);
    void WriteSubmitData(); // lets the reader see all items written so far
    void SubmitWhenDue() {
        if (m_WriterState->HasUnpublished(m_SubmitInterval)) WriteSubmitData();
    }

    // For the reader. An item is valid until it is released.
    uint8_t* GetReadDataPointer(uint32_t size, uint32_t alignment) {
        uint32_t start = Align(m_ReaderState->bufferPos, alignment);
        if (start + size > m_ReaderState->bufferEnd) [[unlikely]]
            start = ReadOverflow(start, size);
        m_ReaderState->bufferPos = start + size;
        return m_Buffer + start;
    }
    template <class T> T ReadValueType() {
        T value;
        memcpy(&value, GetReadDataPointer(sizeof(T), alignof(T)), sizeof(T));
        return value;
    }
    /// Reads what WriteStreamingData wrote. A null destination skips the data.
    void ReadStreamingData(void* destination, uint32_t size, uint32_t alignment, uint32_t chunkSize);
    void ReadReleaseData(); // lets the writer overwrite all items read so far
    void ReleaseWhenDue() {
        if (m_ReaderState->HasUnpublished(m_BufferSize / 4)) ReadReleaseData();
    }

    double readerWaitTime = 0, writerWaitTime = 0; // seconds asleep. Each side writes its own.

    static constexpr uint32_t Align(uint32_t position, uint32_t alignment) {
        return (position + alignment - 1) & ~(alignment - 1);
    }

private:
    static constexpr size_t kCacheLineSize = 64;

    struct Position {
        uint32_t offset, wrapCount;
        bool operator==(const Position&) const = default;
    };
    /// The position of one side. The other side reads only the published values.
    struct BufferState {
        uint32_t bufferPos = 0;
        uint32_t bufferEnd = 0; // how far it may move without looking at the other side
        uint32_t bufferWrapCount = 0;
        std::atomic<uint32_t> publishedPos = 0, publishedWrapCount = 0;

        bool HasUnpublished(uint32_t bytes) const {
            return bufferWrapCount != publishedWrapCount.load(std::memory_order_relaxed) ||
                   bufferPos - publishedPos.load(std::memory_order_relaxed) >= bytes;
        }
        void Publish();
        Position GetPublished() const;
    };
    /// Exactly one post follows each time that isWaiting is set: from whichever side clears it.
    struct Sleeper {
        std::atomic<bool> isWaiting = false;
        Semaphore semaphore;

        void Wake();
    };

    void SendReadSignal() { m_ReaderSleeper.Wake(); }
    void SendWriteSignal() { m_WriterSleeper.Wake(); }
    // Slow paths, for an item that doesn't fit before bufferEnd. They return the offset at which it starts.
    uint32_t WriteOverflow(uint32_t start, uint32_t size);
    uint32_t ReadOverflow(uint32_t start, uint32_t size);
    uint32_t WrapWhenPastTheEnd(BufferState& side, uint32_t start, uint32_t size) const;
    double Sleep(Sleeper& self, const BufferState& other, Position seen);

    BufferMode m_Mode = kModeReadOnly;
    uint8_t* m_Buffer = nullptr;
    uint32_t m_BufferSize = 0;
    uint32_t m_SubmitInterval = 0; // bytes
    BufferState *m_ReaderState = &m_OwnReader, *m_WriterState = &m_OwnWriter;
    alignas(kCacheLineSize) BufferState m_OwnReader;
    alignas(kCacheLineSize) BufferState m_OwnWriter;
    alignas(kCacheLineSize) Sleeper m_ReaderSleeper;
    Sleeper m_WriterSleeper;
};
