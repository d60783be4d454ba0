#pragma once
#include "Runtime/Core/Containers/LabeledString.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Memory/DynamicHeapAllocator.h"
#include "Runtime/Core/Memory/NeverDestroyed.h"
#include "Runtime/Core/Memory/TLSAllocator.h"

/// Every block of the engine's memory comes from here. The label says what it is for, and picks the allocator.
/// It works from the process's first instruction to its last. Between InitializeMainThreadMemory and
/// ShutdownMainThreadMemory the labels have allocators of their own; before and after, a fallback serves them all. In
/// each state, a block of any time can be freed, under any label.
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
                     const char* file = "", int line = 0); // null leaves the old block as it is

    /// Gives the calling thread its stack for temporary memory; 0 is the usual size. Engine threads call it when they
    /// begin, and ThreadCleanup when they end. Other threads get temporary memory like any other.
    void ThreadInitialize(size_t stackSize = 0);
    void ThreadCleanup();
    void SetTempAllocatorSize(size_t size); // of the calling thread, while it has no temporary memory
    void FrameMaintenance(bool isCleanup);  // between frames; with clean-up, gives idle memory back to the system

    BaseAllocator* GetAllocator(MemLabel label) const { return m_Allocators[int(label)]; }
    size_t CountTempBlocks() const { return m_ThreadTemp ? m_ThreadTemp->CountBlocks() : 0; } // on the threads' stacks
    BaseAllocator* GetAllocatorContainingPtr(const void* block) const;                        // null when no one has it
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

    // Made with the first start. They stay when the engine has ended: their blocks may outlive it, or serve the next.
    BaseAllocator* m_Registered[16] = {}; // searched by address, and listed in the overview
    int m_RegisteredCount = 0;
    TLSAllocator* m_ThreadTemp = nullptr;
    BaseAllocator* m_System = nullptr; // for plain new and delete
};

extern constinit NeverDestroyed<MemoryManager> g_MemoryManager;
inline MemoryManager& GetMemoryManager() { return g_MemoryManager.value; }
