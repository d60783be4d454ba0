#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Memory/IphoneNewLabelAllocator.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Memory/SmallBlocks.h"
#include "Runtime/Core/MemoryCounters.h"

namespace {
/// Blocks on a thread's temporary stack are counted by the stack, not under their label.
bool IsOnStack(const void* memory) {
    const TempStack* stack = TempStack::GetCurrent();
    return stack && stack->Has(memory);
}

constinit NeverDestroyed<IphoneNewLabelAllocator> s_Sanitizer("sanitizer");

// Slow paths, kept out of line so that the fast paths stay small.

__attribute__((noinline)) void* AllocateSlowly(void* old, size_t size, size_t align, MemLabel label, int options,
                                               const char* file, int line) {
    const bool wasCounted = old && !IsOnStack(old);
    void* memory = nullptr;
    if (!kSanitizerAllocates)
        memory = GetMemoryManager().Reallocate(old, size, align, label, options, file, line);
    else if (size < BlockHeader::kTooLarge)
        memory = s_Sanitizer.value.Reallocate(old, size, align);
    if (memory)
        ThreadMemory::Get().CountBlock(label, !IsOnStack(memory) - wasCounted);
    else if (kSanitizerAllocates && !(options & kNullWhenOutOfMemory))
        GetMemoryManager().ReportOutOfMemory(size, align, label, file, line);
    return memory;
}

__attribute__((noinline)) void FreeSlowly(void* memory, MemLabel label) {
    if (!memory) return;
    if (!IsOnStack(memory)) ThreadMemory::Get().CountBlock(label, -1);
    if (kSanitizerAllocates)
        s_Sanitizer.value.Deallocate(memory);
    else
        GetMemoryManager().Deallocate(memory, label);
}
} // namespace

void* AllocateLabeled(size_t size, size_t align, MemLabel label, int options, const char* file, int line) {
    const SmallBlocks* blocks =
        kSanitizerAllocates ? nullptr : GetMemoryManager().GetAllocator(label)->GetSmallBlocks();
    void* memory = blocks ? blocks->AllocateAtHand(size, align) : nullptr;
    if (!memory) [[unlikely]]
        return AllocateSlowly(nullptr, size, align, label, options, file, line);
    ThreadMemory::GetCurrent()->CountBlock(label, 1);
    return memory;
}

void* LabeledRealloc(void* memory, size_t size, size_t align, MemLabel label, int options, const char* file, int line) {
    return AllocateSlowly(memory, size, RoundAlignment(align), label, options, file, line);
}

void FreeLabeled(void* memory, MemLabel label) {
    // Temporary blocks that overflowed their thread's stack are freed through that stack, which counts them.
    if (label == MemLabel::TempAlloc || !SmallBlocks::DeallocateAtHand(memory)) [[unlikely]]
        return FreeSlowly(memory, label);
    ThreadMemory::GetCurrent()->CountBlock(label, -1);
}

long CountBlocks(MemLabel label) {
    long sum = label == MemLabel::TempAlloc ? long(GetMemoryManager().CountTempBlocks()) : 0;
    ThreadMemory::ForEach([&](const ThreadMemory& thread) { sum += thread.blocks[int(label)]; });
    return sum;
}

const char* GetMemLabelName(MemLabel label) {
    static constexpr const char* kNames[] = {
#define MEM_LABEL(name) #name,
        MEM_LABELS(MEM_LABEL)
#undef MEM_LABEL
    };
    return kNames[int(label)];
}
