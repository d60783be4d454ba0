#include "Runtime/Core/Memory/IphoneNewLabelAllocator.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include <malloc.h>

void* IphoneNewLabelAllocator::Reallocate(void* block, size_t size, size_t align) {
    if (!block) return Allocate(size, align);
    if (align <= alignof(max_align_t)) return realloc(block, std::max(size, size_t(1)));
    return Move(block, malloc_usable_size(block), size, align);
}

bool IphoneNewLabelAllocator::IsNobodyElses(const void* block) const {
    return block && GetMemoryManager().GetAllocatorContainingPtr(block) == this;
}

size_t IphoneNewLabelAllocator::GetSystemBlockSize(const void* block) const {
    return Contains(block) ? malloc_usable_size(const_cast<void*>(block)) : 0;
}
