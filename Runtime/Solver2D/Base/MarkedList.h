#pragma once
#include "Runtime/Solver2D/Base/Heap.h"
#include <bit>
#include <cassert>
#include <cstdint>

namespace Solver2D {

/// The base of a type whose objects can each be in one MarkedList at a time.
struct Markable {
    size_t place = 0;
};

/// A list that finds its few marked items among many others. Each item has one bit, so 64 unmarked items cost one
/// test. Visits run from the newest item to the oldest, the order of a LinkedList.
///
/// Code that gives an item work must mark it, or the item is passed over. A needless mark only costs a visit, which may
/// unmark the item again.
template <class T> class MarkedList {
public:
    /// The new item is marked. A visit must not add items, as that may move the others.
    void Add(T& item) {
        if (m_Items.size() > 2 * m_Count + kBits) CloseUp();
        item.place = m_Items.size();
        m_Items.push_back(&item);
        ++m_Count;
        m_Marks.resize(item.place / kBits + 1);
        Mark(item);
    }
    void Remove(T& item) {
        assert(m_Items[item.place] == &item);
        Unmark(item);
        m_Items[item.place] = nullptr;
        --m_Count;
    }
    void Mark(const T& item) { m_Marks[item.place / kBits] |= BitOf(item); }
    void Unmark(const T& item) { m_Marks[item.place / kBits] &= ~BitOf(item); }

    /// A visit may mark and unmark any item, and remove the visited one. Older items that it marks are still visited.
    template <class F> void ForEachMarked(F visit) const {
        for (size_t word = m_Marks.size(); word--;) {
            uint64_t older = ~uint64_t(0);
            while (const uint64_t marks = m_Marks[word] & older) {
                const int newest = std::bit_width(marks) - 1;
                older = (uint64_t(1) << newest) - 1;
                visit(*m_Items[word * kBits + size_t(newest)]);
            }
        }
    }

private:
    static constexpr size_t kBits = 64;
    static uint64_t BitOf(const T& item) { return uint64_t(1) << item.place % kBits; }

    /// Closes the gaps that removed items left. The marks move with their items.
    void CloseUp() {
        size_t end = 0;
        for (T* item : m_Items) {
            if (!item) continue;
            const bool isMarked = m_Marks[item->place / kBits] & BitOf(*item);
            Unmark(*item);
            item->place = end;
            m_Items[end++] = item;
            if (isMarked) Mark(*item);
        }
        m_Items.resize(end);
    }

    HeapArray<T*> m_Items; // oldest first; null in the place of a removed item
    HeapArray<uint64_t> m_Marks;
    size_t m_Count = 0;
};

} // namespace Solver2D
