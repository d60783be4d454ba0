#pragma once
#include "Runtime/Core/Memory/PoolSpace.h"
#include <cstdlib>

/// Gives the allocators their memory: single blocks from the system's heap, each with its size in front, and pools.
/// It is a template argument, so that tests can let the system run out of memory.
struct LowLevelAllocator {
    static void* Malloc(size_t size) { return KeepSize(malloc(size + kHeader), size); }
    static void Free(void* block) {
        if (block) free(static_cast<char*>(block) - kHeader);
    }
    static size_t GetSize(const void* block) {
        return *reinterpret_cast<const size_t*>(static_cast<const char*>(block) - kHeader);
    }

    static void* TakePool(size_t size) { return PoolSpace::Take(size); }
    static void ReturnPool(void* pool, size_t size) { PoolSpace::Return(pool, size); }

private:
    static constexpr size_t kHeader = 16; // keeps the system's alignment
    static void* KeepSize(void* memory, size_t size) {
        if (!memory) return nullptr;
        *static_cast<size_t*>(memory) = size;
        return static_cast<char*>(memory) + kHeader;
    }
};
