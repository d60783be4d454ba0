#include "Runtime/Core/Memory/SmallBlocks.h"
#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <utility>

constinit uint16_t SmallBlocks::s_Kinds[PoolSpace::kSpans];

namespace {
using FreeBlock = ThreadMemory::FreeBlock;

struct Slab {
    FreeBlock* free = nullptr;
    Slab *next = nullptr, *previous = nullptr;
    uint32_t used = 0;  // blocks that are in use or in threads' lists
    uint32_t fresh = 0; // offset of the first block that was never handed out
    bool isListed = false;
};
constinit Slab s_Slabs[PoolSpace::kSpans];

size_t GetIndex(const void* memory) { return PoolSpace::GetOffset(memory) / PoolSpace::kSpanSize; }
char* GetMemory(const Slab* slab) { return static_cast<char*>(PoolSpace::GetSpan(size_t(slab - s_Slabs))); }

struct alignas(64) Kind { // on a cache line of its own, against false sharing
    std::mutex mutex;
    Slab* slabs = nullptr; // those with free blocks
    int slabCount = 0;     // includes full slabs

    void Link(Slab* slab) {
        slab->isListed = true;
        slab->previous = nullptr, slab->next = slabs;
        if (slabs) slabs->previous = slab;
        slabs = slab;
    }
    void Unlink(Slab* slab) {
        slab->isListed = false;
        (slab->previous ? slab->previous->next : slabs) = slab->next;
        if (slab->next) slab->next->previous = slab->previous;
    }
};
constinit Kind s_AllKinds[ThreadMemory::kLists];

struct alignas(64) Heap {
    std::atomic<bool> isTaken;
    std::atomic<ptrdiff_t> bytes, peak, slabs;
    void AddBytes(ptrdiff_t size) {
        const ptrdiff_t sum = bytes += size;
        for (ptrdiff_t old = peak; sum > old && !peak.compare_exchange_weak(old, sum);) {}
    }
};
constinit Heap s_Heaps[ThreadMemory::kHeaps];

Heap& GetHeap(int kind) { return s_Heaps[(kind - 1) / SizeClasses::kCount]; }
size_t GetBlockSize(int kind) { return SizeClasses::GetSize((kind - 1) % SizeClasses::kCount); }

/// How many blocks a thread takes from the slabs or returns at once. Its list holds up to twice as many.
uint32_t GetBatch(size_t blockSize) { return uint32_t(std::clamp<size_t>(65536 / blockSize, 4, 64)); }

constexpr size_t kFirstStep = 4096; // a page, in bytes

constexpr size_t kIdleSlabs = 128; // 32 MB are kept for any kind, the rest goes back to the system
constinit std::mutex s_IdleMutex;
constinit Slab* s_Idle;
constinit size_t s_IdleCount;

Slab* TakeSlab() {
    {
        std::lock_guard lock(s_IdleMutex);
        if (s_Idle) {
            --s_IdleCount;
            return std::exchange(s_Idle, s_Idle->next);
        }
    }
    void* memory = PoolSpace::Take(PoolSpace::kSpanSize);
    return memory ? &s_Slabs[GetIndex(memory)] : nullptr;
}

void ReleaseSlab(Slab* slab) {
    std::unique_lock lock(s_IdleMutex);
    slab->next = std::exchange(s_Idle, slab);
    ++s_IdleCount;
    lock.unlock();
    SmallBlocks::ReturnIdleSlabs(kIdleSlabs);
}

/// A heap keeps its slabs and the free blocks in threads' lists when its allocator ends, and serves the next one.
int TakeHeap() {
    for (int heap = 0; heap < ThreadMemory::kHeaps; ++heap)
        if (!s_Heaps[heap].isTaken.exchange(true)) return heap;
    abort(); // there are more allocators than heaps
}
} // namespace

SmallBlocks::SmallBlocks() : m_FirstKind(1 + TakeHeap() * SizeClasses::kCount) {}
SmallBlocks::~SmallBlocks() { GetHeap(m_FirstKind).isTaken = false; }

