#include "Runtime/GfxDevice/gles/Buffers/DataBufferGLES30.h"
#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/gles/Buffers/BufferTracking.h"
#include "Runtime/GfxDevice/gles/Buffers/DataBufferPoolGLES30.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"
#include <cassert>
#include <iterator>

namespace {
struct Usage {
    GLenum target, hint;
};
constexpr Usage kUsages[] = {
    {GL_ARRAY_BUFFER, GL_STATIC_DRAW},
    {GL_ARRAY_BUFFER, GL_DYNAMIC_DRAW},
    {GL_TRANSFORM_FEEDBACK_BUFFER, GL_STATIC_COPY},
    {GL_ELEMENT_ARRAY_BUFFER, GL_STATIC_DRAW},
    {GL_ELEMENT_ARRAY_BUFFER, GL_DYNAMIC_DRAW},
    {GL_UNIFORM_BUFFER, GL_STATIC_DRAW},
    {GL_UNIFORM_BUFFER, GL_DYNAMIC_DRAW},
};
static_assert(std::size(kUsages) == kDataBufferUsageCount);

Usage FindUsage(DataBufferUsage usage) {
    if (usage >= 0 && usage < kDataBufferUsageCount) return kUsages[usage];
    PrintToConsole("ERROR: Invalid DataBufferGLES30 binding: %d\n", usage);
    PrintToConsole("ERROR: Invalid DataBufferGLES30 usage: %d\n", usage);
    return {GL_COPY_WRITE_BUFFER, GL_DYNAMIC_DRAW};
}
} // namespace

DataBufferGLES30::DataBufferGLES30(DataBufferPoolGLES30& pool, int size, DataBufferUsage usage)
    : m_Pool(pool),
      m_Size(size),
      m_Usage(usage) {
    const Usage found = FindUsage(usage);
    m_Target = found.target;
    m_Hint = found.hint;
    gl.GenBuffers(1, &m_Name);
    pool.m_All.Add(m_Node);
}

DataBufferGLES30::~DataBufferGLES30() {
    if (!m_Name) return;
    GLuint name = m_Name;
    MarkLost();
    gl.DeleteBuffers(1, &name);
    ForgetVertexAttributesGLES(); // the library may reuse the name
}

void DataBufferGLES30::MarkLost() {
    if (m_Name && m_HasStorage) UnregisterTrackedAllocation(GetBufferTrackingKey(m_Name), __FILE__, __LINE__);
    m_Name = 0;
}

void DataBufferGLES30::RecreateStorage(int size, const void* data) {
    gl.BindBuffer(m_Target, m_Name);
    gl.BufferData(m_Target, size, data, m_Hint);
    gl.BindBuffer(m_Target, 0);
    if (m_HasStorage)
        ResizeTrackedAllocation(GetBufferTrackingKey(m_Name), size);
    else
        RegisterTrackedAllocation(GetBufferTrackingKey(m_Name), size, this, __FILE__, __LINE__);
    m_Size = size;
    m_HasStorage = true;
}

void DataBufferGLES30::EnsureStorage(int size) {
    if (!m_HasStorage || m_Size < size) RecreateStorage(size, nullptr);
}

void DataBufferGLES30::Update(int offset, int size, const void* data) {
    assert(offset >= 0 && size >= 0 && size <= m_Size - offset);
    if (!m_HasStorage && offset == 0 && size == m_Size) return RecreateStorage(size, data);
    EnsureStorage(m_Size);
    gl.BindBuffer(m_Target, m_Name);
    gl.BufferSubData(m_Target, offset, size, data);
    gl.BindBuffer(m_Target, 0);
    RecordUpdate();
}

void* DataBufferGLES30::Map(int offset, int size, uint32_t access) {
    assert(offset >= 0 && size >= 0 && size <= m_Size - offset);
    EnsureStorage(m_Size);
    gl.BindBuffer(m_Target, m_Name);
    void* memory = gl.MapBufferRange(m_Target, offset, size, access);
    gl.BindBuffer(m_Target, 0);
    return memory;
}

void DataBufferGLES30::FlushMappedRange(int offset, int size) {
    gl.BindBuffer(m_Target, m_Name);
    gl.FlushMappedBufferRange(m_Target, offset, size);
    gl.BindBuffer(m_Target, 0);
}

void DataBufferGLES30::Unmap() {
    gl.BindBuffer(m_Target, m_Name);
    gl.UnmapBuffer(m_Target);
    gl.BindBuffer(m_Target, 0);
    RecordUpdate();
}

void DataBufferGLES30::RecordUpdate() { m_UpdateFrame = m_Pool.m_Frame; }
void DataBufferGLES30::RecordUse() { m_UseFrame = m_Pool.m_Frame; }
uint32_t DataBufferGLES30::GetIdleFrames() const { return m_Pool.m_Frame - m_UseFrame; }
