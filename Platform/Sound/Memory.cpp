#include "Platform/Sound/Memory.h"
#include <atomic>
#include <cstdlib>

namespace SoundKit {
static constexpr MemoryCallbacks kLibraryMemory = {
    [](size_t size, MemoryType) { return malloc(size); },
    [](void* memory, size_t size, MemoryType) { return realloc(memory, size); },
    [](void* memory, MemoryType) { free(memory); }};
static std::atomic<const MemoryCallbacks*> s_Memory = &kLibraryMemory;

void SetMemoryCallbacks(const MemoryCallbacks* callbacks) { s_Memory = callbacks ? callbacks : &kLibraryMemory; }
const MemoryCallbacks& GetMemoryCallbacks() { return *s_Memory; }
} // namespace SoundKit
