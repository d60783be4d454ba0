#pragma once
#include "Runtime/Core/Memory/BaseAllocator.h"

/// The system's own allocation calls, for plain new and delete. It keeps no statistics.
class IphoneNewLabelAllocator final : public BaseAllocator {
public:
    using BaseAllocator::BaseAllocator;
    void* Allocate(size_t size, size_t align) override;
    void* Reallocate(void* block, size_t size, size_t align) override;
    void Deallocate(void* block) override;

    /// The system can't say whether an address is its own. It is when it is nobody else's, so this one is asked last.
    bool Contains(const void* block) const override;
    bool TryDeallocate(void* block) override;
    bool IsSearchable() const override { return false; }
    size_t GetPtrSize(const void* block) const override { return GetSystemBlockSize(block); }
    size_t GetSystemBlockSize(const void* block) const;
};
