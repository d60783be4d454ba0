#include "Runtime/GfxDevice/gles/Buffers/ConstantBuffersGLES30.h"
#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/GfxDevice/gles/Buffers/BufferTracking.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <cassert>
#include <cstring>

void ConstantBuffersGLES30::Declare(FastPropertyName name, int size) {
    if (FindIndex(name, -1, size) != -1) return;
    Buffer& buffer = m_Buffers.emplace_back(Buffer{.name = name});
    buffer.data.resize(size_t(size));
    gl.GenBuffers(1, &buffer.glName);
    gl.BindBuffer(GL_UNIFORM_BUFFER, buffer.glName);
    gl.BufferData(GL_UNIFORM_BUFFER, size, nullptr, GL_DYNAMIC_DRAW);
    RegisterTrackedAllocation(GetUniformBufferTrackingKey(buffer.glName), size, this, __FILE__, __LINE__);
}

int ConstantBuffersGLES30::FindIndex(FastPropertyName name, int bindingIndex, int size) {
    for (size_t i = 0; i < m_Buffers.size(); ++i) {
        if (m_Buffers[i].name != name || m_Buffers[i].data.size() != size_t(size)) continue;
        if (bindingIndex >= 0) m_Buffers[i].bindingIndex = bindingIndex;
        return int(i);
    }
    return -1;
}

void ConstantBuffersGLES30::SetValue(int index, int offset, const void* data, int byteCount) {
    assert(index >= 0 && size_t(index) < m_Buffers.size());
    Buffer& buffer = m_Buffers[size_t(index)];
    if (offset < 0 || int64_t(offset) + byteCount > int64_t(buffer.data.size())) return;
    uint8_t* place = buffer.data.data() + offset;
    if (!memcmp(place, data, size_t(byteCount))) return;
    memcpy(place, data, size_t(byteCount));
    buffer.isDirty = true;
}

void ConstantBuffersGLES30::SetMatrix(int index, int offset, int rows, const float* matrix) {
    constexpr int kFloatsPerColumn = 4, kColumnBytes = kFloatsPerColumn * sizeof(float);
    if (rows == kFloatsPerColumn) return SetValue(index, offset, matrix, 4 * kColumnBytes);
    for (int column = 0; column < rows; ++column)
        SetValue(index, offset + column * kColumnBytes, matrix + column * kFloatsPerColumn, rows * int(sizeof(float)));
}

void ConstantBuffersGLES30::ResetBindings() {
    for (Buffer& buffer : m_Buffers) buffer.bindingIndex = -1;
}

void ConstantBuffersGLES30::Commit() {
    for (Buffer& buffer : m_Buffers) {
        if (buffer.isDirty) {
            gl.BindBuffer(GL_UNIFORM_BUFFER, buffer.glName);
            gl.BufferData(GL_UNIFORM_BUFFER, GLsizeiptr(buffer.data.size()), buffer.data.data(), GL_DYNAMIC_DRAW);
            buffer.isDirty = false;
        }
        if (buffer.bindingIndex >= 0) gl.BindBufferBase(GL_UNIFORM_BUFFER, GLuint(buffer.bindingIndex), buffer.glName);
    }
}

void ConstantBuffersGLES30::Clear() {
    for (Buffer& buffer : m_Buffers) gl.DeleteBuffers(1, &buffer.glName);
    ForgetAll();
}

void ConstantBuffersGLES30::ForgetAll() {
    for (Buffer& buffer : m_Buffers)
        UnregisterTrackedAllocation(GetUniformBufferTrackingKey(buffer.glName), __FILE__, __LINE__);
    m_Buffers.clear();
}
