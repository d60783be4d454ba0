#pragma once
#include "Runtime/Core/Memory.h"
#include <algorithm>
#include <cassert>
#include <utility>

namespace Nav {

template <class T> using Array = Vector<T, MemLabel::Navigation>;
using Allocated = Labeled<MemLabel::Navigation>;

/// A list with its storage inside, for the stack and for records that must not allocate.
template <class T, int kCapacity> struct FixedList {
    T items[kCapacity];
    int count = 0;

    bool empty() const { return count == 0; }
    bool full() const { return count == kCapacity; }
    void clear() { count = 0; }
    /// Returns false, and adds nothing, if the list is full.
    bool push(const T& item) {
        if (full()) return false;
        items[count++] = item;
        return true;
    }
    /// Moves the item at index and all later ones up. A full list loses its last item.
    void insert(int index, const T& item) {
        if (index == kCapacity) return;
        count = std::min(count + 1, kCapacity);
        for (int i = count - 1; i > index; --i) items[i] = items[i - 1];
        items[index] = item;
    }

    T& operator[](int index) {
        assert(index >= 0 && index < count);
        return items[index];
    }
    const T& operator[](int index) const {
        assert(index >= 0 && index < count);
        return items[index];
    }
    const T& back() const { return (*this)[count - 1]; }
    T* begin() { return items; }
    T* end() { return items + count; }
    const T* begin() const { return items; }
    const T* end() const { return items + count; }
};

} // namespace Nav
