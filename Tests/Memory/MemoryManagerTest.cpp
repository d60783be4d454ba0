/*
 * Checks which allocator serves a label, how a block's owner is found again, and what happens when
 * memory runs out, between shutdown and the next start, and on threads with and without a
 * temporary stack. The tests share one manager, so they free what they take before they expect a
 * count of zero. The globals carry memory from before main into the tests. A test that provokes a
 * failure takes its report at once, so that the next check starts with none.
 */
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Memory/IphoneNewLabelAllocator.h"
#include "Runtime/Core/Memory/SanitizerMalloc.h"
#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Tests/Memory/RandomUse.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>
#include <thread>

using testing::HasSubstr;

namespace {
// Allocated before main, changed in a test, destroyed after the engine's memory is shut down.
std::vector<std::string> s_Texts(100, "a text that is too long for the string itself");
Vector<int, MemLabel::Texture> s_Numbers(100, 7);
// Stays allocated until BlocksAreFoundUnderAnyLabel frees it, once and under a different label.
void* const s_Early = GetMemoryManager().Allocate(100, 16, MemLabel::Texture);

MemoryManager& s_Manager = GetMemoryManager();
// 3 GiB, or 3221225472 bytes. Being volatile, the value is read at run time, so the compiler
// cannot reason about the hopeless sizes built from it.
const volatile size_t s_TooMuch = size_t(3) << 30;
} // namespace

TEST(MemoryManagerTest, EachLabelHasItsAllocator) {
    struct {
        MemLabel label;
        const char* allocator;
    } cases[] = {{MemLabel::Default, "ALLOC_DEFAULT"},       {MemLabel::Transform, "ALLOC_DEFAULT"},
                 {MemLabel::TempAlloc, "ALLOC_TEMP_THREAD"}, {MemLabel::StaticString, "ALLOC_FALLBACK"},
                 {MemLabel::NewDelete, "IOS new_delete"},    {MemLabel::BaseObject, "ALLOC_GAMEOBJECT"},
                 {MemLabel::Texture, "ALLOC_GFX"},           {MemLabel::Profiler, "ALLOC_PROFILER"}};
    for (auto [label, allocator] : cases) EXPECT_STREQ(s_Manager.GetAllocator(label)->GetName(), allocator);
    EXPECT_STREQ(GetMemLabelName(MemLabel::WinRTTLS), "WinRTTLS");
    EXPECT_EQ(int(MemLabel::WinRTTLS), 86);
}

TEST(MemoryManagerTest, AlignsAsAsked) {
    for (size_t align : {0, 4, 16, 24, 48, 64, 4096, 65536})
        for (MemLabel label : {MemLabel::Default, MemLabel::TempAlloc, MemLabel::StaticString}) {
            void* block = LabeledMalloc(100, align, label);
            // The list holds 0 and values such as 24 that are no power of two, so the address is
            // checked against the rounded alignment. That must not be zero, or the remainder would
            // be undefined.
            EXPECT_EQ(size_t(block) % RoundAlignment(align), 0u) << align;
            memset(block, 1, 100);
            // Growing a thousandfold makes it likely that the block moves, and the new address has
            // to be aligned as well.
            block = LabeledRealloc(block, 100000, align, label);
            EXPECT_EQ(size_t(block) % RoundAlignment(align), 0u) << align;
            LabeledFree(block, label);
        }
}

TEST(MemoryManagerTest, BlocksAreFoundUnderAnyLabel) {
    const MemLabel labels[] = {MemLabel::Default,    MemLabel::NewDelete, MemLabel::Texture,
                               MemLabel::BaseObject, MemLabel::TempAlloc, MemLabel::StaticString};
    for (MemLabel label : labels)
        for (MemLabel other : labels)
            for (size_t size : {size_t(100), size_t(40000), size_t(1000000)}) {
                // The label given on freeing may differ from the one used to allocate, so the
                // manager has to find the owner by the address.
                s_Manager.Deallocate(s_Manager.Allocate(size, 16, label), other);
                char* block = static_cast<char*>(s_Manager.Allocate(size, 1024, label));
                memset(block, 5, size);
                // The block doubles in size, drops from an alignment of 1024 to 16 and is passed
                // another label, all in one call.
                char* moved = static_cast<char*>(s_Manager.Reallocate(block, 2 * size, 16, other));
                // The last byte of the old size shows that the contents were copied to their end.
                // The bytes after it have no defined value.
                EXPECT_EQ(moved[size - 1], 5) << GetMemLabelName(label) << " to " << GetMemLabelName(other);
                s_Manager.Deallocate(moved, label);
            }
    s_Manager.Deallocate(s_Early, MemLabel::Default);
    for (MemLabel label : labels) s_Manager.Deallocate(nullptr, label);
}

