#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/threaded/ThreadedCommandBuffer.h"
#include <array>
#include <bit>
#include <tuple>
#include <utility>

// The layout of a command's arguments in a queue. One packed item holds them all: values and pointers as their bytes,
// spans as their length. The elements of all spans follow in one data block, so the reader never waits for one part of
// a command while it holds another in the ring. The last argument's bytes are the end of the command: display lists
// patch values by their distance from there.

using PayloadScratch = Vector<uint8_t, MemLabel::DynamicArray>;

constexpr uint32_t kSmallestRingSize = 2048; // bytes
constexpr uint32_t kDataBlockAlignment = 8;

/// Whether a data block is written as one more item. Larger ones need the ring to be emptied first, or are streamed.
inline bool IsSmallDataBlock(const ThreadedCommandBuffer& queue, uint32_t size) {
    return size <= kSmallestRingSize / 8 || !queue.IsRing() || size <= queue.GetCurrentSize() / 8;
}
void WriteBufferData(ThreadedCommandBuffer& queue, std::span<const std::span<const std::byte>> parts, uint32_t size);
/// Reads a data block. It stays valid until the next call, or until the queue is released.
const uint8_t* GetStreamedData(ThreadedCommandBuffer& queue, uint32_t size, PayloadScratch& scratch);

template <class T> struct CommandArgument {
    static_assert(std::is_trivially_copyable_v<T>);
    static constexpr bool kHasData = false;
    static constexpr uint32_t kSize = sizeof(T);

    static std::span<const std::byte> GetData(const T&) { return {}; }
    static void Put(uint8_t*& out, const T& value) {
        memcpy(out, &value, kSize);
        out += kSize;
    }
    static T Take(const uint8_t*& in, const uint8_t*, uint32_t&) {
        std::array<uint8_t, kSize> bytes;
        memcpy(bytes.data(), in, kSize);
        in += kSize;
        return std::bit_cast<T>(bytes);
    }
};

template <class T> struct CommandArgument<std::span<T>> {
    static_assert(std::is_trivially_copy_constructible_v<T> && alignof(T) <= kDataBlockAlignment);
    static constexpr bool kHasData = true;
    static constexpr uint32_t kSize = sizeof(uint32_t);

    static std::span<const std::byte> GetData(std::span<T> span) { return std::as_bytes(span); }
    static void Put(uint8_t*& out, std::span<T> span) { CommandArgument<uint32_t>::Put(out, uint32_t(span.size())); }
    static std::span<T> Take(const uint8_t*& in, const uint8_t* block, uint32_t& offset) {
        const uint32_t count = CommandArgument<uint32_t>::Take(in, block, offset);
        if (!count) return {}; // with a null pointer, which tells devices that there is no data
        const uint32_t start = ThreadedCommandBuffer::Align(offset, kDataBlockAlignment);
        offset = start + count * uint32_t(sizeof(T));
        return {reinterpret_cast<T*>(block + start), count};
    }
};

/// Calls place(offset, part) for each part of a data block that isn't empty, and returns the block's size.
template <class Parts, class Place> uint32_t LayOutDataBlock(const Parts& parts, Place place) {
    uint32_t end = 0;
    for (std::span<const std::byte> part : parts) {
        if (part.empty()) continue;
        const uint32_t start = ThreadedCommandBuffer::Align(end, kDataBlockAlignment);
        place(start, part);
        end = start + uint32_t(part.size());
    }
    return end;
}

template <class Parts> void FillDataBlock(uint8_t* block, const Parts& parts) {
    LayOutDataBlock(parts, [=](uint32_t offset, auto part) { memcpy(block + offset, part.data(), part.size()); });
}

template <class... T> class CommandPayload {
public:
    static void Write(ThreadedCommandBuffer& queue, const T&... values) {
        if constexpr (kHasData) {
            const std::span<const std::byte> parts[] = {CommandArgument<T>::GetData(values)...};
            const uint32_t blockSize = LayOutDataBlock(parts, [](uint32_t, auto) {});
            WriteItem(queue, blockSize, values...);
            if (IsSmallDataBlock(queue, blockSize))
                FillDataBlock(queue.GetWriteDataPointer(blockSize, kDataBlockAlignment), parts);
            else
                WriteBufferData(queue, parts, blockSize);
        } else if constexpr (kItemSize > 0) {
            WriteItem(queue, values...);
        }
    }

    static std::tuple<T...> Read(ThreadedCommandBuffer& queue, PayloadScratch& scratch) {
        if constexpr (kItemSize == 0) {
            return {};
        } else {
            const uint8_t *in = queue.GetReadDataPointer(kItemSize, alignof(uint32_t)), *block = nullptr;
            uint32_t offset = 0;
            uint8_t item[kItemSize];
            if constexpr (kHasData) {
                in = static_cast<uint8_t*>(memcpy(item, in, kItemSize)); // reading a large block releases the ring
                block = GetStreamedData(queue, CommandArgument<uint32_t>::Take(in, block, offset), scratch);
            }
            return std::tuple<T...>{CommandArgument<T>::Take(in, block, offset)...};
        }
    }

private:
    static constexpr bool kHasData = (CommandArgument<T>::kHasData || ...);
    static constexpr uint32_t kItemSize = (uint32_t(kHasData ? sizeof(uint32_t) : 0) + ... + CommandArgument<T>::kSize);

    template <class... Fields> static void WriteItem(ThreadedCommandBuffer& queue, const Fields&... fields) {
        static_assert(kItemSize <= kSmallestRingSize / 8);
        uint8_t* out = queue.GetWriteDataPointer(kItemSize, alignof(uint32_t));
        (CommandArgument<Fields>::Put(out, fields), ...);
    }
};
