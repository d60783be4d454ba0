#include "Runtime/Core/Memory/IphoneNewLabelAllocator.h"
#include "Runtime/Core/Memory/BlockHeader.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <malloc.h>

void* IphoneNewLabelAllocator::Allocate(size_t size, size_t align) {
    if (align <= alignof(max_align_t)) return malloc(size);
    void* block = nullptr;
    return posix_memalign(&block, align, size) ? nullptr : block;
}

void* IphoneNewLabelAllocator::Reallocate(void* block, size_t size, size_t align) {
    if (align <= alignof(max_align_t) || !size) return realloc(block, std::max(size, size_t(1)));
    void* moved = Allocate(size, align);
    if (!moved || !block) return moved;
    memcpy(moved, block, std::min(size, malloc_usable_size(block)));
    free(block);
    return moved;
}

void IphoneNewLabelAllocator::Deallocate(void* block) { free(block); }

bool IphoneNewLabelAllocator::TryDeallocate(void* block) {
    if (!Contains(block)) return false;
    free(block);
    return true;
}

bool IphoneNewLabelAllocator::Contains(const void* block) const {
    if (!block || PoolSpace::Contains(block)) return false;
    return size_t(block) % BlockHeader::kLargeAlign || GetMemoryManager().GetAllocatorContainingPtr(block) == this;
}

size_t IphoneNewLabelAllocator::GetSystemBlockSize(const void* block) const {
    return Contains(block) ? malloc_usable_size(const_cast<void*>(block)) : 0;
}
