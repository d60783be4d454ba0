#pragma once
#include <cstddef>
#include <cstdint>

/// Accounts for memory that isn't the engine's own, above all textures and buffers of the graphics device. The caller
/// chooses the key, such as a device handle with high bits that tell the kind. Any thread may call.
void RegisterTrackedAllocation(size_t key, int64_t size, const void* owner, const char* file, int line);
void ResizeTrackedAllocation(size_t key, int64_t size); // allocates nothing; an unknown key is ignored
void UnregisterTrackedAllocation(size_t key, const char* file, int line); // 0 is ignored
int64_t GetTrackedAllocationSize();                                       // the sum of all
