#pragma once
#include "Runtime/Core/Containers/DynamicArray.h"
#include <cstdint>

/// Hands out small numbers from 1 on, and the last freed first. 0 is nobody's. It takes no lock.
class IndexAllocator {
public:
    IndexAllocator() { m_Next.PushBack(0); }

    uint32_t Allocate() {
        const uint32_t index = m_Free;
        if (index == m_Next.size()) m_Next.PushBack(index + 1);
        m_Free = m_Next[index];
        return index;
    }
    void Free(uint32_t index) { m_Next[index] = std::exchange(m_Free, index); }

private:
    DynamicArray<uint32_t> m_Next; // for a free index, the next free one
    uint32_t m_Free = 1;
};
