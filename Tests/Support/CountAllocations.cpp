#include "Tests/Support/CountAllocations.h"
#include "Runtime/Core/LabelAllocator.h"

static thread_local long s_Count;

long CountAllocations() { return s_Count; }

void* RealNew(size_t size) asm("__real__Znwm");
void* CountedNew(size_t size) asm("__wrap__Znwm");
void* CountedNew(size_t size) {
    ++s_Count;
    return RealNew(size);
}

decltype(AllocateLabeled) RealAllocate asm("__real__Z15AllocateLabeledmm8MemLabeliPKci");
decltype(AllocateLabeled) CountedAllocate asm("__wrap__Z15AllocateLabeledmm8MemLabeliPKci");
void* CountedAllocate(size_t size, size_t align, MemLabel label, int options, const char* file, int line) {
    s_Count += !(kSanitizerAllocates && label == MemLabel::TempAlloc);
    return RealAllocate(size, align, label, options, file, line);
}
