#include "Runtime/GfxDevice/gles/Buffers/BufferGLES.h"
#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/GfxDevice/gles/Buffers/BufferTracking.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"

void BufferGLES::Bind() const { gl.BindBuffer(m_Target, m_Name); }

void BufferGLES::Write(const void* data, size_t size, uint32_t usage) {
    if (m_Name && size <= m_Size) {
        Bind();
        if (size) gl.BufferSubData(m_Target, 0, GLsizeiptr(size), data);
        return;
    }
    if (m_Name)
        UnregisterTrackedAllocation(GetBufferTrackingKey(m_Name), __FILE__, __LINE__);
    else
        gl.GenBuffers(1, &m_Name);
    Bind();
    gl.BufferData(m_Target, GLsizeiptr(size), data, usage);
    m_Size = size;
    RegisterTrackedAllocation(GetBufferTrackingKey(m_Name), int64_t(size), this, __FILE__, __LINE__);
}

void BufferGLES::Delete() {
    if (!m_Name) return;
    gl.DeleteBuffers(1, &m_Name);
    Forget();
}

void BufferGLES::Forget() {
    if (!m_Name) return;
    UnregisterTrackedAllocation(GetBufferTrackingKey(m_Name), __FILE__, __LINE__);
    ForgetVertexAttributesGLES();
    m_Name = 0;
    m_Size = 0;
}
