#pragma once
#include "Runtime/GfxDevice/gles/Buffers/DataBufferGLES30.h"
#include <memory>

/// Gives the buffer back to its pool.
struct ReleaseDataBufferGLES30 {
    void operator()(DataBufferGLES30* buffer) const;
};
using PooledBufferGLES30 = std::unique_ptr<DataBufferGLES30, ReleaseDataBufferGLES30>;

/// Recycles buffers two frames after their last use, when no draw call reads them any more. Those that stay unused for
/// a while are deleted, large ones sooner. For the thread that owns the device only.
class DataBufferPoolGLES30 {
public:
    DataBufferPoolGLES30() = default;
    ~DataBufferPoolGLES30() { ForgetAll(); }
    DataBufferPoolGLES30(const DataBufferPoolGLES30&) = delete;

    /// Returns a buffer of at least size bytes and less than twice as many, with undefined contents.
    PooledBufferGLES30 AcquireBuffer(int size, DataBufferUsage usage);
    void ReleaseBuffer(DataBufferGLES30* buffer);

    void AdvanceFrame();
    void Clear();     // deletes all released buffers
    void ForgetAll(); // after a context loss: also marks acquired buffers as lost

    uint32_t GetFrame() const { return m_Frame; }
    size_t GetFreeCount() const;
    size_t GetPendingCount() const { return m_Pending.size(); }

private:
    friend DataBufferGLES30;
    using FreeBuffers = Vector<DataBufferGLES30*, MemLabel::GfxDevice>; // a map would allocate in every frame
    void AddFreeBuffer(DataBufferGLES30* buffer);
    void DeleteStaleBuffers();

    uint32_t m_Frame = 0;
    MemberList<DataBufferGLES30> m_All;
    Vector<DataBufferGLES30*, MemLabel::GfxDevice> m_Pending; // released, but perhaps still read by the GPU
    FreeBuffers m_Free[kDataBufferUsageCount];                // sorted by size
};

/// The one pool of the process.
DataBufferPoolGLES30& GetDataBufferPoolGLES30();
