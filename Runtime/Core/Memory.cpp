#include "Runtime/Core/Memory.h"
#include "Runtime/Core/MemoryCounters.h"
#include <cstdlib>
#include <mutex>
#include <sys/mman.h>
#include <utility>

static std::atomic<long> s_Blocks[int(MemLabel::Count)];

// Stands in for the real pools (blocks of one size side by side), for cache-line-aligned types of up to 192 bytes.
#ifdef __SANITIZE_ADDRESS__
static constexpr size_t kSlotSize = 0;
#else
static constexpr size_t kSlotSize = 192;
#endif
static constexpr size_t kPoolSize = size_t(1) << 32;
static std::mutex s_PoolMutex;
static char *s_Pool, *s_NextSlot;
static void* s_FreeSlots;

static void* AllocateSlot() {
    std::lock_guard lock(s_PoolMutex);
    if (s_FreeSlots) return std::exchange(s_FreeSlots, *static_cast<void**>(s_FreeSlots));
    if (!s_Pool)
        s_Pool = s_NextSlot = static_cast<char*>(
            mmap(nullptr, kPoolSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0));
    return std::exchange(s_NextSlot, s_NextSlot + kSlotSize);
}

void* LabeledMalloc(size_t size, size_t align, MemLabel label) {
    s_Blocks[int(label)].fetch_add(1, std::memory_order_relaxed);
    if (align == 64 && size <= kSlotSize) return AllocateSlot();
    void* memory = align <= 16 ? malloc(size) : aligned_alloc(align, (size + align - 1) / align * align);
    if (!memory) throw std::bad_alloc();
    return memory;
}

void LabeledFree(void* memory, MemLabel label) {
    if (!memory) return;
    s_Blocks[int(label)].fetch_sub(1, std::memory_order_relaxed);
    if (size_t(static_cast<char*>(memory) - s_Pool) >= kPoolSize) return free(memory);
    std::lock_guard lock(s_PoolMutex);
    *static_cast<void**>(memory) = s_FreeSlots;
    s_FreeSlots = memory;
}

long CountBlocks(MemLabel label) { return s_Blocks[int(label)]; }
