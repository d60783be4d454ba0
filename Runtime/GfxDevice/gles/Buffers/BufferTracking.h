#pragma once
#include <cstddef>
#include <cstdint>

// Keys under which GL buffers are registered as tracked allocations. GL names are small numbers, as those of textures
// are, so the high bits tell the kinds apart.
constexpr size_t GetBufferTrackingKey(uint32_t name) { return name | 0xC0000000; }
constexpr size_t GetUniformBufferTrackingKey(uint32_t name) { return name | 0xB0000000; }
