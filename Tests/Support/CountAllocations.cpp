/*
 * Counts heap allocations by standing between callers and the real allocators. The linker's wrap
 * option sends calls to the __wrap_ names, which count and then forward to the __real_ ones. One
 * counter belongs to the thread; the others are shared and split by label.
 */
#include "Tests/Support/CountAllocations.h"
#include "Runtime/Core/LabelAllocator.h"
#include <atomic>

static constexpr int kLabelCount = int(MemLabel::Count);

static thread_local long s_Count;
static std::atomic<long> s_CountsOfAllThreads[kLabelCount];

long CountAllocations() { return s_Count; }

long CountAllocationsOfAllThreads(MemLabel except) {
    long sum = 0;
    for (int label = 0; label < kLabelCount; ++label)
        if (label != int(except)) sum += s_CountsOfAllThreads[label];
    return sum;
}

static void CountAllocation(MemLabel label) {
    ++s_Count;
    // Relaxed is enough, as the counts order no other memory.
    s_CountsOfAllThreads[int(label)].fetch_add(1, std::memory_order_relaxed);
}

void* RealNew(size_t size) asm("__real__Znwm");
void* CountedNew(size_t size) asm("__wrap__Znwm");
void* CountedNew(size_t size) {
    CountAllocation(MemLabel::NewDelete);
    return RealNew(size);
}

// The names spell out the parameter types, so they must change with AllocateLabeled's signature.
decltype(AllocateLabeled) RealAllocate asm("__real__Z15AllocateLabeledmm8MemLabeliPKci");
decltype(AllocateLabeled) CountedAllocate asm("__wrap__Z15AllocateLabeledmm8MemLabeliPKci");
void* CountedAllocate(size_t size, size_t align, MemLabel label, int options, const char* file, int line) {
    if (!(kSanitizerAllocates && label == MemLabel::TempAlloc)) CountAllocation(label);
    return RealAllocate(size, align, label, options, file, line);
}
