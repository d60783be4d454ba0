#pragma once
#include <cstddef>

/// Memory for LZMA decoders. An 8 MiB dictionary, the usual one and by far the largest part, comes from one buffer that
/// successive downloads share; while it is in use, others get their own.
void* LzmaAlloc(size_t size); // null if out of memory
void LzmaFree(void* memory);

void FreeSharedLzmaDictionary(); // called when the engine ends