TEST(MemoryManagerTest, WorksBetweenStartsToo) {
    // Gives the labelled functions the three methods that UseAtRandom calls.
    struct Blocks {
        void* Allocate(size_t size, size_t align) { return LabeledMalloc(size, align, MemLabel::Default); }
        void* Reallocate(void* block, size_t size, size_t align) {
            return LabeledRealloc(block, size, align, MemLabel::Default);
        }
        void Deallocate(void* block) { LabeledFree(block, MemLabel::Default); }
    } blocks;
    // Each round carries blocks across both borders: some from before the shutdown are freed after
    // it, and one made in between is freed after the next start.
    for (int start = 0; start < 50; ++start) {
        void* before = LabeledMalloc(100, 16, MemLabel::Texture);
        auto text = std::make_unique<std::string>(100, 'x');
        ShutdownMainThreadMemory();
        EXPECT_STREQ(s_Manager.GetAllocator(MemLabel::Texture)->GetName(), "ALLOC_FALLBACK");
        LabeledFree(before, MemLabel::Texture);
        // The new string is made first and then the old one is deleted, so plain new and delete
        // both run while the engine's memory is shut down, the latter on a block from before.
        text = std::make_unique<std::string>(100, 'y');
        before = LabeledMalloc(100000, 16, MemLabel::Texture);
        UseAtRandom(blocks, start, 1000, 100);
        { TempVector<int> numbers(1000); }
        InitializeMainThreadMemory();
        LabeledFree(before, MemLabel::Texture);
        UseAtRandom(blocks, start, 1000, 100);
    }
    EXPECT_EQ(CountBlocks(MemLabel::Default), 0);
    EXPECT_EQ(CountBlocks(MemLabel::TempAlloc), 0);
    // Growing these globals frees blocks that were allocated before main, after many shutdowns and
    // starts.
    s_Texts[50] += " and grows";
    s_Numbers.resize(100000, 7);
    EXPECT_EQ(std::count(s_Numbers.begin(), s_Numbers.end(), 7), 100000);
}

TEST(MemoryManagerTest, EveryThreadHasTemporaryMemory) {
    auto use = [] {
        TempVector<int> first(100, 1);
        // 100000 ints take 400000 bytes, while its neighbours take about 400 each.
        auto second = std::make_unique<TempVector<int>>(100000, 2); // overflows
        TempVector<int> third(100, 3);
        EXPECT_GE(CountBlocks(MemLabel::TempAlloc), 3);
        // Freed out of order, with a vector made before it and one made after it still alive. The
        // contents of the third must not suffer.
        second.reset();
        first = {};
        EXPECT_EQ(std::count(third.begin(), third.end(), 3), 100);
    };
    use();
    std::thread(use).join(); // a thread of a library, without a stack for temporary memory
    // This thread gets a stack of its own, sized to 256 KiB, and uses temporary memory once more
    // after giving the stack up.
    std::thread([&] {
        s_Manager.ThreadInitialize();
        s_Manager.SetTempAllocatorSize(262144);
        EXPECT_EQ(TLSAllocator::GetStack()->GetReservedSizeTotal(), 262144u);
        use();
        s_Manager.ThreadCleanup();
        use();
    }).join();
    EXPECT_EQ(CountBlocks(MemLabel::TempAlloc), 0);

    if (!kSanitizerAllocates) {
        { TempVector<int> numbers(130000), more(5000); } // overflow the stack
        // The two vectors needed 540000 bytes at once and are gone by now. The upkeep at the end
        // of a frame answers such an overflow by enlarging the stack to at least 1 MiB.
        s_Manager.FrameMaintenance(false);
        EXPECT_GE(TLSAllocator::GetStack()->GetReservedSizeTotal(), size_t(1) << 20) << "the next frame has room";
    }

    void* mine = s_Manager.Allocate(100, 16, MemLabel::TempAlloc);
    // Only the owning thread may free temporary memory. The attempt is reported and leaves the
    // block alone, so its owner can still free it below.
    std::thread([&] { s_Manager.Deallocate(mine, MemLabel::TempAlloc); }).join();
    EXPECT_THAT(TakeReports(), testing::ElementsAre(HasSubstr("temporary memory of another thread")));
    s_Manager.Deallocate(mine, MemLabel::TempAlloc);
}

