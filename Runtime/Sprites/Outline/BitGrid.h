#pragma once
#include "Runtime/Core/Memory.h"
#include <bit>
#include <cassert>

struct GridPoint {
    int x = 0, y = 0;
    bool operator==(const GridPoint&) const = default;
};

/// A two-dimensional bit set, row after row. Points outside it read as clear, and can't be changed.
class BitGrid {
public:
    BitGrid(int width, int height)
        : m_Width(width),
          m_Height(height),
          m_Words((size_t(width) * size_t(height) + kWordBits - 1) / kWordBits) {}

    bool Test(GridPoint point) const { return Contains(point) && m_Words[GetIndex(point) / kWordBits] & GetBit(point); }
    void Set(GridPoint point) {
        if (Contains(point)) m_Words[GetIndex(point) / kWordBits] |= GetBit(point);
    }
    void Clear(GridPoint point) {
        if (Contains(point)) m_Words[GetIndex(point) / kWordBits] &= ~GetBit(point);
    }
    void Toggle(GridPoint point) {
        if (Contains(point)) m_Words[GetIndex(point) / kWordBits] ^= GetBit(point);
    }

    /// Moves `point` to the first set point from there on. All points before it must be clear. False if none is set.
    bool FindFirstSet(GridPoint& point) const {
        const size_t firstWord = GetIndex(point) / kWordBits;
        assert((m_Words[firstWord] & (GetBit(point) - 1)) == 0);
        for (size_t word = firstWord; word < m_Words.size(); ++word) {
            if (!m_Words[word]) continue;
            const size_t index = word * kWordBits + size_t(std::countr_zero(m_Words[word]));
            point = {int(index % size_t(m_Width)), int(index / size_t(m_Width))};
            return true;
        }
        return false;
    }

private:
    static constexpr size_t kWordBits = 64;
    bool Contains(GridPoint point) const {
        return unsigned(point.x) < unsigned(m_Width) && unsigned(point.y) < unsigned(m_Height);
    }
    size_t GetIndex(GridPoint point) const { return size_t(point.x) + size_t(point.y) * size_t(m_Width); }
    uint64_t GetBit(GridPoint point) const { return uint64_t(1) << GetIndex(point) % kWordBits; }

    int m_Width, m_Height;
    Vector<uint64_t> m_Words;
};
