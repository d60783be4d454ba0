#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Meshes/ChannelIterator.h"
#include "Runtime/Meshes/VertexLayout.h"
#include <span>

/// Every per-vertex attribute of a mesh, in one block that it owns. The block is aligned to 32 bytes and followed by 16
/// bytes of zeros, which SIMD code may overrun. Without a block (never sized, or after Deallocate) the layout and the
/// vertex count stay, and no channel can be reached.
///
/// A channel's element type is Vector3f (position, normal), ColorRGBA32, Vector2f (uv0, uv1) or Vector4f (tangent).
class VertexData {
public:
    static constexpr const char* kTypeName = "VertexData";
    static constexpr uint32_t kMaxVertexCount = 0xFFFF; // indices have 16 bits

    VertexData() = default;
    VertexData(const VertexData&) = delete;
    ~VertexData() { Deallocate(); }

    /// Channels and vertices that stay keep their values; all that is new is zero.
    void Resize(uint32_t vertexCount, uint32_t channelMask, const StreamLayout& layout = kSingleStreamLayout,
                const ChannelFormats& formats = kDefaultChannelFormats);
    /// Moves the vertices to other streams and formats. Unlike Resize it also narrows floats.
    void Convert(const StreamLayout& layout, const ChannelFormats& formats);
    void Deallocate();
    void Swap(VertexData& other);

    const VertexLayout& GetLayout() const { return m_Layout; }
    uint32_t GetVertexCount() const { return m_Layout.vertexCount; }
    uint32_t GetChannelMask() const { return m_Layout.currentChannels; }
    bool HasChannel(ShaderChannel channel) const { return m_Layout.channels[channel].IsPresent(); }
    uint8_t* GetData() { return m_Data; }
    const uint8_t* GetData() const { return m_Data; }

    /// The elements in place. Null when the channel is absent, and when it is held as halves or bytes: ReadChannel and
    /// WriteChannel convert those. Positions and colours have only their default format.
    template <class T> ChannelIterator<T> GetChannelIterator(ShaderChannel channel) {
        if (!IsDirectlyAccessible(channel)) return {};
        return {reinterpret_cast<T*>(m_Data + m_Layout.GetOffset(channel)), m_Layout.GetStride(channel)};
    }
    template <class T> ChannelIterator<const T> GetChannelIterator(ShaderChannel channel) const {
        return const_cast<VertexData*>(this)->GetChannelIterator<T>(channel);
    }

    /// Copy between the channel, in whatever format it has, and one packed element for each vertex. Both do nothing
    /// when the channel can't be reached.
    void ReadChannel(ShaderChannel channel, void* elements) const;
    void WriteChannel(ShaderChannel channel, const void* elements);

    /// An impossible layout or size is read as an empty record, for the owner to report. A record whose block was
    /// dropped can't be written.
    template <class Kind> void Transfer(Kind& transfer);
    bool WasReadDamaged() const { return m_IsDamaged; }

private:
    bool IsDirectlyAccessible(ShaderChannel channel) const {
        return m_Data && m_Layout.GetFormat(channel) == kDefaultChannelFormats[channel];
    }
    void Allocate(); // a block of the layout's size, of which only the padding is cleared

    VertexLayout m_Layout;
    uint8_t* m_Data = nullptr;
    bool m_IsDamaged = false;
};

/// Copies the channels of the mask from one block to another. Halves and bytes become floats; any other change of
/// format is reported and leaves that channel as it is.
void CopyChannels(uint32_t vertexCount, uint32_t channelMask, const VertexLayout& sourceLayout, const uint8_t* source,
                  const VertexLayout& destinationLayout, uint8_t* destination);
