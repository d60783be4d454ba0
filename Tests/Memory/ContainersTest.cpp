/*
 * Checks the containers and the startup callbacks by what shows from outside: capacities,
 * addresses, the order of results and the number of live blocks that CountBlocks gives for a
 * label. A test that provokes an error fetches its messages with TakeReports. The callback test
 * logs its calls in the static s_Calls, which it clears between two starts.
 */
#include "Runtime/Core/Containers/IndexAllocator.h"
#include "Runtime/Core/Containers/LabeledString.h"
#include "Runtime/Core/Containers/NodePoolAllocator.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Tests/Support/Reports.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <set>

TEST(DynamicArrayTest, GrowsByDoublingAndOutOfBorrowedMemory) {
    DynamicArray<int> array(MemLabel::Animation);
    std::vector<size_t> capacities;
    for (int i = 0; i < 5; ++i) {
        array.PushBack(i);
        capacities.push_back(array.GetCapacity());
    }
    EXPECT_EQ(capacities, (std::vector<size_t>{1, 2, 4, 4, 8}));
    // Only the newest block is left, as the blocks of 1, 2 and 4 elements must be freed while the
    // array grows to 8.
    EXPECT_EQ(CountBlocks(MemLabel::Animation), 1);

    int borrowed[10] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    array.AssignExternal(borrowed, borrowed + 10);
    // Borrowing gives up the array's own block and adopts the caller's pointer without copying.
    EXPECT_EQ(CountBlocks(MemLabel::Animation), 0);
    EXPECT_EQ(array.data(), borrowed);
    // Ten borrowed elements leave no room, so this copies them into an owned block of 2 * 10 = 20,
    // and the write to array[0] must not reach borrowed[0].
    array.PushBack(10);
    EXPECT_EQ(array.GetCapacity(), 20u);
    array[0] = 50;
    EXPECT_EQ(borrowed[0], 0);
    EXPECT_EQ(array[9], 9);

    // The source lies inside the array itself: elements 5 to 10 of eleven move to the front and
    // must not be lost before they are read.
    array.Assign(array.begin() + 5, array.end());
    EXPECT_EQ(array.size(), 6u);
    EXPECT_EQ(array[0], 5);
    DynamicArray<int> copy = array;
    EXPECT_EQ(copy.GetCapacity(), 6u);
    EXPECT_THROW(copy.Reserve(size_t(1) << 30), std::bad_alloc);
    // In bytes this count exceeds size_t, so it has to throw rather than wrap to a small request.
    // The two failed calls together leave a single report.
    EXPECT_THROW(copy.Reserve(~size_t(0)), std::bad_alloc);
    EXPECT_EQ(TakeReports().size(), 1u);
    EXPECT_EQ(copy[5], 10) << "a failed Reserve must keep the elements";
    array.AssignExternal(borrowed, borrowed + 10);
    array.FreeStorage();
    EXPECT_EQ(array.GetCapacity(), 0u);
    array = std::move(copy);
    array.Resize(8, 3);
    EXPECT_EQ(array[7], 3);
}

TEST(LabeledStringTest, IsCountedUnderItsLabel) {
    // Other strings may already live under this label, so only the difference counts.
    const long before = CountBlocks(MemLabel::String);
    LabeledString name = "Assets/Levels/TheFirstOneOfThem.level";
    EXPECT_EQ(CountBlocks(MemLabel::String), before + 1);
    TempLabeledString copy(name);
    EXPECT_EQ(copy, std::string_view(name));
}

