/*
 * Puts three allocators through the same BaseAllocator calls, then checks what is particular to
 * each: where blocks lie, which addresses an allocator claims, and what sizes it reports.
 * ScarceMemory sits beneath the default and heap allocators in place of the system, so a test can
 * make requests fail by lowering a limit partway through. Expected sizes follow from pool sizes
 * and block sizes and have to change with them. Messages provoked by failures are collected
 * elsewhere, and the tests that cause them take them back out.
 */
#include "Runtime/Core/Memory/DynamicHeapAllocator.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Memory/StackAllocator.h"
#include "Runtime/Core/Memory/UlmarDefaultAllocator.h"
#include "Tests/Memory/RandomUse.h"
#include "Tests/Support/Reports.h"
#include <numeric>
#include <thread>

namespace {
/// Simulates a system that runs out of memory: larger requests than these limits fail.
struct ScarceMemory : LowLevelAllocator {
    // Shared by all allocators built on this type. Both start at 0, which would refuse every
    // request above zero bytes, so the fixture has to raise them. They limit a single request, not
    // the total.
    static inline size_t s_Largest, s_LargestPool;
    static void* Malloc(size_t size) { return size > s_Largest ? nullptr : LowLevelAllocator::Malloc(size); }
    static void* TakePool(size_t size) { return size > s_LargestPool ? nullptr : LowLevelAllocator::TakePool(size); }
};

struct AllocatorsTest : testing::Test {
    // The largest possible size lifts both limits, which also undoes what an earlier test left
    // behind.
    AllocatorsTest() { ScarceMemory::s_Largest = ScarceMemory::s_LargestPool = ~size_t(0); }
};

using DefaultAllocator = UlmarDefaultAllocator<ScarceMemory>;
using HeapAllocator = DynamicHeapAllocator<ScarceMemory>;
} // namespace

TEST_F(AllocatorsTest, RefuseWhatTheirHeadersCannotHold) {
    DefaultAllocator standard("TEST");
    HeapAllocator heap(1 << 20, 0, true, "TEST");
    StackAllocator stack(1 << 16, "TEST");
    for (BaseAllocator* allocator : std::initializer_list<BaseAllocator*>{&standard, &heap, &stack}) {
        void* block = allocator->Allocate(100, 16);
        // The last two sizes wrap around once a header or padding is added: the maximum less 62,
        // plus 63 for alignment, is 0. An unchecked sum would look like a tiny request and
        // succeed.
        for (size_t size : {size_t(1) << 31, size_t(1) << 40, ~size_t(0), ~size_t(0) - 62}) {
            EXPECT_FALSE(allocator->Allocate(size, 64)) << size;
            // A refused Reallocate must leave the block valid, since it is freed below.
            EXPECT_FALSE(allocator->Reallocate(block, size, 64)) << size;
        }
        allocator->Deallocate(block);
    }
    // Drops what the refusals printed, so that it cannot mix with text another test compares.
    TakePrintedText();
}

TEST_F(AllocatorsTest, KeepBlocksApartInRandomUse) {
    DefaultAllocator standard("TEST");
    HeapAllocator heap(1 << 20, 0, true, "TEST"), twoLists(1 << 18, 256, false, "TEST");
    StackAllocator stack(1 << 16, "TEST");
    for (BaseAllocator* allocator : std::initializer_list<BaseAllocator*>{&standard, &heap, &twoLists, &stack}) {
        UseAtRandom(*allocator, 1, 400000);
        // Everything has been freed by now, so any remainder is a mistake in the bookkeeping.
        EXPECT_EQ(allocator->GetAllocatedMemorySize(), 0u);
        EXPECT_TRUE(allocator->CheckIntegrity());
    }
    EXPECT_EQ(heap.GetReservedSizeTotal(), 0u) << "pools go with their last block";
    EXPECT_TRUE(stack.IsEmpty());
}

