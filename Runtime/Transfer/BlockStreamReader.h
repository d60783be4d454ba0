#pragma once
#include "Runtime/Transfer/CacheBase.h"
#include <cstring>
#include <type_traits>

struct ResourceImage;
/// Files beside a serialized file, which may hold the bytes of its arrays. Each of them may be missing.
enum ResourceImageKind { kResG, kRes, kResS, kResourceImageCount };
using ResourceImageGroup = const ResourceImage* [kResourceImageCount];

/// Reads values from one object's range of a file, through the blocks of a cache, of which it locks one at a time.
/// The first read that leaves the range is reported. From then on every read gives zeros and the position stays, so
/// that the code that reads an object can run to its end.
class BlockStreamReader {
public:
    BlockStreamReader() = default;
    BlockStreamReader(const BlockStreamReader&) = delete;
    ~BlockStreamReader() { Unlock(); }
    void BeginReading(CacheReaderBase& cache, uint64_t position, uint64_t size);
    uint64_t FinishReading(); // returns the position reached

    template <class V> void ReadValue(V& value) {
        if constexpr (std::is_same_v<V, bool>) { // any byte but 0 is true
            uint8_t byte;
            ReadValue(byte);
            value = byte != 0;
        } else if (size_t(m_BlockEnd - m_Cursor) >= sizeof value) [[likely]] {
            V stored; // a local copy, which can stay in a register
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
    /// Reads the number of elements that follow, each of which takes at least smallestElement bytes. More than the
    /// bytes left can hold counts as a read out of bounds and gives 0, so that no memory is taken for a false count.
    size_t ReadCount(size_t smallestElement);
    size_t PeekCount(size_t smallestElement); // ReadCount without moving on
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

    /// For data that contradicts itself: reports it once, and makes every later read give zeros.
    void ReportCorruption(const char* reason);

    void SetResourceImages(const ResourceImageGroup& images) { m_ResourceImages = images; }
    const ResourceImage* GetResourceImage(ResourceImageKind kind) const { // null when the file has none
        return m_ResourceImages ? m_ResourceImages[kind] : nullptr;
    }
    /// The next array of numbers is read from the image: the stream holds only its count and its offset there. Null
    /// means that the stream holds the array itself.
    void SetActiveResourceImage(const ResourceImage* image) { m_ActiveResourceImage = image; }
    const ResourceImage* GetActiveResourceImage() const { return m_ActiveResourceImage; }
    const void* GetResourceImageBytes(uint64_t offset, uint64_t size); // null, with a report, outside the image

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
    const uint8_t *m_Cursor = nullptr, *m_BlockEnd = nullptr; // m_BlockEnd: of the block or the range
    const uint8_t* m_BlockBegin = nullptr;
    uint64_t m_BlockPosition = 0; // position of m_BlockBegin in the file
    uint64_t m_RangeBegin = 0, m_RangeEnd = 0;
    bool m_IsOutOfBounds = false;
    size_t m_BlockSize = 0;
    uint64_t m_LockedBlock = kNoBlock;
    CacheReaderBase* m_Cache = nullptr;
    const ResourceImage* const* m_ResourceImages = nullptr;
    const ResourceImage* m_ActiveResourceImage = nullptr;
};
