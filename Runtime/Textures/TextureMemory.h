#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Images/TextureFormat.h"
#include <utility>

/// A texture's pixels in memory. One spare pixel follows them, since code may read a pixel as more bytes than it has.
class TextureMemory {
public:
    TextureMemory() = default;
    ~TextureMemory() { Free(); }
    TextureMemory(const TextureMemory&) = delete;

    /// The new bytes are undefined. Returns false and keeps the old pixels when memory is short.
    bool Allocate(int64_t size, TextureFormat format) {
        const int64_t room = size + GetBytesPerPixel(format);
        if (size < 0 || room > INT32_MAX) return false;
        void* memory = LabeledMalloc(size_t(room), 16, MemLabel::Texture, kNullWhenOutOfMemory);
        if (!memory) return false;
        Free();
        m_Bytes = static_cast<uint8_t*>(memory);
        m_Size = int(size);
        return true;
    }
    void Free() {
        LabeledFree(std::exchange(m_Bytes, nullptr), MemLabel::Texture);
        m_Size = 0;
    }

    uint8_t* GetBytes() const { return m_Bytes; }
    int GetSize() const { return m_Size; }
    explicit operator bool() const { return m_Bytes; }

    /// "image data", as all textures store it.
    template <class Kind> void Transfer(Kind& transfer, TextureFormat format) {
        uint32_t size = uint32_t(m_Size);
        transfer.TransferTypelessBlobSize(size, "image data", kHiddenField);
        if constexpr (Kind::kIsReading) {
            Free();
            if (size) Allocate(size, format);
        }
        transfer.TransferTypelessBlobBytes(size, m_Bytes);
    }

private:
    uint8_t* m_Bytes = nullptr;
    int m_Size = 0;
};
