#pragma once
#include "Runtime/Core/Memory/BaseAllocator.h"
#include "Runtime/Core/Memory/BlockHeader.h"
#include "Runtime/Core/Memory/PoolSpace.h"
#include <cstdlib>

/// The system's own allocation calls, for plain new and delete. It keeps no statistics.
class IphoneNewLabelAllocator final : public BaseAllocator {
public:
    using BaseAllocator::BaseAllocator;
    void* Allocate(size_t size, size_t align) override {
        if (align <= alignof(max_align_t)) return malloc(size);
        void* block = nullptr;
        return posix_memalign(&block, align, size) ? nullptr : block;
    }
    void* Reallocate(void* block, size_t size, size_t align) override;
    void Deallocate(void* block) override { free(block); }

    /// The system can't tell whether an address is its own. It is if no other allocator has it, so this is asked last.
    bool Contains(const void* block) const override { return IsClearlySystem(block) || IsNobodyElses(block); }
    bool TryDeallocate(void* block) override {
        if (!Contains(block)) return false;
        free(block);
        return true;
    }
    bool IsSearchable() const override { return false; }
    size_t GetPtrSize(const void* block) const override { return GetSystemBlockSize(block); }
    size_t GetSystemBlockSize(const void* block) const;

    /// Recognises nearly all blocks of the system by their address alone.
    static bool IsClearlySystem(const void* block) {
        return !PoolSpace::Contains(block) && size_t(block) % BlockHeader::kLargeAlign;
    }

private:
    bool IsNobodyElses(const void* block) const;
};
