#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Core/Memory.h"
#include <memory>

class DataBufferPoolGLES30;

enum DataBufferUsage : int {
    kDataBufferStaticVertex,
    kDataBufferDynamicVertex,
    kDataBufferTransformFeedback,
    kDataBufferStaticIndex,
    kDataBufferDynamicIndex,
    kDataBufferStaticUniform,
    kDataBufferDynamicUniform,
    kDataBufferUsageCount,
};

/// A buffer object for vertices, indices or uniforms, acquired from the pool. Its storage is allocated with the first
/// data. Each call leaves the buffer's target unbound.
class DataBufferGLES30 : public Labeled<MemLabel::GfxDevice> {
public:
    DataBufferGLES30(DataBufferPoolGLES30& pool, int size, DataBufferUsage usage);
    ~DataBufferGLES30();
    DataBufferGLES30(const DataBufferGLES30&) = delete;

    uint32_t GetName() const { return m_Name; } // 0 once the context was lost
    int GetSize() const { return m_Size; }
    DataBufferUsage GetUsage() const { return m_Usage; }

    void RecreateStorage(int size, const void* data); // new storage: doesn't wait for draws that read the old one
    void EnsureStorage(int size);
    void Update(int offset, int size, const void* data);

    void* Map(int offset, int size, uint32_t access); // access as for glMapBufferRange; null when it fails
    void FlushMappedRange(int offset, int size);
    void Unmap();

    void RecordUpdate(); // after writes by others, such as transform feedback
    void RecordUse();    // after each draw that reads it
    bool IsInUse() const { return GetIdleFrames() < kFramesInFlight; }
    uint32_t GetIdleFrames() const;

    void MarkLost(); // after a context loss: drops the name without deleting it

private:
    friend DataBufferPoolGLES30;
    static constexpr uint32_t kFramesInFlight = 2; // the GPU may still read what these frames drew

    DataBufferPoolGLES30& m_Pool;
    uint32_t m_Name = 0;
    int m_Size;
    DataBufferUsage m_Usage;
    uint32_t m_Target, m_Hint;
    bool m_HasStorage = false;
    uint32_t m_UpdateFrame = 0, m_UseFrame = 0; // frame numbers of the pool
    MemberList<DataBufferGLES30>::Node m_Node{this};
};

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
