#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Log/HookScope.h"
#include "Runtime/Core/Memory/IphoneNewLabelAllocator.h"
#include "Runtime/Core/Memory/UlmarDefaultAllocator.h"
#include "Runtime/Core/Text/Format.h"

constinit NeverDestroyed<MemoryManager> g_MemoryManager;

void* MemoryManager::AllocateElsewhere(size_t size, size_t align, MemLabel label, int options, const char* file,
                                       int line) {
    if (label == MemLabel::TempAlloc) return Allocate(size, align, MemLabel::Default, options, file, line);
    if (!(options & kNullWhenOutOfMemory)) ReportOutOfMemory(size, align, label, file, line);
    return nullptr;
}

void* MemoryManager::Reallocate(void* block, size_t size, size_t align, MemLabel label, int options, const char* file,
                                int line) {
    if (!block) return Allocate(size, align, label, options, file, line);
    align = RoundAlignment(align);
    BaseAllocator* allocator = GetAllocator(label);
    if (label == MemLabel::TempAlloc && !allocator->Contains(block))
        allocator = GetAllocator(label = MemLabel::Default);
    if (allocator->Contains(block)) {
        void* resized = allocator->Reallocate(block, size, align);
        if (!resized && !(options & kNullWhenOutOfMemory)) ReportOutOfMemory(size, align, label, file, line);
        return resized;
    }
    void* moved = Allocate(size, align, label, options, file, line);
    if (!moved) return nullptr;
    const BaseAllocator* owner = GetAllocatorContainingPtr(block);
    memcpy(moved, block, std::min(size, owner ? owner->GetPtrSize(block) : 0));
    DeallocateUnlabeled(block);
    return moved;
}

BaseAllocator* MemoryManager::GetAllocatorContainingPtr(const void* block) const {
    for (int i = 0; i < m_RegisteredCount; ++i)
        if (m_Registered[i]->IsSearchable() && m_Registered[i]->Contains(block)) return m_Registered[i];
    if (m_Fallback.Contains(block)) return const_cast<DynamicHeapAllocator<LowLevelAllocator>*>(&m_Fallback);
    if (m_ThreadTemp && m_ThreadTemp->IsSearchable() && m_ThreadTemp->Contains(block)) return m_ThreadTemp;
    return PoolSpace::Contains(block) ? nullptr : m_System; // every other address is the system's
}

void MemoryManager::DeallocateUnlabeled(void* block) {
    if (BaseAllocator* owner = GetAllocatorContainingPtr(block)) return owner->Deallocate(block);
    if (PoolSpace::Contains(block))
        ReportError("Memory %p can't be freed: it was freed before, or is temporary memory of another thread", block);
}

void MemoryManager::InitializeDefaultAllocators() {
    struct Allocators {
        TLSAllocator temp{"ALLOC_TEMP_THREAD"};
        UlmarDefaultAllocator<LowLevelAllocator> standard{"ALLOC_DEFAULT"};
        IphoneNewLabelAllocator newDelete{"IOS new_delete"};
        UlmarDefaultAllocator<LowLevelAllocator> gameObject{"ALLOC_GAMEOBJECT"};
        UlmarDefaultAllocator<LowLevelAllocator> gfx{"ALLOC_GFX"};
        UlmarDefaultAllocator<LowLevelAllocator> profiler{"ALLOC_PROFILER"};
    };
    static NeverDestroyed<Allocators> s_Storage;
    Allocators& allocators = s_Storage.value;

    if (!m_RegisteredCount) {
        for (BaseAllocator* allocator :
             std::initializer_list<BaseAllocator*>{&allocators.standard, &allocators.newDelete, &allocators.gameObject,
                                                   &allocators.gfx, &allocators.profiler})
            m_Registered[m_RegisteredCount++] = allocator;
        m_ThreadTemp = &allocators.temp;
        m_System = &allocators.newDelete;
    }

    auto serve = [&](BaseAllocator& allocator, std::initializer_list<MemLabel> labels) {
        for (MemLabel label : labels) m_Allocators[int(label)] = &allocator;
    };
    for (auto& allocator : m_Allocators) allocator = &allocators.standard;
    serve(allocators.temp, {MemLabel::TempAlloc});
    serve(m_Fallback, {MemLabel::StaticString});
    serve(allocators.newDelete, {MemLabel::NewDelete});
    serve(allocators.gameObject, {MemLabel::BaseObject});
    serve(allocators.gfx, {MemLabel::DynamicGeometry, MemLabel::VertexData, MemLabel::ImmediateGeometry,
                           MemLabel::Geometry, MemLabel::BatchedGeometry, MemLabel::Texture});
    serve(allocators.profiler, {MemLabel::Profiler, MemLabel::MemoryProfiler, MemLabel::MemoryProfilerString});
}

