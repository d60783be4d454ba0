#pragma once
#include "Runtime/Solver2D/Base/Heap.h"
#include <cassert>

namespace Solver2D {

/// The scratch memory of a step, strictly last in, first out. What doesn't fit its buffer comes from the heap.
class StackAllocator {
public:
    static constexpr size_t kBufferSize = 102400;
    static constexpr size_t kMaxEntries = 32;

    StackAllocator() {} // a defaulted constructor could zero the whole buffer
    StackAllocator(const StackAllocator&) = delete;

    void* Allocate(size_t size);
    void Free(void* memory);
    size_t GetLargestTotal() const { return m_LargestTotal; } // in bytes; above kBufferSize, the heap was used

private:
    static constexpr size_t kAlignment = 8;
    struct Entry {
        void* memory;
        size_t size;
        bool isFromHeap;
    };

    alignas(kAlignment) std::byte m_Buffer[kBufferSize];
    Entry m_Entries[kMaxEntries];
    size_t m_EntryCount = 0, m_Offset = 0;
    size_t m_Total = 0, m_LargestTotal = 0;
};

/// An array of fixed capacity in a StackAllocator, freed at the end of its scope.
template <class T> class ScratchArray {
    static_assert(std::is_trivially_destructible_v<T>);

public:
    ScratchArray(StackAllocator& allocator, size_t capacity)
        : m_Allocator(allocator),
          m_Items(static_cast<T*>(allocator.Allocate(capacity * sizeof(T)))),
          m_Capacity(capacity) {}
    ScratchArray(const ScratchArray&) = delete;
    ~ScratchArray() { m_Allocator.Free(m_Items); }

    T& Push(const T& item) {
        assert(!IsFull());
        return *new (m_Items + m_Size++) T(item);
    }
    T Pop() {
        assert(m_Size > 0);
        return m_Items[--m_Size];
    }
    void Clear() { m_Size = 0; }
    bool IsFull() const { return m_Size == m_Capacity; }

    size_t size() const { return m_Size; }
    T* begin() const { return m_Items; }
    T* end() const { return m_Items + m_Size; }
    T& operator[](size_t index) const { return m_Items[index]; }

private:
    StackAllocator& m_Allocator;
    T* m_Items;
    size_t m_Size = 0, m_Capacity;
};

} // namespace Solver2D
