#include "Runtime/Core/Memory/PoolSpace.h"
#include <algorithm>
#include <cassert>
#include <mutex>
#include <new>
#include <sys/mman.h>

namespace {
struct FreeSpans { // header at the start of consecutive free spans
    FreeSpans* next;
    size_t count;
};
constinit std::mutex s_Mutex;
constinit FreeSpans* s_Free;
constinit size_t s_Used, s_Accessible; // bytes from the start of the range

constexpr size_t CountSpans(size_t size) { return size / PoolSpace::kSpanSize + (size % PoolSpace::kSpanSize != 0); }
} // namespace

void* PoolSpace::Take(size_t size) {
    std::lock_guard lock(s_Mutex);
    // Reserving addresses costs nothing, but a machine may limit them.
    for (size_t reserve = kSpans * kSpanSize; !s_Size && reserve > 64 * kSpanSize; reserve /= 2) {
        void* memory = mmap(nullptr, reserve, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
        if (memory == MAP_FAILED) continue;
        const size_t begin = (size_t(memory) + kSpanSize - 1) / kSpanSize * kSpanSize;
        s_Begin = begin;
        s_Size = (size_t(memory) + reserve - begin) / kSpanSize * kSpanSize;
    }

    const size_t count = CountSpans(size);
    for (FreeSpans** link = &s_Free; *link; link = &(*link)->next) {
        if ((*link)->count != count) continue;
        FreeSpans* found = *link;
        *link = found->next;
        *found = {};
        return found;
    }
    if (count == 0 || count > (s_Size - s_Used) / kSpanSize) return nullptr;
    void* memory = reinterpret_cast<void*>(s_Begin + s_Used);
    const size_t end = s_Used + count * kSpanSize;
    if (end > s_Accessible) {
        constexpr size_t kStep = 64 * kSpanSize;
        const size_t more = std::min((end - s_Accessible + kStep - 1) / kStep * kStep, s_Size - s_Accessible);
        if (mprotect(reinterpret_cast<void*>(s_Begin + s_Accessible), more, PROT_READ | PROT_WRITE)) return nullptr;
        s_Accessible += more;
    }
    s_Used = end;
    return memory;
}

void PoolSpace::Return(void* memory, size_t size) {
    if (!memory) return;
    assert(Contains(memory) && GetOffset(memory) % kSpanSize == 0);
    const size_t count = CountSpans(size);
    madvise(memory, count * kSpanSize, MADV_DONTNEED); // the system takes the pages back; they read as zeros later
    std::lock_guard lock(s_Mutex);
    s_Free = new (memory) FreeSpans{s_Free, count};
}
