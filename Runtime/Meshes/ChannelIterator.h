#pragma once
#include <cstddef>
#include <cstdint>
#include <type_traits>

/// One attribute of interleaved vertices: a pointer that steps by a stride in bytes. Null for an absent channel.
template <class T> class ChannelIterator {
    using Byte = std::conditional_t<std::is_const_v<T>, const uint8_t, uint8_t>;

public:
    ChannelIterator() = default;
    ChannelIterator(T* first, size_t stride = sizeof(T)) : m_Bytes(reinterpret_cast<Byte*>(first)), m_Stride(stride) {}
    operator ChannelIterator<const T>() const requires(!std::is_const_v<T>) { return {GetPointer(), m_Stride}; }

    explicit operator bool() const { return m_Bytes; }
    T* GetPointer() const { return reinterpret_cast<T*>(m_Bytes); }
    size_t GetStride() const { return m_Stride; }

    T& operator[](size_t vertex) const { return *reinterpret_cast<T*>(m_Bytes + vertex * m_Stride); }
    T& operator*() const { return *GetPointer(); }
    T* operator->() const { return GetPointer(); }
    ChannelIterator& operator++() {
        m_Bytes += m_Stride;
        return *this;
    }

private:
    Byte* m_Bytes = nullptr;
    size_t m_Stride = 0;
};
