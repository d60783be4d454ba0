#pragma once
#include <cstddef>
#include <cstdint>

/// Vertices or indices in the library's memory. The calls leave the buffer bound.
class BufferGLES {
public:
    explicit BufferGLES(uint32_t target) : m_Target(target) {}
    ~BufferGLES() { Delete(); }
    BufferGLES(const BufferGLES&) = delete;

    explicit operator bool() const { return m_Name; }
    uint32_t GetName() const { return m_Name; } // 0 for none

    void Bind() const;
    void Write(const void* data, size_t size, uint32_t usage); // makes the buffer, or a larger one, when needed
    void Delete();
    void Forget(); // the context is lost, and its names mean nothing now

private:
    uint32_t m_Target;
    uint32_t m_Name = 0;
    size_t m_Size = 0;
};
