#include "Platform/App/PropertyNesting.h"
#include <algorithm>
#include <cstdint>
#include <vector>

namespace App {
namespace {
constexpr size_t kMostLevels = 2000;

/// A binary list numbers its objects, which refer to each other by these numbers. At its end stand a table with their
/// offsets and a trailer that describes the table. What would lie outside the list reads as 0.
class BinaryList {
public:
    explicit BinaryList(std::string_view bytes) : m_Bytes(bytes) {
        constexpr size_t kTrailerSize = 32, kOffsetSizeAt = 6, kReferenceSizeAt = 7, kObjectCountAt = 8, kTableAt = 24;
        if (bytes.size() < kTrailerSize) return;
        const size_t trailer = bytes.size() - kTrailerSize;
        m_OffsetSize = Read(trailer + kOffsetSizeAt, 1);
        m_ReferenceSize = std::max<size_t>(Read(trailer + kReferenceSizeAt, 1), 1);
        m_ObjectCount = std::min<uint64_t>(Read(trailer + kObjectCountAt, 8), bytes.size());
        m_Table = Read(trailer + kTableAt, 8);
    }

    /// Writers number a container before what it holds, so that one pass finds the levels. Other lists are too deep.
    bool IsTooDeep() const {
        std::vector<size_t> levels(m_ObjectCount, 1);
        for (uint64_t object = 0; object < m_ObjectCount; ++object) {
            if (!IsContainer(object)) continue;
            uint64_t at = GetOffset(object);
            const uint64_t marker = Read(at++, 1);
            uint64_t count = marker & 0xF;
            if (count == 0xF) { // larger counts follow as a number, after a byte with the logarithm of its size
                const size_t size = size_t(1) << (Read(at++, 1) & 0xF);
                if (size > sizeof count) return true;
                count = Read(at, size);
                at += size;
            }
            if (marker >= kDictionaryMarker) count *= 2; // the keys, then the values
            for (; count > 0 && at < m_Bytes.size(); --count, at += m_ReferenceSize) {
                const uint64_t child = Read(at, m_ReferenceSize);
                if (child >= m_ObjectCount || !IsContainer(child)) continue;
                if (child <= object || levels[object] == kMostLevels) return true;
                levels[child] = std::max(levels[child], levels[object] + 1);
            }
        }
        return false;
    }

private:
    static constexpr uint64_t kFirstContainerMarker = 0xA0, kDictionaryMarker = 0xD0;

    uint64_t Read(uint64_t at, size_t size) const {
        uint64_t number = 0;
        if (at < m_Bytes.size())
            for (char byte : m_Bytes.substr(at, size)) number = number << 8 | uint8_t(byte);
        return number;
    }
    uint64_t GetOffset(uint64_t object) const { return Read(m_Table + object * m_OffsetSize, m_OffsetSize); }
    bool IsContainer(uint64_t object) const { return Read(GetOffset(object), 1) >= kFirstContainerMarker; }

    std::string_view m_Bytes;
    size_t m_OffsetSize = 0, m_ReferenceSize = 1;
    uint64_t m_ObjectCount = 0, m_Table = 0;
};

size_t CountXMLContainers(std::string_view text) {
    size_t containers = 0;
    for (std::string_view tag : {"<array", "<dict"})
        for (size_t at = text.find(tag); at != text.npos; at = text.find(tag, at + 1)) ++containers;
    return containers;
}
} // namespace

bool IsNestedTooDeep(std::string_view bytes) {
    return bytes.starts_with("bplist") ? BinaryList(bytes).IsTooDeep() : CountXMLContainers(bytes) > kMostLevels;
}
} // namespace App
