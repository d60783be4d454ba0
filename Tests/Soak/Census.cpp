/*
 * Measures what the process holds, so that two moments can be compared. The wrapped allocation
 * calls keep running totals for the general heap, which MeasureGeneralHeap returns. TakeCensus
 * asks the allocators, the objects, the watched OpenGL names and /proc at the time of the call,
 * and keeps nothing in between.
 */
#include "Tests/Soak/Census.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/Object.h"
#include "Tests/Soak/GLNames.h"
#include <filesystem>
#include <malloc.h>

// Counts what plain new takes from the general heap. The linker wraps this program's own calls, but not the driver's.

static std::atomic<long> s_HeapBlocks, s_HeapBytes;

// Null passes uncounted, so realloc(nullptr, 100) adds one block and subtracts none. With sign -1
// this must run before the block is released, as malloc_usable_size needs a live block.
static void* Count(void* block, int sign) {
    if (!block) return nullptr;
    s_HeapBlocks += sign;
    s_HeapBytes += sign * long(malloc_usable_size(block));
    return block;
}

extern "C" {
void* __real_malloc(size_t size);
int __real_posix_memalign(void** block, size_t align, size_t size);
void* __real_realloc(void* block, size_t size);
void __real_free(void* block);

void* __wrap_malloc(size_t size) { return Count(__real_malloc(size), 1); }
int __wrap_posix_memalign(void** block, size_t align, size_t size) {
    const int error = __real_posix_memalign(block, align, size);
    if (!error) Count(*block, 1);
    return error;
}
void* __wrap_realloc(void* block, size_t size) { return Count(__real_realloc(Count(block, -1), size), 1); }
void __wrap_free(void* block) { __real_free(Count(block, -1)); }
}

// For /proc/self/fd, the folder that the iterator itself has open is among the entries, equally in
// each census.
static long CountEntries(const char* folder) { return std::distance(std::filesystem::directory_iterator(folder), {}); }

Census TakeCensus() {
    Census census;
    const Census glNames = CountGLNames(); // first, since it waits for the worker
    for (const auto& [kind, count] : glNames) census["GL " + kind] = count;
    for (int i = 0; i < int(MemLabel::Count); ++i) {
        const BaseAllocator& allocator = *GetMemoryManager().GetAllocator(MemLabel(i));
        // Labels that share an allocator write the same entry again, so its bytes aren't added up
        // twice.
        census[std::string("bytes in ") + allocator.GetName()] = long(allocator.GetAllocatedMemorySize());
        census[std::string("blocks under ") + GetMemLabelName(MemLabel(i))] = CountBlocks(MemLabel(i));
    }
    for (Object* object : FindObjectsOfClass(Object::kClassID))
        ++census["objects of " + std::string(object->GetClassName())];
    census["threads"] = CountEntries("/proc/self/task");
    census["file handles"] = CountEntries("/proc/self/fd");
    return census;
}

HeapUse MeasureGeneralHeap() { return {s_HeapBlocks, s_HeapBytes}; }
