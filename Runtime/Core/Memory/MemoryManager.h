#pragma once
#include "Runtime/Core/Containers/LabeledString.h"
#include "Runtime/Core/Memory/DynamicHeapAllocator.h"
#include "Runtime/Core/Memory/TLSAllocator.h"

enum AllocationOptions : int {
    kReportOutOfMemory = 0,
    kNullWhenOutOfMemory = 1 // without a word
};

/// Every block of the engine's memory comes from here: the label says what it is for, and so which allocator serves it.
/// It works from the first instruction of the process to the last. Between InitializeMainThreadMemory and
/// ShutdownMainThreadMemory the labels have allocators of their own; before and after, the fallback serves them all.
/// A block may be freed in whatever state, and is found under a wrong label too.
class MemoryManager {
public:
    constexpr MemoryManager() {
        for (auto& allocator : m_Allocators) allocator = &m_Fallback;
    }

    void* Allocate(size_t size, size_t align, MemLabel label, int options = kReportOutOfMemory, const char* file = "",
                   int line = 0);
    void* Reallocate(void* block, size_t size, size_t align, MemLabel label, int options = kReportOutOfMemory,
                     const char* file = "", int line = 0); // null leaves the old block as it is
    void Deallocate(void* block, MemLabel label);

    /// Gives the calling thread its stack for temporary memory; 0 is the usual size. Every engine thread calls it when
    /// it begins, and ThreadCleanup when it ends. Other threads get temporary memory like any other.
    void ThreadInitialize(size_t stackSize = 0);
    void ThreadCleanup();
    void SetTempAllocatorSize(size_t size); // of the calling thread, while it has no temporary memory
    void FrameMaintenance(bool isCleanup);

    BaseAllocator* GetAllocator(MemLabel label) const { return m_Allocators[int(label)].load(std::memory_order_acquire); }
    BaseAllocator* GetAllocatorContainingPtr(const void* block) const; // null for what no one has
    void AppendMemoryOverview(TempLabeledString& text) const;

private:
    void InitializeDefaultAllocators();
    void DeallocateUnlabeled(void* block);
    void ReportOutOfMemory(size_t size, size_t align, MemLabel label, const char* file, int line) const;

    BaseAllocator* m_Registered[16] = {}; // those that are searched and listed
    int m_RegisteredCount = 0;
    bool m_IsActive = false;
    TLSAllocator* m_ThreadTemp = nullptr;
    BaseAllocator* m_System = nullptr; // for plain new and delete
    DynamicHeapAllocator<LowLevelAllocator> m_Fallback{1 << 20, 0, true, "ALLOC_FALLBACK"};
    std::atomic<BaseAllocator*> m_Allocators[int(MemLabel::Count)];
};

/// Never destroyed: static objects may still free memory then.
union MemoryManagerStorage {
    constexpr MemoryManagerStorage() : manager() {}
    ~MemoryManagerStorage() {}
    MemoryManager manager;
};
extern constinit MemoryManagerStorage g_MemoryManager;
inline MemoryManager& GetMemoryManager() { return g_MemoryManager.manager; }
