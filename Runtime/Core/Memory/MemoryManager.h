#pragma once
#include "Runtime/Core/Containers/LabeledString.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Memory/DynamicHeapAllocator.h"
#include "Runtime/Core/Memory/NeverDestroyed.h"
#include "Runtime/Core/Memory/TLSAllocator.h"

/// Every block of the engine's memory comes from here. The label says what it is for, and picks the allocator.
/// It works from the process's first instruction to its last. Between InitializeMainThreadMemory and
/// ShutdownMainThreadMemory the labels have allocators of their own; before and after, a fallback serves them all.
/// Every block can be freed in either state, whenever it was allocated, and under any label.
class MemoryManager {
public:
    constexpr MemoryManager() {
        for (BaseAllocator*& allocator : m_Allocators) allocator = &m_Fallback;
    }

    void* Allocate(size_t size, size_t align, MemLabel label, int options = kReportOutOfMemory, const char* file = "",
                   int line = 0) {
        align = RoundAlignment(align);
        if (void* block = GetAllocator(label)->Allocate(size, align)) [[likely]]
            return block;
        return AllocateElsewhere(size, align, label, options, file, line);
    }
    void Deallocate(void* block, MemLabel label) {
        if (block && !GetAllocator(label)->TryDeallocate(block)) DeallocateUnlabeled(block);
    }
    void* Reallocate(void* block, size_t size, size_t align, MemLabel label, int options = kReportOutOfMemory,
                     const char* file = "", int line = 0); // if null, the old block stays valid

    /// Gives the calling thread a stack for temporary memory; 0 is the usual size. Engine threads call it when they
    /// begin, and ThreadCleanup when they end. On other threads, temporary memory comes from the default allocator.
    void ThreadInitialize(size_t stackSize = 0);
    void ThreadCleanup();
    void SetTempAllocatorSize(size_t size); // resizes the calling thread's stack, which must be empty
    void FrameMaintenance(bool isCleanup);  // between frames; with clean-up, gives idle memory back to the system

    BaseAllocator* GetAllocator(MemLabel label) const { return m_Allocators[int(label)]; }
    size_t CountTempBlocks() const { return m_ThreadTemp ? m_ThreadTemp->CountBlocks() : 0; } // on all threads' stacks
    BaseAllocator* GetAllocatorContainingPtr(const void* block) const; // null if no allocator has the block
    void AppendMemoryOverview(TempLabeledString& text) const;
    void ReportOutOfMemory(size_t size, size_t align, MemLabel label, const char* file, int line) const;

private:
    friend void InitializeMainThreadMemory();
    friend void ShutdownMainThreadMemory();
    void InitializeDefaultAllocators();
    void ReturnToFallback();
    void* AllocateElsewhere(size_t size, size_t align, MemLabel label, int options, const char* file, int line);
    void DeallocateUnlabeled(void* block);

    BaseAllocator* m_Allocators[int(MemLabel::Count)]; // changes only while the engine has no other threads
    DynamicHeapAllocator<LowLevelAllocator> m_Fallback{1 << 20, 0, true, "ALLOC_FALLBACK"};

    // Made when the engine first starts. They stay when it ends, since their blocks may outlive it, and serve the next.
    BaseAllocator* m_Registered[16] = {}; // searched by address, and listed in the overview
    int m_RegisteredCount = 0;
    TLSAllocator* m_ThreadTemp = nullptr;
    BaseAllocator* m_System = nullptr; // for plain new and delete
};

extern constinit NeverDestroyed<MemoryManager> g_MemoryManager;
inline MemoryManager& GetMemoryManager() { return g_MemoryManager.value; }
