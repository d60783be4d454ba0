#pragma once
#include "Runtime/Core/MemLabels.h"
#include "Runtime/Transfer/OffsetPtr.h"
#include <cstddef>
#include <span>

// Where the runtime's records get their memory. No allocator reports or locks: a request that can't be met gives null
// and leaves the allocator as it was. Alignments are powers of two up to 16.
namespace kinetra::memory {

/// The engine's heap, under one label.
class KinetraAllocator final : public Allocator {
public:
    explicit KinetraAllocator(MemLabel label = MemLabel::Animation) : m_Label(label) {}

    void* Allocate(size_t size, size_t alignment) override;
    void Deallocate(void* memory) override;

private:
    MemLabel m_Label;
};

/// Bumps a cursor through the caller's buffer. Deallocate does nothing.
class InPlaceAllocator final : public Allocator {
public:
    explicit InPlaceAllocator(std::span<std::byte> buffer) : m_Free(buffer) {}

    void* Allocate(size_t size, size_t alignment) override;
    void Deallocate(void*) override {}

private:
    std::span<std::byte> m_Free;
};

/// An arena: bumps a cursor through a chain of blocks, which are freed together. Moving the allocator leaves its memory
/// where it is.
class ChainedAllocator final : public Allocator {
public:
    static constexpr size_t kAssetBlockSize = 4096;

    explicit ChainedAllocator(size_t blockSize = kAssetBlockSize) : m_BlockSize(blockSize) {}
    ChainedAllocator(ChainedAllocator&& other) noexcept { *this = std::move(other); }
    ChainedAllocator& operator=(ChainedAllocator&& other) noexcept;
    ~ChainedAllocator() { Release(); }

    void* Allocate(size_t size, size_t alignment) override;
    void Deallocate(void*) override {}

    void Reserve(size_t size); // the next `size` bytes come from one fresh block
    void Release();            // frees every block; the allocator can be used again

private:
    struct ChainedBlock;
    bool AppendBlock(size_t capacity);

    ChainedBlock* m_Head = nullptr;
    ChainedBlock* m_Tail = nullptr;
    std::byte* m_Current = nullptr; // the next free byte of the tail
    size_t m_BlockSize = 0;
};

} // namespace kinetra::memory
