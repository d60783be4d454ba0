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

/// A buffer of the graphics processor: vertices, indices or uniforms. It comes from the pool, and has memory from its
/// first data on. Binding to the buffer's target is undone after each call.
class DataBufferGLES30 : public Labeled<MemLabel::GfxDevice> {
public:
    DataBufferGLES30(DataBufferPoolGLES30& pool, int size, DataBufferUsage usage);
    ~DataBufferGLES30();
    DataBufferGLES30(const DataBufferGLES30&) = delete;

    uint32_t GetName() const { return m_Name; } // 0 once the context was lost
    int GetSize() const { return m_Size; }
    DataBufferUsage GetUsage() const { return m_Usage; }

    void RecreateStorage(int size, const void* data); // new memory: nobody waits for draws that read the old one
    void EnsureStorage(int size);
    void Update(int offset, int size, const void* data);

    void* Map(int offset, int size, uint32_t access); // GL_MAP_WRITE_BIT and others; null when it fails
    void FlushMappedRange(int offset, int size);
    void Unmap();

    void RecordUpdate(); // somebody else wrote to it, such as the graphics processor
    void RecordUse();    // after each draw that reads it
    bool IsInUse() const { return GetIdleFrames() < 2; }
    uint32_t GetIdleFrames() const;

    void MarkLost(); // the name means nothing any more

private:
    friend DataBufferPoolGLES30;

    DataBufferPoolGLES30& m_Pool;
    uint32_t m_Name = 0;
    int m_Size;
    DataBufferUsage m_Usage;
    uint32_t m_Target, m_Hint;
    bool m_HasStorage = false;
    uint32_t m_AllocationFrame = 0, m_UpdateFrame = 0, m_UseFrame = 0; // of the pool's
    MemberList<DataBufferGLES30>::Node m_Node{this};
};

/// Gives the buffer back to its pool.
struct ReleaseDataBufferGLES30 {
    void operator()(DataBufferGLES30* buffer) const;
};
using PooledBufferGLES30 = std::unique_ptr<DataBufferGLES30, ReleaseDataBufferGLES30>;

/// Buffers that are used again once no draw call reads them any more, two frames later. Those that nobody wants for a
/// while are deleted, big ones sooner.
class DataBufferPoolGLES30 {
public:
    DataBufferPoolGLES30() = default;
    ~DataBufferPoolGLES30() { ForgetAll(); }
    DataBufferPoolGLES30(const DataBufferPoolGLES30&) = delete;

    /// At least so big, and less than twice. What it holds is anything.
    PooledBufferGLES30 AcquireBuffer(int size, DataBufferUsage usage);
    void ReleaseBuffer(DataBufferGLES30* buffer);

    void AdvanceFrame();
    void Clear();     // deletes what nobody holds
    void ForgetAll(); // the context is lost: also those that somebody holds are lost then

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
    Vector<DataBufferGLES30*, MemLabel::GfxDevice> m_Pending; // given back, but still read
    FreeBuffers m_Free[kDataBufferUsageCount];                // by size
};

/// That of the process.
DataBufferPoolGLES30& GetDataBufferPoolGLES30();