TEST(MemoryManagerTest, ReportsWhenMemoryIsOut) {
    // The report shows an alignment of 16 although 8 is asked for, as the request is rounded up
    // first.
    EXPECT_FALSE(LabeledMalloc(s_TooMuch, 8, MemLabel::Texture));
    const std::string report = TakeReports().at(0);
    EXPECT_THAT(report, HasSubstr("Could not allocate memory: System out of memory!\n"
                                  "Trying to allocate: 3221225472B with 16 alignment. MemoryLabel: Texture\n"
                                  "Allocation happend at: Line:"));
    EXPECT_THAT(report,
                HasSubstr("in Tests/Memory/MemoryManagerTest.cpp\nMemory overview\n\n\n[ ALLOC_DEFAULT ] used: "));
    EXPECT_THAT(report, HasSubstr("\n[ IOS new_delete ] used: 0B | peak: 0B | reserved: 0B \n\n[ ALLOC_GAMEOBJECT ]"));
    EXPECT_EQ(TakePrintedText(), report);

    // With this flag the caller handles the null itself, so no report is made.
    EXPECT_FALSE(LabeledMalloc(s_TooMuch, 8, MemLabel::Texture, kNullWhenOutOfMemory));
    EXPECT_TRUE(TakeReports().empty());

    using Bytes = Vector<uint8_t, MemLabel::Texture>;
    // Containers cannot return null and throw instead, but each failure is still reported, which
    // gives two reports for the two vectors.
    EXPECT_THROW((void)Bytes(s_TooMuch), std::bad_alloc);
    EXPECT_THROW((void)TempVector<int>(s_TooMuch), std::bad_alloc);
    EXPECT_EQ(TakeReports().size(), 2u);
    EXPECT_EQ(CountBlocks(MemLabel::TempAlloc), 0);
}

TEST(MemoryManagerTest, PlainNewGoesThroughTheManager) {
    if (kSanitizerMalloc) GTEST_SKIP() << "the sanitizer has its own";
    // All bits but two are set, so this is close to the whole address space and no allocator can
    // provide it.
    const size_t most = ~s_TooMuch;
    // The delete is never reached, because new throws first. It only pairs the call.
    EXPECT_THROW(operator delete(operator new(most)), std::bad_alloc);
    EXPECT_THAT(TakeReports(), testing::ElementsAre(HasSubstr("Allocation happend at: Line:0 in Overloaded New\n")));
    EXPECT_THROW(operator delete[](operator new[](most, std::align_val_t(64))), std::bad_alloc);
    EXPECT_THAT(TakeReports(), testing::ElementsAre(HasSubstr("in Overloaded New[]\n")));
    // The nothrow form returns null, yet unlike kNullWhenOutOfMemory it still leaves a report.
    EXPECT_FALSE(operator new(most, std::nothrow));
    EXPECT_EQ(TakeReports().size(), 1u);

    // An alignment above the default of new makes make_unique call the overload that takes
    // std::align_val_t.
    struct alignas(2048) Page {
        char bytes[2048];
    };
    auto page = std::make_unique<Page>(); // its address is aligned like a large block's of another allocator
    EXPECT_EQ(size_t(page.get()) % 2048, 0u);
    EXPECT_EQ(s_Manager.GetAllocatorContainingPtr(page.get())->GetName(), std::string("IOS new_delete"));
}

TEST(MemoryManagerTest, TracksTheMemoryOfDevices) {
    const int64_t before = GetTrackedAllocationSize();
    RegisterTrackedAllocation(5, 1000, nullptr, "a.cpp", 1);
    // Address 5 is already taken, so this is reported and its 30 bytes are not added: the total
    // grows by 1000, not by 1030.
    RegisterTrackedAllocation(5, 30, nullptr, "b.cpp", 2);
    EXPECT_EQ(TakeReports(), std::vector<std::string>{"allocation 0x0x5 already registered @ a.cpp:l1 size 1000; now "
                                                      "calling from b.cpp:l2 size 30?"});
    EXPECT_EQ(GetTrackedAllocationSize(), before + 1000);
    // A null address is ignored, and the second removal of 5 must not subtract its 1000 bytes
    // again.
    UnregisterTrackedAllocation(0, "", 0);
    UnregisterTrackedAllocation(5, "", 0);
    UnregisterTrackedAllocation(5, "", 0);
    EXPECT_EQ(GetTrackedAllocationSize(), before);
}
