#pragma once
#include "ScriptApi/Script.h"
#include <algorithm>

namespace UlmarEngine::Brix {

/// A list for data that is refilled every frame. Its array and its count are public. Clear keeps the array and the
/// items in it. The array grows to 32 slots and then doubles. Indices are checked against the array, not against size.
template <class T> class BetterList {
public:
    Array<T> buffer; ///< the list's array, whose length is the capacity
    int size = 0;

    T& operator[](int index) {
        RequireBuffer();
        return buffer[index];
    }
    const T& operator[](int index) const {
        RequireBuffer();
        return buffer[index];
    }

    void Add(T item) {
        if (size == buffer.Count()) AllocateMore();
        buffer[size] = std::move(item);
        ++size;
    }
    /// Appends the first `count` slots of another list.
    void AddFirst(const BetterList& other, int count) {
        if (count > other.buffer.Count()) ThrowIndexOutOfRange();
        while (size + count > buffer.Count()) AllocateMore();
        std::copy_n(other.buffer.begin(), count, Slot(size));
        size += count;
    }
    void Insert(int index, T item) { ///< an index outside the list appends
        Add(std::move(item));
        if (index >= 0 && index < size) std::rotate(Slot(index), Slot(size - 1), Slot(size));
    }
    bool Remove(const T& item) { ///< removes the first equal item, and returns false if there is none
        const int index = IndexOf(item);
        RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int index) { ///< ignores an index outside the list
        if (index < 0 || index >= size) return;
        std::move(Slot(index + 1), Slot(size), Slot(index));
        buffer[--size] = T();
    }
    T Pop() { return size > 0 ? std::exchange(buffer[--size], T()) : T(); }
    void Clear() { size = 0; }
    void Release() { *this = {}; }

    int IndexOf(const T& item) const { ///< -1 if no item is equal
        for (int i = 0; i < size; ++i)
            if (AreEqual(buffer[i], item)) return i;
        return -1;
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    /// Trims the list's own array to its items and returns it. The list goes on using it.
    Array<T>& ToArray() {
        Trim();
        return buffer;
    }

    /// A stable bubble sort, for short lists. The comparer returns a positive number if left belongs after right. The
    /// sort ends even if the comparer contradicts itself.
    template <class CompareFunc> void Sort(CompareFunc comparer) {
        const int last = size - 1;
        int start = 0;
        bool changed = true;
        for (int pass = 0; changed && pass <= last; ++pass) {
            changed = false;
            for (int i = start; i < last; ++i) {
                if (comparer(buffer[i], buffer[i + 1]) > 0) {
                    std::swap(buffer[i], buffer[i + 1]);
                    changed = true;
                } else if (!changed) {
                    start = std::max(i - 1, 0);
                }
            }
        }
    }

    /// For range-based loops. It returns copies and reads the size at every step, so the loop may change the list.
    struct Enumerator {
        T operator*() const { return list->buffer[position]; }
        Enumerator& operator++() {
            ++position;
            return *this;
        }
        bool operator!=(std::nullptr_t) const { return position < list->size; }

        const BetterList* list;
        int position = 0;
    };
    Enumerator GetEnumerator() const { return {this}; }
    Enumerator begin() const { return GetEnumerator(); }
    std::nullptr_t end() const { return nullptr; }

private:
    static constexpr int kLeastCapacity = 32;

    auto Slot(int index) { return buffer.begin() + index; }
    void RequireBuffer() const {
        if (buffer.empty()) throw NullReferenceException("The list has no items.");
    }
    void AllocateMore() { buffer.resize(size_t(std::max(buffer.Count() * 2, kLeastCapacity))); }
    void Trim() { buffer.resize(size_t(std::max(size, 0))); } // keeps the memory, so growing again allocates nothing
};

} // namespace UlmarEngine::Brix
