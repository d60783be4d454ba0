#pragma once
#include "Runtime/Core/Containers/MemoryPool.h"
#include "Runtime/Core/ThreadID.h"
#include <atomic>

template <size_t size> inline constinit std::atomic<MemoryPool*> s_NodePool = nullptr;
MemoryPool& MakeNodePool(std::atomic<MemoryPool*>& place, int blockSize);

/// For the main thread's lists, maps and sets whose nodes are often added and removed. Containers with nodes of one
/// size share a pool. It is destroyed when the engine ends: the containers must be destroyed or empty by then.
///     std::set<Element*, std::less<>, NodePoolAllocator<Element*>> s_Elements;
template <class T> struct NodePoolAllocator {
    using value_type = T;
    NodePoolAllocator() = default;
    template <class U> NodePoolAllocator(const NodePoolAllocator<U>&) {}

    T* allocate(size_t count) {
        if (count != 1) return LabelAllocator<T, MemLabel::PoolAlloc>().allocate(count); // a hash table's buckets
        if (void* node = GetPool().Allocate()) return static_cast<T*>(node);
        throw std::bad_alloc();
    }
    void deallocate(T* memory, size_t count) {
        if (count != 1) return LabeledFree(memory, MemLabel::PoolAlloc);
        GetPool().Deallocate(memory);
    }
    bool operator==(const NodePoolAllocator&) const { return true; }

private:
    static MemoryPool& GetPool() {
        static_assert(alignof(T) <= 16);
        assert(IsMainThread());
        MemoryPool* pool = s_NodePool<sizeof(T)>;
        return pool ? *pool : MakeNodePool(s_NodePool<sizeof(T)>, sizeof(T));
    }
};
