#pragma once
#include "Runtime/Core/Memory/Align.h"
#include "Runtime/Core/Memory/Tally.h"
#include <cstdint>

/// A stack of temporary blocks. A block that is freed out of order is only marked, and its memory returns with that of
/// the blocks above it.
class TempStack {
public:
    void* Push(size_t size, size_t align) { // null if it doesn't fit
        assert(align >= sizeof(Header));
        const size_t start = AlignUp(m_Free, align) + align;
        if (start > m_End || size > m_End - start) return nullptr;
        char* block = reinterpret_cast<char*>(start);
        GetHeader(block) = {m_Top, uint32_t(size), false};
        m_Top = block;
        m_Free = start + size;
        if (start + size > m_Highest) m_Highest = start + size;
        m_Count += 1;
        return block;
    }

    bool Pop(void* block) { // false if the block isn't on the stack
        if (block != m_Top || !block) [[unlikely]]
            return MarkFreed(block);
        do { m_Top = GetHeader(m_Top).previous; } while (m_Top && GetHeader(m_Top).isFreed);
        m_Free = m_Top ? size_t(m_Top) + GetHeader(m_Top).size : m_Begin;
        m_Count -= 1;
        return true;
    }

    bool IsEmpty() const { return !m_Top; }
    bool Has(const void* block) const { return m_Top && (block == m_Top || size_t(block) - m_Begin < m_End - m_Begin); }
    int CountBlocks() const { return m_Count; }

    static TempStack* GetCurrent() { return s_Current; } // the calling thread's, or null

protected:
    struct Header {
        char* previous;
        uint32_t size;
        bool isFreed;
    };
    static Header& GetHeader(const void* block) {
        return *reinterpret_cast<Header*>(const_cast<char*>(static_cast<const char*>(block)) - sizeof(Header));
    }
    bool MarkFreed(void* block);

    char* m_Top = nullptr;           // the last block that is in use
    size_t m_Begin = 0, m_End = 0;   // addresses of the stack's memory
    Tally<size_t> m_Free, m_Highest; // address of the first free byte, now and at its highest
    Tally<int> m_Count;

private:
    friend class TLSAllocator;
    static constinit thread_local TempStack* s_Current;
};
