#pragma once
#include "Runtime/Core/Memory.h"
#include <atomic>
#include <cstdint>

/// The body of a container in memory, in blocks of one size. Each is allocated when its first byte arrives, so that a
/// false size in a header takes little memory. One thread appends; others may read the first GetSize bytes.
class MemoryBody {
public:
    static constexpr size_t kBlockSize = 102400;

    MemoryBody() = default;
    ~MemoryBody();
    MemoryBody(const MemoryBody&) = delete;

    void Reserve(uint64_t size);                     // once, before the first byte: the list of blocks never moves
    void Append(const uint8_t* data, size_t length); // within the reserved size

    uint64_t GetSize() const { return m_Size; }
    const uint8_t* const* GetBlocks() const { return m_Blocks.data(); }

private:
    Vector<uint8_t*, MemLabel::File> m_Blocks; // null until its first byte arrives
    std::atomic<uint64_t> m_Size = 0;
};
