#pragma once
#include <cstddef>

// Containers tell the address sanitizer which of their memory is unused, so that it reports accesses to it. Without the
// sanitizer, both functions do nothing.

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
inline void PoisonMemory(const void* memory, size_t size) { __asan_poison_memory_region(memory, size); }
inline void UnpoisonMemory(const void* memory, size_t size) { __asan_unpoison_memory_region(memory, size); }
#else
inline void PoisonMemory(const void*, size_t) {}
inline void UnpoisonMemory(const void*, size_t) {}
#endif
