#pragma once
#include "Runtime/Transfer/CacheBase.h"
#include <cstring>
#include <type_traits>

struct ResourceImage;
/// Files beside a serialized file, whose bytes its arrays may lie in. Any may be missing.
enum ResourceImageKind { kResG, kRes, kResS, kResourceImageCount };
using ResourceImageGroup = const ResourceImage* [kResourceImageCount];

/// Reads one object's range of a file. Blocks come and go below; what reads values doesn't notice.
/// The first read that leaves the range is reported. From then on every read gives zeros and the position stays, so
/// that an object's description can run to its end.
class BlockStreamReader {
public:
    BlockStreamReader() = default;
    BlockStreamReader(const BlockStreamReader&) = delete;
    ~BlockStreamReader() { Unlock(); }
    void BeginReading(CacheReaderBase& cache, uint64_t position, uint64_t size);
    uint64_t FinishReading(); // the position reached

    template <class V> void ReadValue(V& value) {
        if constexpr (std::is_same_v<V, bool>) { // stored as any byte
            uint8_t byte;
            ReadValue(byte);
            value = byte != 0;
        } else if (size_t(m_BlockEnd - m_Cursor) >= sizeof value) [[likely]] {
            V stored; // passes through a register: nothing else takes its address
            memcpy(&stored, m_Cursor, sizeof stored);
            m_Cursor += sizeof stored;
            value = stored;
        } else
            ReadAcrossBlocks(&value, sizeof value);
    }
    void Read(void* to, size_t size) {
        if (size_t(m_BlockEnd - m_Cursor) >= size && size) [[likely]] {
            memcpy(to, m_Cursor, size);
            m_Cursor += size;
        } else
            ReadAcrossBlocks(to, size);
    }
    /// The number of elements that follow. More than the bytes left can hold is a read out of bounds, told before any
    /// memory is taken for them; the count is then 0.
    size_t ReadCount(size_t smallestElement);
    size_t PeekCount(size_t smallestElement); // the same, and it is read once more
    void Align() { Skip(-GetPosition() & 3); }
    void Skip(uint64_t size) {
        if (size <= uint64_t(m_BlockEnd - m_Cursor)) [[likely]]
            m_Cursor += size;
        else
            SkipAcrossBlocks(size);
    }
    void SetPosition(uint64_t position);
    uint64_t GetPosition() const { return m_BlockPosition + uint64_t(m_Cursor - m_BlockBegin); }
    uint64_t GetBytesLeft() const { return m_IsOutOfBounds ? 0 : m_RangeEnd - GetPosition(); }
    bool IsOutOfBounds() const { return m_IsOutOfBounds; }

    /// What was read contradicts itself: reported once, and every later read gives zeros, as out of bounds.
    void ReportCorruption(const char* reason);

    void SetResourceImages(const ResourceImageGroup& images) { m_ResourceImages = images; }
    const ResourceImage* GetResourceImage(ResourceImageKind kind) const { // null when the file has none
        return m_ResourceImages ? m_ResourceImages[kind] : nullptr;
    }
    /// The next array of plain numbers lies in the image: the stream holds its count and its place there instead. With
    /// null it is read as usual.
    void SetActiveResourceImage(const ResourceImage* image) { m_ActiveResourceImage = image; }
    const ResourceImage* GetActiveResourceImage() const { return m_ActiveResourceImage; }
    const void* GetResourceImageBytes(uint64_t offset, uint64_t size); // null, with a report, for what isn't there

protected:
    const void* ReadResourceImageArray(size_t elementSize, size_t& count);

private:
    void ReadAcrossBlocks(void* to, size_t size);
    void SkipAcrossBlocks(uint64_t size);
    bool CheckOutOfBounds(uint64_t position, uint64_t size);
    void ReportOutOfBounds(uint64_t end, const char* relation, uint64_t limit);
    void MoveTo(uint64_t position);
    void Unlock();

    static constexpr uint64_t kNoBlock = ~uint64_t(0);
    const uint8_t *m_Cursor = nullptr, *m_BlockEnd = nullptr; // of the locked block, as far as the range goes
    const uint8_t* m_BlockBegin = nullptr;
    uint64_t m_BlockPosition = 0; // of m_BlockBegin in the file
    uint64_t m_RangeBegin = 0, m_RangeEnd = 0;
    bool m_IsOutOfBounds = false;
    size_t m_BlockSize = 0;
    uint64_t m_LockedBlock = kNoBlock;
    CacheReaderBase* m_Cache = nullptr;
    const ResourceImage* const* m_ResourceImages = nullptr;
    const ResourceImage* m_ActiveResourceImage = nullptr;
};
