#pragma once
#include <atomic>
#include <cstddef>

/// One range of addresses for all memory that the engine's allocators divide up themselves. One comparison then tells
/// whether a block comes from the system's heap, which operator delete asks each time. The range is handed out in spans
/// of 256 KB. Memory is used only where it is touched. Any thread may call.
class PoolSpace {
public:
    static constexpr size_t kSpanSize = 256 << 10;
    static constexpr size_t kSpans = (size_t(64) << 30) / kSpanSize;

    static void* Take(size_t size); // filled with zeros, aligned to a span; null when there is no more
    static void Return(void* memory, size_t size);

    static bool Contains(const void* address) { return GetOffset(address) < s_Size.load(std::memory_order_relaxed); }
    static size_t GetOffset(const void* address) { return size_t(address) - s_Begin.load(std::memory_order_relaxed); }

    static void* GetSpan(size_t index) { return reinterpret_cast<void*>(s_Begin + index * kSpanSize); }

private:
    static inline constinit std::atomic<size_t> s_Begin = 0, s_Size = 0; // empty before the first Take
};
