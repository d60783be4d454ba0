#include "Runtime/Core/Memory/IphoneNewLabelAllocator.h"
#include "Runtime/Core/Memory/MemoryManager.h"

// Plain new and delete, for the whole process, libraries included. These sanitizers bring their own.
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)

static void* GlobalOperatorNew(size_t size, size_t align, const char* file) {
    if (void* memory = GetMemoryManager().Allocate(size ? size : 4, align, MemLabel::NewDelete, 0, file)) [[likely]]
        return memory;
    throw std::bad_alloc();
}
static void* GlobalOperatorNewNothrow(size_t size, size_t align) {
    return GetMemoryManager().Allocate(size, align, MemLabel::NewDelete);
}
static void GlobalOperatorDelete(void* memory) {
    if (IphoneNewLabelAllocator::IsClearlySystem(memory)) [[likely]]
        free(memory);
    else
        GetMemoryManager().Deallocate(memory, MemLabel::NewDelete);
}

void* operator new(size_t size) { return GlobalOperatorNew(size, 16, "Overloaded New"); }
void* operator new(size_t size, std::align_val_t align) {
    return GlobalOperatorNew(size, size_t(align), "Overloaded New");
}
void* operator new[](size_t size) { return GlobalOperatorNew(size, 16, "Overloaded New[]"); }
void* operator new[](size_t size, std::align_val_t align) {
    return GlobalOperatorNew(size, size_t(align), "Overloaded New[]");
}
void* operator new(size_t size, const std::nothrow_t&) noexcept { return GlobalOperatorNewNothrow(size, 16); }
void* operator new(size_t size, std::align_val_t align, const std::nothrow_t&) noexcept {
    return GlobalOperatorNewNothrow(size, size_t(align));
}

// The library's other forms of new and delete call these.
void operator delete(void* memory) noexcept { GlobalOperatorDelete(memory); }
void operator delete(void* memory, size_t) noexcept { GlobalOperatorDelete(memory); }
void operator delete(void* memory, std::align_val_t) noexcept { GlobalOperatorDelete(memory); }
void operator delete(void* memory, size_t, std::align_val_t) noexcept { GlobalOperatorDelete(memory); }

#endif