TEST_F(AllocatorsTest, ServeManyThreadsAtOnce) {
    DefaultAllocator standard("TEST");
    HeapAllocator heap(1 << 20, 0, true, "TEST");
    std::vector<std::thread> threads;
    for (unsigned seed = 0; seed < 4; ++seed)
        threads.emplace_back([&, seed] {
            // All four threads share both allocators, each with its own sequence of requests. The
            // totals are read only after the joins, when nothing changes them any more.
            UseAtRandom(standard, seed, 100000);
            UseAtRandom(heap, seed, 100000, 5000);
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(standard.GetAllocatedMemorySize(), 0u);
    EXPECT_EQ(heap.GetAllocatedMemorySize(), 0u);
}

TEST_F(AllocatorsTest, DefaultPutsSmallBlocksSideBySide) {
    DefaultAllocator allocator("TEST");
    std::vector<char*> blocks(5000);
    // 192 is a multiple of 64, so blocks can touch without padding, and a header between them
    // would show as a larger distance.
    for (char*& block : blocks) block = static_cast<char*>(allocator.Allocate(192, 64));
    int neighbours = 0;
    // Adds 1 for each pair that touches. Of 4999 pairs up to 48 may be apart, which leaves room
    // for the places where one stretch of memory ends and the next begins.
    for (size_t i = 1; i < blocks.size(); ++i) neighbours += blocks[i] == blocks[i - 1] + 192;
    EXPECT_GT(neighbours, 4950);
    EXPECT_EQ(allocator.GetAllocatedMemorySize(), 5000u * 192);
    EXPECT_TRUE(allocator.Contains(blocks[9]));
    // Only the start of a block counts as contained.
    EXPECT_FALSE(allocator.Contains(blocks[9] + 16));

    // Another thread may free them, and their memory then serves blocks of other sizes.
    const size_t reserved = allocator.GetReservedSizeTotal();
    std::thread([&] {
        for (char* block : blocks) allocator.Deallocate(block);
    }).join();
    EXPECT_EQ(allocator.GetAllocatedMemorySize(), 0u);
    EXPECT_GE(allocator.GetPeakAllocatedMemorySize(), 5000u * 192);
    EXPECT_LT(allocator.GetReservedSizeTotal(), reserved);
}

TEST_F(AllocatorsTest, DefaultKnowsItsLargeBlocks) {
    DefaultAllocator allocator("TEST"), other("OTHER");
    const size_t slabs = allocator.GetReservedSizeTotal(); // left by earlier tests
    char* block = static_cast<char*>(allocator.Allocate(100000, 16));
    EXPECT_TRUE(allocator.Contains(block));
    // An address aligned like a large block is still not one. Neither does a second allocator of
    // the same type claim the block.
    EXPECT_FALSE(allocator.Contains(block + BlockHeader::kLargeAlign));
    EXPECT_FALSE(other.Contains(block));
    EXPECT_FALSE(other.TryDeallocate(block));
    EXPECT_EQ(allocator.GetPtrSize(block), 100000u);
    EXPECT_EQ(allocator.GetAllocatedMemorySize(), 100000u);
    // The reserved size exceeds the request because it includes overhead.
    EXPECT_GT(allocator.GetReservedSizeTotal(), slabs + 100000);

    // The block already exists and is not affected, but growing it to 200000 now fails. Its last
    // byte shows that the contents survived.
    ScarceMemory::s_Largest = 100000;
    memset(block, 7, 100000);
    EXPECT_FALSE(allocator.Reallocate(block, 200000, 16));
    EXPECT_EQ(block[99999], 7) << "the old block stays";
    allocator.Deallocate(block);
    EXPECT_EQ(allocator.GetReservedSizeTotal(), slabs);
}

TEST_F(AllocatorsTest, DefaultRegistersAddressesFarApart) {
    PointerRegistry registry;
    // Each region is 4 GiB wide. The addresses are only numbers to the registry and are not
    // dereferenced here.
    auto address = [](size_t region, size_t offset) { return reinterpret_cast<void*>((region << 32) + offset); };
    for (int region = 1; region <= PointerRegistry::kTables; ++region) EXPECT_TRUE(registry.Add(address(region, 0)));
    EXPECT_FALSE(registry.Add(address(PointerRegistry::kTables + 1, 0))) << "all tables are in use";
    // A region that already has a table accepts further addresses when no table is left. Removing
    // one address must not disturb its neighbour.
    EXPECT_TRUE(registry.Add(address(5, 1024)));
    EXPECT_TRUE(registry.Remove(address(5, 0)));
    EXPECT_FALSE(registry.Remove(address(5, 0)));
    EXPECT_TRUE(registry.Contains(address(5, 1024)));
}

TEST_F(AllocatorsTest, HeapServesLargeBlocksFromTheSystem) {
    HeapAllocator heap(1 << 20, 0, true, "TEST");
    // A quarter of the pool is 262144, so this block bypasses the pools and reserves just its own
    // size. The next one, at 200000, is below the limit and brings in a whole pool.
    void* large = heap.Allocate(300000, 16); // more than a quarter of a pool
    EXPECT_EQ(heap.GetReservedSizeTotal(), 300000u);
    char* small = static_cast<char*>(heap.Allocate(200000, 16));
    EXPECT_EQ(heap.GetReservedSizeTotal(), 300000u + (1 << 20));
    EXPECT_TRUE(heap.Contains(small + 100)) << "anywhere in a pool";
    // For a block outside the pools only its start is recognized.
    EXPECT_FALSE(heap.Contains(static_cast<char*>(large) + 100));

    int32_t used[20] = {}, free[20] = {};
    for (int i = 0; i < 2; ++i) {
        // Bucket n counts sizes from 2 to the power n up to the next power. The block of 200000
        // falls into bucket 17 and is counted once per call; the large block is not counted. The
        // rest of the pool, about 848000 bytes, is the single free block in bucket 19.
        heap.GetUsedBlockHistogram(used, 20);
        heap.GetFreeBlockHistogram(free, 20);
    }
    EXPECT_EQ(std::accumulate(used, used + 20, 0), 2) << "each call adds to the buckets";
    EXPECT_EQ(used[17], 2);
    EXPECT_EQ(std::accumulate(free, free + 20, 0), 1) << "each call clears the buckets first";
    EXPECT_EQ(free[19], 1);

    heap.Deallocate(small);
    EXPECT_EQ(heap.GetReservedSizeTotal(), 300000u);
    heap.Deallocate(large);
    // An address that no allocator handed out must lead to one report and nothing else.
    int stranger = 0;
    heap.Deallocate(&stranger);
    EXPECT_EQ(TakeReports(), std::vector<std::string>{"Could not find reallocpointer in LargeAllocationlist"});
}

TEST_F(AllocatorsTest, HeapFallsBackToSmallerPoolsThenToTheSystem) {
    HeapAllocator heap(1 << 20, 0, true, "TEST");
    // The full pool of 1 MiB is refused. 65536 is the largest power of two within this limit, and
    // the heap settles for it.
    ScarceMemory::s_LargestPool = 100000;
    void* inPool = heap.Allocate(1000, 16);
    EXPECT_EQ(heap.GetReservedSizeTotal(), size_t(1) << 16);
    ScarceMemory::s_LargestPool = 0;
    // Small enough for a normal pool, but the existing one cannot hold it and no other can be had,
    // so it gets memory of its own.
    void* alone = heap.Allocate(100000, 16);
    EXPECT_EQ(heap.GetReservedSizeTotal(), (size_t(1) << 16) + 100000);
    ScarceMemory::s_Largest = 0;
    EXPECT_FALSE(heap.Allocate(100000, 16));
    EXPECT_EQ(TakePrintedText(), "DynamicHeapAllocator out of memory - Could not get memory for large allocation");
    heap.Deallocate(inPool);
    heap.Deallocate(alone);
}

TEST_F(AllocatorsTest, StackReleasesBlocksThatWereFreedOutOfOrder) {
    StackAllocator stack(1 << 16, "TEST");
    void* blocks[5];
    for (void*& block : blocks) block = stack.Allocate(100, 16);
    const size_t full = stack.GetAllocatedMemorySize();
    // Memory below a live block cannot be released, so the size stays the same and only the count
    // drops. Freeing the top block then releases all five at once, and the next allocation starts
    // at the bottom again.
    for (int i = 0; i < 4; ++i) stack.Deallocate(blocks[i]);
    EXPECT_EQ(stack.GetAllocatedMemorySize(), full);
    EXPECT_EQ(stack.CountBlocks(), 1);
    stack.Deallocate(blocks[4]);
    EXPECT_EQ(stack.GetAllocatedMemorySize(), 0u);
    EXPECT_EQ(stack.Allocate(100, 16), blocks[0]);
    EXPECT_EQ(stack.Reallocate(blocks[0], 50000, 16), blocks[0]) << "the last block grows where it is";
    EXPECT_GE(stack.GetPeakAllocatedMemorySize(), 50000u);
    // Refused while a block of 50000 bytes is still in use.
    EXPECT_FALSE(stack.Resize(100));
    stack.Deallocate(blocks[0]);
}

TEST_F(AllocatorsTest, StackGrowsAfterItOverflowed) {
    StackAllocator stack(65536, "TEST");
    // Too big for the stack, so it comes from the overflow allocator. Contains still answers for
    // such a block, while Has covers only the stack's own memory.
    void* large = stack.Allocate(100000, 16);
    EXPECT_TRUE(stack.Contains(large));
    EXPECT_FALSE(stack.Has(large));
    EXPECT_EQ(GetMemoryManager().GetAllocatorContainingPtr(large),
              GetMemoryManager().GetAllocator(MemLabel::TempOverflow));
    stack.FrameMaintenance(false);
    EXPECT_EQ(stack.GetReservedSizeTotal(), 65536u) << "not while it is in use";
    stack.Deallocate(large);
    stack.FrameMaintenance(false);
    // Four times the old size, so the same request now fits into the stack itself.
    EXPECT_EQ(stack.GetReservedSizeTotal(), 262144u);
    large = stack.Allocate(100000, 16);
    EXPECT_TRUE(stack.Has(large));
    stack.Deallocate(large);
}
