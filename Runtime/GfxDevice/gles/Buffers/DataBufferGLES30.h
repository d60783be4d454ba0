#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Core/Memory.h"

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
