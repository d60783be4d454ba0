#pragma once
#include <cstddef>
#include <cstdint>

/// A buffer object for vertices or indices, which grows as needed. Bind and Write leave it bound to its target.
class BufferGLES {
public:
    explicit BufferGLES(uint32_t target) : m_Target(target) {}
    ~BufferGLES() { Delete(); }
    BufferGLES(const BufferGLES&) = delete;

    explicit operator bool() const { return m_Name; }
    uint32_t GetName() const { return m_Name; } // 0 for none

    void Bind() const;
    void Write(const void* data, size_t size, uint32_t usage); // creates or enlarges the buffer when needed
    void Delete();
    void Forget(); // after a context loss: drops the name without deleting it

private:
    uint32_t m_Target;
    uint32_t m_Name = 0;
    size_t m_Size = 0;
};
