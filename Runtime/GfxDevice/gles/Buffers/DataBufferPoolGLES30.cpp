#include "Runtime/GfxDevice/gles/Buffers/DataBufferPoolGLES30.h"
#include <algorithm>
#include <cassert>

constexpr uint32_t kFramesBetweenCleanups = 10;
/// An unused buffer is deleted after 59 frames, less one frame for each 6000 bytes, but not before 9 frames.
constexpr float kMaxIdleFrames = 59, kMaxFramesOffForSize = 50, kFramesOffPerByte = 0.00016666666f;

DataBufferPoolGLES30& GetDataBufferPoolGLES30() {
    static DataBufferPoolGLES30 pool;
    return pool;
}

void ReleaseDataBufferGLES30::operator()(DataBufferGLES30* buffer) const {
    GetDataBufferPoolGLES30().ReleaseBuffer(buffer);
}

PooledBufferGLES30 DataBufferPoolGLES30::AcquireBuffer(int size, DataBufferUsage usage) {
    FreeBuffers& free = m_Free[usage];
    auto found = std::ranges::lower_bound(free, size, {}, &DataBufferGLES30::m_Size);
    if (found == free.end() || (*found)->m_Size >= int64_t(size) * 2)
        return PooledBufferGLES30(new DataBufferGLES30(*this, size, usage));
    DataBufferGLES30* buffer = *found;
    free.erase(found);
    return PooledBufferGLES30(buffer);
}

void DataBufferPoolGLES30::AddFreeBuffer(DataBufferGLES30* buffer) {
    FreeBuffers& free = m_Free[buffer->m_Usage];
    free.insert(std::ranges::upper_bound(free, buffer->m_Size, {}, &DataBufferGLES30::m_Size), buffer);
}

void DataBufferPoolGLES30::ReleaseBuffer(DataBufferGLES30* buffer) {
    assert(&buffer->m_Pool == this);
    if (!buffer->m_Name)
        delete buffer;
    else if (buffer->IsInUse())
        m_Pending.push_back(buffer);
    else
        AddFreeBuffer(buffer);
}

void DataBufferPoolGLES30::AdvanceFrame() {
    ++m_Frame;
    std::erase_if(m_Pending, [this](DataBufferGLES30* buffer) {
        if (buffer->IsInUse()) return false;
        AddFreeBuffer(buffer);
        return true;
    });
    if (m_Frame % kFramesBetweenCleanups == 0) DeleteStaleBuffers();
}

void DataBufferPoolGLES30::DeleteStaleBuffers() {
    for (FreeBuffers& free : m_Free)
        std::erase_if(free, [](DataBufferGLES30* buffer) {
            const float framesOff = std::min(float(buffer->m_Size) * kFramesOffPerByte, kMaxFramesOffForSize);
            if (float(buffer->GetIdleFrames()) + framesOff < kMaxIdleFrames) return false;
            delete buffer;
            return true;
        });
}

void DataBufferPoolGLES30::Clear() {
    for (DataBufferGLES30* buffer : m_Pending) delete buffer;
    m_Pending.clear();
    for (FreeBuffers& free : m_Free) {
        for (DataBufferGLES30* buffer : free) delete buffer;
        free.clear();
    }
}

void DataBufferPoolGLES30::ForgetAll() {
    m_All.ForEach([](DataBufferGLES30& buffer) { buffer.MarkLost(); });
    Clear();
}

size_t DataBufferPoolGLES30::GetFreeCount() const {
    size_t count = 0;
    for (const FreeBuffers& free : m_Free) count += free.size();
    return count;
}