bool SmallBlocks::Refill(size_t wanted, size_t align) {
    const int sizeClass = FindSizeClass(wanted, align), kind = m_FirstKind + sizeClass;
    if (sizeClass < 0) return false;
    ThreadMemory::FreeList& list = ThreadMemory::Get().lists[kind];
    if (list.first) return true; // Get has just taken over the list of an ended thread
    const size_t size = GetBlockSize(kind);
    const uint32_t batch = GetBatch(size);
    FreeBlock** end = &list.first;
    uint32_t count = 0;
    {
        Kind& all = s_AllKinds[kind];
        std::lock_guard lock(all.mutex);
        if (!all.slabs) {
            Slab* slab = TakeSlab();
            if (!slab) return false;
            *slab = {};
            s_Kinds[slab - s_Slabs] = uint16_t(kind);
            ++GetHeap(kind).slabs;
            ++all.slabCount;
            all.Link(slab);
        }
        // Listing a fresh block touches its page. Most kinds are used little, so a kind's only slab is opened in steps.
        const size_t freshEnd = all.slabCount > 1 ? SIZE_MAX : std::max<size_t>(2 * all.slabs->fresh, kFirstStep);
        for (; count < batch && all.slabs; ++count) {
            Slab* slab = all.slabs;
            if (!slab->free && slab->fresh >= freshEnd) break;
            if (slab->free) {
                *end = std::exchange(slab->free, slab->free->next);
            } else {
                *end = reinterpret_cast<FreeBlock*>(GetMemory(slab) + slab->fresh);
                slab->fresh += uint32_t(size);
            }
            end = &(*end)->next;
            ++slab->used;
            if (!slab->free && slab->fresh + size > PoolSpace::kSpanSize) all.Unlink(slab);
        }
    }
    *end = nullptr;
    list.room = 2 * batch - count;
    GetHeap(kind).AddBytes(ptrdiff_t(count * size));
    return true;
}

bool SmallBlocks::MakeRoom(const void* freed) {
    const int kind = GetKind(freed);
    if (!kind) return false;
    ThreadMemory::FreeList& list = ThreadMemory::Get().lists[kind];
    if (list.room) return true; // Get has just taken over the list of an ended thread
    const size_t size = GetBlockSize(kind);
    const uint32_t batch = GetBatch(size);
    if (!list.first) { // the thread's first block of this kind
        list.room = 2 * batch;
        return true;
    }
    FreeBlock* kept = list.first; // the most recently freed blocks stay
    for (uint32_t i = 1; i < batch; ++i) kept = kept->next;
    FreeBlock* block = std::exchange(kept->next, nullptr);
    list.room = batch;
    GetHeap(kind).AddBytes(-ptrdiff_t(batch * size));

    Kind& all = s_AllKinds[kind];
    std::lock_guard lock(all.mutex);
    while (block) {
        Slab* slab = &s_Slabs[GetIndex(block)];
        FreeBlock* next = std::exchange(block->next, slab->free);
        slab->free = block;
        if (!slab->isListed) all.Link(slab);
        if (--slab->used == 0) {
            all.Unlink(slab);
            --GetHeap(kind).slabs;
            --all.slabCount;
            s_Kinds[slab - s_Slabs] = 0;
            ReleaseSlab(slab);
        }
        block = next;
    }
    return true;
}

void SmallBlocks::ReturnIdleSlabs(size_t keep) {
    for (;;) {
        std::unique_lock lock(s_IdleMutex);
        if (s_IdleCount <= keep) return;
        const Slab* slab = std::exchange(s_Idle, s_Idle->next);
        --s_IdleCount;
        lock.unlock();
        PoolSpace::Return(GetMemory(slab), PoolSpace::kSpanSize);
    }
}

bool SmallBlocks::Contains(const void* memory) const {
    const int kind = GetKind(memory);
    return kind >= m_FirstKind && kind < m_FirstKind + SizeClasses::kCount &&
           PoolSpace::GetOffset(memory) % PoolSpace::kSpanSize % GetBlockSize(kind) == 0;
}

void SmallBlocks::AddUsage(ptrdiff_t size) { GetHeap(m_FirstKind).AddBytes(size); }

size_t SmallBlocks::GetAllocated() const {
    ptrdiff_t sum = GetHeap(m_FirstKind).bytes;
    ThreadMemory::ForEach([&](const ThreadMemory& thread) {
        for (int kind = m_FirstKind; kind < m_FirstKind + SizeClasses::kCount; ++kind)
            if (thread.lists[kind].first)
                sum -= ptrdiff_t((2 * GetBatch(GetBlockSize(kind)) - thread.lists[kind].room) * GetBlockSize(kind));
    });
    return size_t(std::max<ptrdiff_t>(sum, 0)); // other threads may change the counts meanwhile
}
size_t SmallBlocks::GetPeak() const { return size_t(GetHeap(m_FirstKind).peak.load()); }
size_t SmallBlocks::GetReserved() const { return size_t(GetHeap(m_FirstKind).slabs) * PoolSpace::kSpanSize; }
