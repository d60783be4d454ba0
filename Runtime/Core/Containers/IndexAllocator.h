#pragma once
#include "Runtime/Core/Containers/DynamicArray.h"
#include <cstdint>

/// Hands out indices from 1 on, and reuses the last freed first. 0 is never handed out. Not thread-safe.
class IndexAllocator {
public:
    IndexAllocator() { m_Next.PushBack(0); }

    uint32_t Allocate() {
        const uint32_t index = m_Free;
        if (index == m_Next.size()) m_Next.PushBack(index + 1);
        m_Free = m_Next[index];
        return index;
    }
    void Free(uint32_t index) {
        assert(index != 0 && index != m_Free);
        m_Next[index] = std::exchange(m_Free, index);
    }

private:
    DynamicArray<uint32_t> m_Next; // linked list of free indices: the entry of each holds the next
    uint32_t m_Free = 1;
};
