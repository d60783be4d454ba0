#pragma once
#include "Runtime/Core/Memory/BaseAllocator.h"
#include "Runtime/Core/Memory/BlockHeader.h"
#include "Runtime/Core/Memory/LowLevelAllocator.h"
#include "Runtime/Core/Memory/Tlsf.h"
#include "Runtime/Core/Report.h"
#include <bit>
#include <mutex>
#include <utility>

/// A heap of pools that are added when needed and released with their last block. It serves allocations before the
/// memory manager is set up and after it is shut down. Blocks of a quarter of a pool and more come from the system.
template <class LowLevel> class DynamicHeapAllocator final : public BaseAllocator {
public:
    /// Requests below the threshold have pools of their own. Without locking, one thread at a time may use it.
    constexpr DynamicHeapAllocator(size_t poolSize, size_t smallPoolThreshold, bool isLocking, const char* name)
        : BaseAllocator(name),
          m_PoolSize(poolSize),
          m_SmallPoolThreshold(smallPoolThreshold),
          m_IsLocking(isLocking) {}

    ~DynamicHeapAllocator() override {
        for (Pool*& pools : m_Pools)
            while (pools) Release(pools);
        while (m_Large) LowLevel::Free(std::exchange(m_Large, m_Large->next));
    }

    void* Allocate(size_t size, size_t align) override {
        if (!BlockHeader::CanDescribe(size, align)) return nullptr;
        {
            const auto lock = Lock();
            void* block = AllocateInPool(size, align);
            if (!block) block = AllocateLarge(size, align);
            if (block) {
                CountBlock(size, kOverhead);
                return block;
            }
        }
        PrintToConsole("DynamicHeapAllocator out of memory - Could not get memory for large allocation");
        return nullptr;
    }

    void Deallocate(void* block) override {
        if (block && !TryDeallocate(block)) ReportError("Could not find reallocpointer in LargeAllocationlist");
    }

    bool TryDeallocate(void* block) override {
        const auto lock = Lock();
        if (Pool** pool = FindPool(block)) {
            UncountBlock(GetPtrSize(block), kOverhead);
            tlsf_free((*pool)->heap, BlockHeader::GetRaw(block));
            if (--(*pool)->blocks == 0) Release(*pool);
            return true;
        }
        Large** large = FindLarge(block);
        if (!large) return false;
        UncountBlock((*large)->size, kOverhead);
        m_Reserved -= (*large)->size;
        LowLevel::Free(std::exchange(*large, (*large)->next));
        m_LargeCount -= 1;
        return true;
    }

    void* Reallocate(void* block, size_t size, size_t align) override {
        if (!block) return Allocate(size, align);
        if (!BlockHeader::CanDescribe(size, align)) return nullptr;
        const size_t old = GetPtrSize(block), kept = std::min(old, size);
        {
            const auto lock = Lock();
            if (Pool** pool = FindPool(block)) {
                // Alignment may shift the block within its raw memory, which must hold both the old and the new place.
                char* raw = static_cast<char*>(BlockHeader::GetRaw(block));
                const size_t offset = size_t(static_cast<char*>(block) - raw);
                const size_t rawSize = std::max(BlockHeader::GetRawSize(size, align), offset + kept);
                if (void* resized = tlsf_realloc((*pool)->heap, raw, rawSize)) {
                    memmove(BlockHeader::Find(resized, align), static_cast<char*>(resized) + offset, kept);
                    UncountBlock(old, kOverhead);
                    CountBlock(size, kOverhead);
                    return BlockHeader::Write(resized, size, align);
                }
            }
        }
        return Move(block, old, size, align);
    }

    bool Contains(const void* block) const override {
        if (!PoolSpace::Contains(block) && !m_LargeCount) return false; // fast answer for blocks of the system
        const auto lock = Lock();
        return FindPool(block) || FindLarge(block);
    }
    size_t GetPtrSize(const void* block) const override { return BlockHeader::GetSize(block); }
    void* GetAllocationHeader(void* block) const override { return block; }

    bool CheckIntegrity() override {
        const auto lock = Lock();
        bool isSound = true;
        ForEachPool([&](Pool& pool) { isSound &= tlsf_check(pool.heap) == 0; });
        return isSound;
    }
    void GetFreeBlockHistogram(int32_t* buckets, int count) override {
        std::fill_n(buckets, count, 0);
        AddToHistogram(buckets, count, false);
    }
    void GetUsedBlockHistogram(int32_t* buckets, int count) override { AddToHistogram(buckets, count, true); }

private:
    static constexpr size_t kOverhead = BlockHeader::GetRawSize(0, 16); // of a block with the usual alignment

    struct Pool { // header at the start of the pool's memory
        Pool* next;
        size_t size;
        int blocks;
        TlsfHeap heap;
    };
    struct Large { // header in front of a large block's raw memory
        Large* next;
        void* block;
        size_t size;
    };

    std::unique_lock<std::mutex> Lock() const {
        return m_IsLocking ? std::unique_lock(m_Mutex) : std::unique_lock<std::mutex>();
    }

    void* AllocateInPool(size_t size, size_t align) {
        size_t raw = BlockHeader::GetRawSize(size, align);
        if (raw > 32)
            raw = AlignUp(raw, std::bit_floor(raw) / 32); // coarse sizes, so that freed blocks fit more requests
        Pool*& first = m_Pools[raw >= m_SmallPoolThreshold];
        void* memory = first ? tlsf_malloc(first->heap, raw) : nullptr;
        if (!memory && size < m_PoolSize / 4) {
            for (Pool** link = &first; *link; link = &(*link)->next) {
                memory = tlsf_malloc((*link)->heap, raw);
                if (!memory) continue;
                Pool* pool = std::exchange(*link, (*link)->next); // the next request tries this one first
                pool->next = std::exchange(first, pool);
                break;
            }
            if (!memory && AddPool(first, size)) {
                memory = tlsf_malloc(first->heap, raw);
                if (!memory) Release(first); // with its alignment, the block doesn't fit the new pool
            }
        }
        if (!memory) return nullptr;
        ++first->blocks;
        return BlockHeader::Write(memory, size, align);
    }

    bool AddPool(Pool*& first, size_t size) {
        const size_t smallest = std::max(2 * size + 1, sizeof(Pool) + kTlsfSmallestRegion);
        for (size_t poolSize = m_PoolSize; poolSize >= smallest; poolSize /= 2) {
            void* memory = LowLevel::TakePool(poolSize);
            if (!memory) continue;
            TlsfHeap heap = tlsf_create(static_cast<Pool*>(memory) + 1, poolSize - sizeof(Pool));
            first = new (memory) Pool{first, poolSize, 0, heap};
            m_Reserved += poolSize;
            return true;
        }
        return false;
    }

    void Release(Pool*& pool) {
        Pool* released = std::exchange(pool, pool->next);
        m_Reserved -= released->size;
        tlsf_destroy(released->heap);
        LowLevel::ReturnPool(released, released->size);
    }

    void* AllocateLarge(size_t size, size_t align) {
        align = std::max(align, BlockHeader::kLargeAlign);
        void* memory = LowLevel::Malloc(sizeof(Large) + BlockHeader::GetRawSize(size, align));
        if (!memory) return nullptr;
        void* block = BlockHeader::Write(static_cast<Large*>(memory) + 1, size, align);
        m_Large = new (memory) Large{m_Large, block, size};
        m_LargeCount += 1;
        m_Reserved += size;
        return block;
    }

    template <class F> void ForEachPool(F function) const {
        for (Pool* pool : m_Pools)
            for (; pool; pool = pool->next) function(*pool);
    }
    Pool** FindPool(const void* block) const { // returns the link to the pool, so that callers can unlink it
        for (Pool* const& pools : m_Pools)
            for (Pool** link = const_cast<Pool**>(&pools); *link; link = &(*link)->next)
                if (size_t(block) - size_t(*link) < (*link)->size) return link;
        return nullptr;
    }
    Large** FindLarge(const void* block) const {
        for (Large** link = const_cast<Large**>(&m_Large); *link; link = &(*link)->next)
            if ((*link)->block == block) return link;
        return nullptr;
    }

    void AddToHistogram(int32_t* buckets, int count, bool isUsed) {
        struct Histogram {
            int32_t* buckets;
            int count, isUsed;
        } histogram{buckets, count, isUsed};
        const auto lock = Lock();
        ForEachPool([&](Pool& pool) {
            tlsf_walk(
                pool.heap,
                [](void*, size_t size, int isUsed, void* user) {
                    const auto& [buckets, count, wanted] = *static_cast<Histogram*>(user);
                    if (isUsed == wanted) ++buckets[std::min(int(std::bit_width(size)) - 1, count - 1)];
                },
                &histogram);
        });
    }

    const size_t m_PoolSize, m_SmallPoolThreshold;
    const bool m_IsLocking;
    mutable std::mutex m_Mutex;
    Pool* m_Pools[2] = {}; // for small and for other requests; the last used pool comes first
    Large* m_Large = nullptr;
    Tally<int> m_LargeCount;
};