void MemoryManager::ReturnToFallback() {
    for (BaseAllocator*& allocator : m_Allocators) allocator = &m_Fallback;
}

void MemoryManager::ThreadInitialize(size_t stackSize) {
    if (!m_ThreadTemp || TLSAllocator::GetStack()) return; // the engine isn't running, or the thread has its stack
    constexpr size_t kUsualSize = 64 << 10;
    if (void* memory = Allocate(sizeof(StackAllocator), alignof(StackAllocator), MemLabel::Manager))
        m_ThreadTemp->ThreadInitialize(new (memory)
                                           StackAllocator(stackSize ? stackSize : kUsualSize, "ALLOC_TEMP_THREAD"));
}

void MemoryManager::ThreadCleanup() {
    if (!m_ThreadTemp) return;
    for (int i = 0; i < m_RegisteredCount; ++i) m_Registered[i]->ThreadCleanup();
    m_ThreadTemp->ThreadCleanup();
}

void MemoryManager::SetTempAllocatorSize(size_t size) {
    StackAllocator* stack = TLSAllocator::GetStack();
    if (stack && !stack->Resize(size))
        ReportError("Temporary memory can't be resized to %zu bytes while it is in use", size);
}

void MemoryManager::FrameMaintenance(bool isCleanup) {
    if (m_ThreadTemp) m_ThreadTemp->FrameMaintenance(isCleanup);
    for (int i = 0; i < m_RegisteredCount; ++i) m_Registered[i]->FrameMaintenance(isCleanup);
}

__attribute__((format(printf, 1, 2))) static TempLabeledString FormatTempString(const char* format, ...) {
    char text[kFormatLimit];
    va_list arguments;
    va_start(arguments, format);
    FormatIntoBuffer(text, sizeof text, format, arguments);
    va_end(arguments);
    return text;
}

void MemoryManager::AppendMemoryOverview(TempLabeledString& text) const {
    text += "Memory overview\n\n";
    for (int i = 0; i < m_RegisteredCount; ++i) {
        const BaseAllocator& allocator = *m_Registered[i];
        text += FormatTempString("\n[ %s ] used: %zuB | peak: %zuB | reserved: %zuB \n", allocator.GetName(),
                                 allocator.GetAllocatedMemorySize(), allocator.GetPeakAllocatedMemorySize(),
                                 allocator.GetReservedSizeTotal());
    }
}

void MemoryManager::ReportOutOfMemory(size_t size, size_t align, MemLabel label, const char* file, int line) const {
    static thread_local bool s_IsReporting; // the report needs memory itself
    HookScope scope(s_IsReporting);
    if (!scope) return;
    try {
        TempLabeledString text;
        text.reserve(30720);
        text += "Could not allocate memory: System out of memory!\n";
        text += FormatTempString("Trying to allocate: %zuB with %d alignment. MemoryLabel: %s\n", size,
                                 int(RoundAlignment(align)), GetMemLabelName(label));
        text += FormatTempString("Allocation happend at: Line:%d in %s\n", line, file);
        AppendMemoryOverview(text);
        PrintToConsole("%s", text.c_str());
        LogDiagnostic(text.c_str(), 0, file, line, kReportFatal);
    } catch (const std::bad_alloc&) {
        LogDiagnostic("Could not allocate memory: System out of memory!\n", 0, file, line, kReportFatal);
    }
}

static int s_Users;

void InitializeMainThreadMemory() {
    if (s_Users++) return;
    constexpr size_t kMainThreadStackSize = 512 << 10;
    GetMemoryManager().InitializeDefaultAllocators();
    GetMemoryManager().ThreadInitialize(kMainThreadStackSize);
}

void ShutdownMainThreadMemory() {
    assert(s_Users > 0);
    if (--s_Users) return;
    GetMemoryManager().ThreadCleanup();
    GetMemoryManager().ReturnToFallback();
}
