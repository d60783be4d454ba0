#include "Platform/App/PropertyCheck.h"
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

    /// Writers number a container before what it holds, so that one pass finds the levels. Other lists are refused.
    bool IsSafe() const {
        std::vector<size_t> levels(m_ObjectCount, 1);
        for (uint64_t number = 0; number < m_ObjectCount; ++number) {
            const Object object = GetObject(number);
            if (!IsContainer(object)) continue;
            const bool isDictionary = object.kind >= kDictionary; // which has all keys, then all values
            uint64_t at = object.at;
            for (uint64_t i = 0; i < object.count * (isDictionary ? 2 : 1) && at < m_Bytes.size(); ++i) {
                const uint64_t child = Read(at, m_ReferenceSize);
                at += m_ReferenceSize;
                if (child >= m_ObjectCount) continue;
                const Object found = GetObject(child);
                if (isDictionary && i < object.count && HasZero(found)) return false;
                if (!IsContainer(found)) continue;
                if (child <= number || levels[number] == kMostLevels) return false;
                levels[child] = std::max(levels[child], levels[number] + 1);
            }
        }
        return true;
    }

private:
    static constexpr uint64_t kASCII = 0x50, kUTF16 = 0x60, kFirstContainer = 0xA0, kDictionary = 0xD0; // kinds

    struct Object {
        uint64_t kind, count, at; // so many elements from there on
    };

    uint64_t Read(uint64_t at, size_t size) const {
        uint64_t number = 0;
        if (at < m_Bytes.size())
            for (char byte : m_Bytes.substr(at, size)) number = number << 8 | uint8_t(byte);
        return number;
    }

    Object GetObject(uint64_t number) const {
        uint64_t at = Read(m_Table + number * m_OffsetSize, m_OffsetSize);
        const uint64_t marker = Read(at++, 1);
        uint64_t count = marker & 0xF;
        if (count == 0xF) { // larger counts follow as a number, after a byte with the logarithm of its size
            const size_t size = size_t(1) << (Read(at++, 1) & 0xF);
            count = std::min<uint64_t>(Read(at, size), m_Bytes.size());
            at += size;
        }
        return {marker & 0xF0, count, at};
    }

    static bool IsContainer(const Object& object) { return object.kind >= kFirstContainer; }

    bool HasZero(const Object& text) const {
        const size_t characterSize = text.kind == kUTF16 ? 2 : 1;
        if (text.kind != kASCII && text.kind != kUTF16) return false;
        for (uint64_t i = 0; i < text.count; ++i)
            if (Read(text.at + i * characterSize, characterSize) == 0) return true;
        return false;
    }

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

bool IsSafeToParse(std::string_view bytes) {
    if (bytes.starts_with("bplist")) return BinaryList(bytes).IsSafe();
    return CountXMLContainers(bytes) <= kMostLevels && bytes.find('\0') == bytes.npos;
}
} // namespace App
