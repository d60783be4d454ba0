#pragma once
#include <cstddef>

/// A heap inside one region of memory: two-level segregated fit. Free blocks are kept in lists by size, found through
/// bitmaps, so taking and freeing a block takes the same short time in a heap of any size. Blocks are aligned to 8
/// bytes. It knows no threads and keeps no statistics; the caller owns the region.
using TlsfHeap = void*;

inline constexpr size_t kTlsfSmallestRegion = 6576; // the heap's own tables, and one block

TlsfHeap tlsf_create(void* region, size_t bytes); // null when the region is too small, or over 4 GB
void tlsf_destroy(TlsfHeap heap);
void* tlsf_malloc(TlsfHeap heap, size_t size); // null for no bytes, for 4 GB and more, and when nothing fits
void tlsf_free(TlsfHeap heap, void* payload);
void* tlsf_realloc(TlsfHeap heap, void* payload, size_t size); // null leaves the old block as it is, unless size is 0

/// 0 when all is well, else minus the number of things that are wrong.
int tlsf_check(TlsfHeap heap);

/// Calls the walker for every block in order of address; without one, prints them.
using TlsfWalker = void (*)(void* payload, size_t size, int isUsed, void* user);
void tlsf_walk(TlsfHeap heap, TlsfWalker walker, void* user);
