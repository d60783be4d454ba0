#pragma once
#include <cstddef>
#include <cstdint>

/// Memory that others hold for the engine, above all textures and buffers of the graphics device. The key is the
/// caller's choice, such as a device handle with high bits that tell the kind.
void RegisterTrackedAllocation(size_t key, int64_t size, const void* owner, const char* file, int line);
void ResizeTrackedAllocation(size_t key, int64_t size); // allocates nothing; an unknown key is ignored
void UnregisterTrackedAllocation(size_t key, const char* file, int line); // 0 is ignored
int64_t GetTrackedAllocationSize();                                       // of all together