TEST(MemoryPoolTest, HandsOutTheLastReturnedFirst) {
    EXPECT_TRUE(MemoryPool(true, "", 4, 100).Allocate(8)) << "no block is smaller than a pointer";

    MemoryPool pool(true, "EventManager", 24, 4096);
    char* first = static_cast<char*>(pool.Allocate());
    char* last = first;
    // 170 blocks of 24 bytes take 4080 of the 4096 bytes and lie one after another. A 171st would
    // end at 4104, so the next allocations have to add memory.
    for (int i = 1; i < 170; ++i) {
        char* next = static_cast<char*>(pool.Allocate());
        EXPECT_EQ(next, last + 24);
        last = next;
    }
    const long bubbles = CountBlocks(MemLabel::PoolAlloc);
    void* blocks[3] = {pool.Allocate(), pool.Allocate(), pool.Allocate()};
    EXPECT_GT(CountBlocks(MemLabel::PoolAlloc), bubbles);
    for (void* block : blocks) pool.Deallocate(block);
    pool.Deallocate(nullptr);
    // Freed in the order 0, 1, 2, the blocks come back as 2, 1, 0, and the null freed after them
    // must not turn up.
    for (int i = 2; i >= 0; --i) EXPECT_EQ(pool.Allocate(), blocks[i]);

    EXPECT_FALSE(pool.Allocate(25));
    EXPECT_EQ(TakeReports(),
              std::vector<std::string>{"requested larger amount than block size! requested: 25, blocksize: 24"});
}

TEST(MemoryPoolTest, NodesShareAPoolUntilTheEngineEnds) {
    for (int start = 0; start < 3; ++start) {
        RunStartupCallbacks();
        {
            std::set<int, std::less<>, NodePoolAllocator<int>> a;
            std::set<float, std::less<>, NodePoolAllocator<float>> b;
            a.insert(1);
            // The first node has made the pool allocate. The remaining 199 nodes, of both sets,
            // must fit without another block.
            const long blocks = CountBlocks(MemLabel::PoolAlloc);
            for (int i = 0; i < 100; ++i) a.insert(i), b.insert(float(i));
            EXPECT_EQ(CountBlocks(MemLabel::PoolAlloc), blocks);
            EXPECT_EQ(a.size() + b.size(), 200u);
        }
        // The sets are destroyed before this, because their nodes live in the pool that ends here.
        // The next round shows that the pool can be made again.
        RunShutdownCallbacks();
        EXPECT_EQ(CountBlocks(MemLabel::PoolAlloc), 0);
    }
}

TEST(IndexAllocatorTest, HandsOutTheLastFreedFirst) {
    IndexAllocator indices;
    for (uint32_t i = 1; i <= 3; ++i) EXPECT_EQ(indices.Allocate(), i);
    indices.Free(2);
    indices.Free(1);
    for (uint32_t expected : {1, 2, 4, 5}) EXPECT_EQ(indices.Allocate(), expected);
}

static std::vector<int> s_Calls;
template <int id> static void Call() { s_Calls.push_back(id); }
template <int... ids> static void RegisterMany(std::integer_sequence<int, ids...>) {
    (RegisterStartupShutdownCallbacks(Call<100 + ids>, nullptr), ...);
}

TEST(StartupShutdownTest, StartsInOrderAndShutsDownInReverse) { // what it registers stays for later tests
    RegisterStartupShutdownCallbacks(Call<5>, Call<-5>, 5);
    RegisterStartupShutdownCallbacks(
        [] {
            Call<1>();
            // Registered while the start is running, this still gets its turn in the same start,
            // but after the callback of order 5 despite its own order of 0.
            RegisterStartupShutdownCallbacks(Call<6>, nullptr, 0);
        },
        Call<-1>, -1);
    RegisterStartupShutdownCallbacks(nullptr, Call<-3>, 0);
    RegisterStartupShutdownCallbacks(Call<5>, Call<-5>, 5); // areas register at every start
    RunStartupCallbacks();
    RunShutdownCallbacks();
    // The repeated registration of 5 counts once. Shutdown goes through the orders 5, 0 and -1,
    // and null callbacks are skipped.
    EXPECT_EQ(s_Calls, (std::vector<int>{1, 5, 6, -5, -3, -1}));

    // These 41 registrations exceed the room there is: Call<100> still gets in, Call<140> no
    // longer does.
    RegisterMany(std::make_integer_sequence<int, 41>());
    EXPECT_FALSE(TakeReports().empty()) << "too many";
    s_Calls.clear();
    RunStartupCallbacks();
    EXPECT_EQ(std::ranges::count(s_Calls, 100), 1);
    EXPECT_EQ(std::ranges::count(s_Calls, 140), 0);
}
