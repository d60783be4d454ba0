#pragma once
#include <cassert>
#include <cstddef>
#include <cstring>
#include <new>

namespace SoundKit {
enum class MemoryType { Normal = 0, StreamFile = 1, StreamDecode = 2, SampleData = 4, DSPBuffer = 8 };

/// Where samples, rings and delay lines get their memory. Any thread but the mixer's may call them.
struct MemoryCallbacks {
    void* (*allocate)(size_t size, MemoryType type);
    void* (*reallocate)(void* memory, size_t size, MemoryType type);
    void (*free)(void* memory, MemoryType type);
};
void SetMemoryCallbacks(const MemoryCallbacks* callbacks); // not copied; null restores the C library's
const MemoryCallbacks& GetMemoryCallbacks();

/// An array of numbers, whose memory comes from the callbacks that were set when it was constructed. New elements are
/// 0.
template <class T> class Buffer {
public:
    explicit Buffer(MemoryType type, size_t size = 0) : m_Type(type) {
        if (!Resize(size)) throw std::bad_alloc();
    }
    ~Buffer() {
        if (m_Data) m_Memory.free(m_Data, m_Type);
    }
    Buffer(const Buffer&) = delete;

    /// Returns false if there is no memory, and leaves the buffer as it was.
    bool Resize(size_t size) {
        if (size && size != m_Size) {
            const size_t bytes = size * sizeof(T);
            void* memory = m_Data ? m_Memory.reallocate(m_Data, bytes, m_Type) : m_Memory.allocate(bytes, m_Type);
            if (!memory) return false;
            m_Data = static_cast<T*>(memory);
            if (size > m_Size) memset(m_Data + m_Size, 0, (size - m_Size) * sizeof(T));
        }
        m_Size = size;
        return true;
    }
    T* data() const { return m_Data; }
    size_t size() const { return m_Size; }
    T* begin() const { return m_Data; }
    T* end() const { return m_Data + m_Size; }
    T& operator[](size_t index) const {
        assert(index < m_Size);
        return m_Data[index];
    }

private:
    const MemoryCallbacks& m_Memory = GetMemoryCallbacks();
    const MemoryType m_Type;
    T* m_Data = nullptr;
    size_t m_Size = 0;
};
} // namespace SoundKit
