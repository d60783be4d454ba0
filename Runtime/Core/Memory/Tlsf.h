#pragma once
#include <cstddef>

/// A two-level segregated fit (TLSF) heap inside one region of memory. Free blocks are kept in lists by size, found
/// through bitmaps, so allocating and freeing take constant time. Blocks are aligned to 8 bytes. It isn't thread-safe
/// and keeps no statistics. The caller owns the region.
using TlsfHeap = void*;

inline constexpr size_t kTlsfSmallestRegion = 6576; // the heap's own tables, and one block

TlsfHeap tlsf_create(void* region, size_t bytes); // null when the region is too small, or over 4 GB
void tlsf_destroy(TlsfHeap heap);
void* tlsf_malloc(TlsfHeap heap, size_t size); // null if no free block fits, and for 0 bytes or 4 GB and more
void tlsf_free(TlsfHeap heap, void* payload);
void* tlsf_realloc(TlsfHeap heap, void* payload, size_t size); // if null, the old block stays valid; size 0 frees it

/// Checks the heap's structure. Returns 0 if it is sound, else minus the number of faults.
int tlsf_check(TlsfHeap heap);

/// Calls the walker for every block in order of address; without one, prints them.
using TlsfWalker = void (*)(void* payload, size_t size, int isUsed, void* user);
void tlsf_walk(TlsfHeap heap, TlsfWalker walker, void* user);
