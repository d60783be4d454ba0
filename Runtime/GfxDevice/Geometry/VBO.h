#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"

/// How often the data of a vertex stream changes.
enum StreamMode : uint8_t {
    kStreamStatic, // only by UpdateVertexData: not to be mapped
    kStreamDynamic,
    kStreamDynamicEachFrame,
};

struct MappedVertexStream {
    void* data = nullptr;
    uint32_t channelMask = 0;
    int stride = 0;
    int vertexCount = 0;
};

/// The vertices and indices of a mesh on the device. Created by GfxDevice::CreateVBO, deleted by GfxDevice::DeleteVBO.
class VBO : public Labeled<MemLabel::VertexData> {
public:
    VBO() : m_DeviceNode(this) {}
    virtual ~VBO() = default;
    VBO(const VBO&) = delete;

    virtual void UpdateVertexData(const VertexBufferData& data) = 0;
    virtual void UpdateIndexData(const IndexBufferData& data) = 0;
    virtual void DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                         PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) = 0;
    /// Draws with indices from the caller's memory, all in the half-open range from vertexRangeBegin to vertexRangeEnd.
    /// drawnVertexCount is for statistics only.
    virtual void DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                                   PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                                   uint32_t drawnVertexCount) = 0;
    virtual void Recreate() {} // creates the device's buffers again after it was lost

    /// Returns memory for the vertices of a stream, to write to until UnmapVertexStream. Returns false if the stream
    /// can't be mapped: use UpdateVertexData then.
    virtual bool MapVertexStream(MappedVertexStream& out, int stream) = 0;
    virtual void UnmapVertexStream(int stream) = 0;
    virtual StreamMode GetVertexStreamMode(int stream) const { return m_StreamModes[stream]; }

    virtual bool IsVertexBufferLost() const = 0; // true: its contents are gone, and must be set again
    virtual bool IsIndexBufferLost() const { return false; }
    virtual bool UsesClientVertexArray() const { return false; }
    virtual bool UsesClientIndexArray() const { return false; }

    virtual void UnloadSourceVertices() {} // frees the copy that the CPU can read
    virtual void SetOwnerData(bool ownerKeepsVertices) { (void)ownerKeepsVertices; }
    virtual void SetVertexStreamMode(int stream, StreamMode mode) { m_StreamModes[stream] = mode; }
    virtual void SetIndicesDynamic(bool dynamic) { m_IndicesDynamic = dynamic; }
    virtual int GetRuntimeMemorySize() const = 0;
    virtual void MarkBuffersLost() {} // for a lost device, whose buffers no longer exist and must not be deleted
    virtual void ReservedVBOHook() {} // no device implements it

protected:
    StreamInfo m_Streams[kVertexStreamCount];
    StreamMode m_StreamModes[kVertexStreamCount] = {};
    bool m_StreamMapped[kVertexStreamCount] = {};
    bool m_IndicesDynamic = false;

private:
    friend class GfxDevice;
    MemberList<VBO>::Node m_DeviceNode;
};
