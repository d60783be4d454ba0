#pragma once
#include "Runtime/Core/Memory/Align.h"
#include <cstdint>

/// The header in front of a block, from which its size and the start of its raw memory are found. It is one word with
/// the size and a bit that says whether there is padding; another word before it then holds the padding in bytes.
struct BlockHeader {
    /// Large blocks, which come from the system one by one, begin at a multiple of this. Few blocks of plain malloc do,
    /// so operator delete recognises most of those by their address alone.
    static constexpr size_t kLargeAlign = 1024;

    static constexpr size_t kTooLarge = size_t(1) << 31;
    static constexpr bool CanDescribe(size_t size, size_t align) { return size < kTooLarge && align < kTooLarge; }
    static constexpr size_t GetRawSize(size_t size, size_t align) { return size + align - 1 + sizeof(uint32_t); }

    static void* Find(void* raw, size_t align) { // raw memory is aligned to 8 bytes at least
        return reinterpret_cast<void*>(AlignUp(size_t(raw) + sizeof(uint32_t), align));
    }
    static void* Write(void* raw, size_t size, size_t align) {
        uint32_t* block = static_cast<uint32_t*>(Find(raw, align));
        const uint32_t padding = uint32_t(size_t(block) - size_t(raw) - sizeof(uint32_t));
        block[-1] = uint32_t(size) << 1 | (padding != 0);
        if (padding) block[-2] = padding;
        return block;
    }
    static size_t GetSize(const void* block) { return static_cast<const uint32_t*>(block)[-1] >> 1; }
    static void* GetRaw(const void* block) {
        const uint32_t* words = static_cast<const uint32_t*>(block);
        return const_cast<uint32_t*>(words - 1 - (words[-1] & 1 ? words[-2] / sizeof(uint32_t) : 0));
    }
};
