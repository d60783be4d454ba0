#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"

/// How often a stream's vertices change.
enum StreamMode : uint8_t {
    kStreamStatic, // only with UpdateVertexData
    kStreamDynamic,
    kStreamDynamicEachFrame,
};

struct MappedVertexStream {
    void* data = nullptr;
    uint32_t channelMask = 0;
    int stride = 0;
    int vertexCount = 0;
};

/// The vertices and indices of a mesh on the device, kept until they are changed. GfxDevice::CreateVBO makes it,
/// GfxDevice::DeleteVBO ends it.
class VBO : public Labeled<MemLabel::VertexData> {
public:
    VBO() : m_DeviceNode(this) {}
    virtual ~VBO() = default;
    VBO(const VBO&) = delete;

    virtual void UpdateVertexData(const VertexBufferData& data) = 0;
    virtual void UpdateIndexData(const IndexBufferData& data) = 0;
    virtual void DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                         PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) = 0;
    /// With the caller's indices, which lie in [vertexRangeBegin, vertexRangeEnd). drawnVertexCount is for statistics.
    virtual void DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                                   PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                                   uint32_t drawnVertexCount) = 0;
    virtual void Recreate() {} // after the device was lost

    /// Memory to write a stream's vertices to, until UnmapVertexStream. False when this buffer has none to give: use
    /// UpdateVertexData then.
    virtual bool MapVertexStream(MappedVertexStream& out, int stream) = 0;
    virtual void UnmapVertexStream(int stream) = 0;
    virtual StreamMode GetVertexStreamMode(int stream) const { return m_StreamModes[stream]; }

    virtual bool IsVertexBufferLost() const = 0; // fill it again
    virtual bool IsIndexBufferLost() const { return false; }
    virtual bool UsesClientVertexArray() const { return false; }
    virtual bool UsesClientIndexArray() const { return false; }

    virtual void UnloadSourceVertices() {} // gives up the copy that the processor can read
    virtual void SetOwnerData(bool ownerKeepsVertices) { (void)ownerKeepsVertices; }
    virtual void SetVertexStreamMode(int stream, StreamMode mode) { m_StreamModes[stream] = mode; }
    virtual void SetIndicesDynamic(bool dynamic) { m_IndicesDynamic = dynamic; }
    virtual int GetRuntimeMemorySize() const = 0;
    virtual void MarkBuffersLost() {} // the device was lost: its names mean nothing now, and are not to be deleted
    virtual void ReservedVBOHook() {}

protected:
    StreamInfo m_Streams[kVertexStreamCount];
    StreamMode m_StreamModes[kVertexStreamCount] = {};
    bool m_StreamMapped[kVertexStreamCount] = {};
    bool m_IndicesDynamic = false;

private:
    friend class GfxDevice;
    MemberList<VBO>::Node m_DeviceNode;
};
