#pragma once
#include "Runtime/GfxDevice/Geometry/VBO.h"

/// A vertex buffer with a copy of its vertices in memory, where the CPU can read and change them.
class BufferedVBO : public VBO {
public:
    ~BufferedVBO() override { BufferedVBO::UnloadSourceVertices(); }

    virtual void DiscardBuffers() = 0; // frees the device's buffers, and keeps the copy

    bool MapVertexStream(MappedVertexStream& out, int stream) override;
    void UnmapVertexStream(int stream) override { m_StreamMapped[stream] = false; }
    void UnloadSourceVertices() override;
    int GetRuntimeMemorySize() const override { return int(m_AllocatedSize); }

protected:
    // Copies all vertex streams, or all but the static ones.
    void BufferAllVertexData(const VertexBufferData& data) { BufferVertexData(data, true); }
    void BufferAccessibleVertexData(const VertexBufferData& data) { BufferVertexData(data, false); }

    uint8_t* GetStreamPointer(int stream) { return m_Copy + m_CopyStreams[stream].offset; }
    /// Returns null, and a stride of 0, for an absent channel.
    const uint8_t* GetChannelDataAndStride(int channel, int& stride) const;
    void GetChannelDataAndStrides(const uint8_t* pointers[], int strides[]) const;
    void GetChannelOffsetsAndStrides(size_t offsets[], uint32_t strides[]) const;
    bool HasStreamWithMode(StreamMode mode) const;

    ChannelInfo m_CopyChannels[kShaderChannelCount];
    StreamInfo m_CopyStreams[kVertexStreamCount]; // with a channel mask of 0 for streams that aren't copied
    uint8_t* m_Copy = nullptr;
    int m_CopySize = 0;
    int m_VertexCount = 0;

private:
    void BufferVertexData(const VertexBufferData& data, bool staticStreamsToo);
    size_t m_AllocatedSize = 0;
};
