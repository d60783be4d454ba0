#pragma once
#include "Runtime/Solver2D/Base/Heap.h"
#include <bit>
#include <cstdint>

namespace Solver2D {

/// The base of what can be in one MarkedList.
struct Markable {
    size_t place = 0;
};

/// Finds the few busy items among many idle ones, newest first, as a LinkedList of the same items would. Each item has
/// one bit: 64 idle ones cost one test.
///
/// Whoever gives an item something to do marks it. A mark too many costs a visit, which may then unmark the item; a
/// mark too few would leave the item out.
template <class T> class MarkedList {
public:
    void Add(T& item) { // marked; not from a visit
        if (m_Items.size() > 2 * m_Count + kBits) CloseUp();
        item.place = m_Items.size();
        m_Items.push_back(&item);
        ++m_Count;
        m_Marks.resize(item.place / kBits + 1);
        Mark(item);
    }
    void Remove(T& item) {
        Unmark(item);
        m_Items[item.place] = nullptr;
        --m_Count;
    }
    void Mark(const T& item) { m_Marks[item.place / kBits] |= BitOf(item); }
    void Unmark(const T& item) { m_Marks[item.place / kBits] &= ~BitOf(item); }

    /// A visit may mark and unmark any item, and remove its own. Older items that it marks are still visited.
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

    /// Moves the items over the gaps that others have left. The marks move along.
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

    HeapArray<T*> m_Items; // the oldest first; null where one has left
    HeapArray<uint64_t> m_Marks;
    size_t m_Count = 0;
};

} // namespace Solver2D
