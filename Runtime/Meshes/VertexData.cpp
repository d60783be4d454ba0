#include "Runtime/Meshes/VertexData.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/ChannelConversion.h"
#include "Runtime/Transfer/Transfer.h"
#include <cstring>

static constexpr size_t kBlockAlignment = 32;
static constexpr size_t kPaddingBytes = 16;

template <class Byte> static ChannelIterator<Byte> GetBytes(const VertexLayout& layout, Byte* block, int channel) {
    return {block + layout.GetOffset(channel), layout.GetStride(channel)};
}

void CopyChannels(uint32_t vertexCount, uint32_t channelMask, const VertexLayout& sourceLayout, const uint8_t* source,
                  const VertexLayout& destinationLayout, uint8_t* destination) {
    for (int channel = 0; channel < kShaderChannelCount; ++channel) {
        if (!(channelMask & 1u << channel)) continue;
        const ChannelFormat from = sourceLayout.GetFormat(channel), to = destinationLayout.GetFormat(channel);
        const bool widens = to.format == kVertexFormatFloat && from.format != kVertexFormatColor;
        if (from.format == to.format || widens)
            ConvertChannel(vertexCount, GetBytes(sourceLayout, source, channel), from,
                           GetBytes(destinationLayout, destination, channel), to);
        else
            ReportError("Unsupported conversion of vertex formats");
    }
}

void VertexData::Allocate() {
    Deallocate();
    m_Data =
        static_cast<uint8_t*>(LabeledNew(m_Layout.dataSize + kPaddingBytes, MemLabel::VertexData, kBlockAlignment));
    memset(m_Data + m_Layout.dataSize, 0, kPaddingBytes);
}

void VertexData::Deallocate() { LabeledFree(std::exchange(m_Data, nullptr), MemLabel::VertexData); }

void VertexData::Swap(VertexData& other) {
    std::swap(m_Layout, other.m_Layout);
    std::swap(m_Data, other.m_Data);
}

void VertexData::Resize(uint32_t vertexCount, uint32_t channelMask, const StreamLayout& layout,
                        const ChannelFormats& formats) {
    VertexData resized;
    VertexLayout& next = resized.m_Layout;
    next.UpdateStreams(channelMask, vertexCount, layout, formats);

    if (m_Data && next.channels == m_Layout.channels && next.streams == m_Layout.streams) { // the offsets stay
        const size_t size = next.dataSize + kPaddingBytes, kept = std::min(m_Layout.dataSize, next.dataSize);
        void* block = LabeledRealloc(m_Data, size, kBlockAlignment, MemLabel::VertexData);
        if (!block) throw std::bad_alloc();
        m_Data = static_cast<uint8_t*>(block);
        memset(m_Data + kept, 0, size - kept);
        m_Layout = next;
        return;
    }

    resized.Allocate();
    memset(resized.m_Data, 0, next.dataSize);
    if (m_Data)
        CopyChannels(std::min(vertexCount, GetVertexCount()), GetChannelMask() & next.currentChannels, m_Layout, m_Data,
                     next, resized.m_Data);
    Swap(resized);
}

void VertexData::Convert(const StreamLayout& layout, const ChannelFormats& formats) {
    VertexData converted;
    converted.Resize(GetVertexCount(), GetChannelMask(), layout, formats);
    for (int channel = 0; channel < kShaderChannelCount; ++channel)
        if (converted.m_Layout.channels[channel].IsPresent())
            ConvertChannel(GetVertexCount(), GetBytes<const uint8_t>(m_Layout, m_Data, channel),
                           m_Layout.GetFormat(channel), GetBytes(converted.m_Layout, converted.m_Data, channel),
                           formats[channel]);
    Swap(converted);
}

void VertexData::ReadChannel(ShaderChannel channel, void* elements) const {
    if (!m_Data || !HasChannel(channel)) return;
    const ChannelFormat packed = kDefaultChannelFormats[channel];
    ConvertChannel(GetVertexCount(), GetBytes(m_Layout, GetData(), channel), m_Layout.GetFormat(channel),
                   {static_cast<uint8_t*>(elements), packed.GetByteSize()}, packed);
}

void VertexData::WriteChannel(ShaderChannel channel, const void* elements) {
    if (!m_Data || !HasChannel(channel)) return;
    const ChannelFormat packed = kDefaultChannelFormats[channel];
    ConvertChannel(GetVertexCount(), {static_cast<const uint8_t*>(elements), packed.GetByteSize()}, packed,
                   GetBytes(m_Layout, m_Data, channel), m_Layout.GetFormat(channel));
}

// ---- Stored form

template <> struct StoredForm<ChannelInfo> {
    static constexpr const char* kTypeName = ChannelInfo::kTypeName;
    template <class Kind> static void Transfer(ChannelInfo& channel, Kind& transfer) {
        transfer.Transfer(channel.stream, "stream");
        transfer.Transfer(channel.offset, "offset");
        transfer.Transfer(channel.format, "format");
        transfer.Transfer(channel.dimension, "dimension");
    }
};

template <> struct StoredForm<StreamInfo> {
    static constexpr const char* kTypeName = StreamInfo::kTypeName;
    template <class Kind> static void Transfer(StreamInfo& stream, Kind& transfer) {
        transfer.Transfer(stream.channelMask, "channelMask");
        transfer.Transfer(stream.offset, "offset");
        transfer.Transfer(stream.stride, "stride");
        transfer.Transfer(stream.dividerOp, "dividerOp");
        transfer.Transfer(stream.frequency, "frequency");
    }
};

static bool IsKnownFormat(int channel, ChannelFormat format) {
    return format == kDefaultChannelFormats[channel] || format == kHalfChannelFormats[channel] ||
           format == kByteChannelFormats[channel];
}

/// Recomputes offsets, strides and the size from the stored masks and formats. Returns false if those are invalid.
static bool RebuildStoredLayout(VertexLayout& layout) {
    if (layout.vertexCount > VertexData::kMaxVertexCount) return false;
    StreamLayout streamMasks;
    uint32_t channelMask = 0;
    for (size_t i = 0; i < streamMasks.size(); ++i) {
        streamMasks[i] = layout.streams[i].channelMask;
        if (streamMasks[i] & (channelMask | ~kAllChannels)) return false;
        channelMask |= streamMasks[i];
    }
    if (!channelMask) { // old files, which have no streams
        layout.UpdateStreams(layout.currentChannels, layout.vertexCount, kSingleStreamLayout, kDefaultChannelFormats);
        return true;
    }
    const ChannelFormats formats = layout.ExtractChannelFormats();
    for (int channel = 0; channel < kShaderChannelCount; ++channel)
        if (channelMask & 1u << channel && !IsKnownFormat(channel, formats[channel])) return false;
    layout.UpdateStreams(channelMask, layout.vertexCount, streamMasks, formats);
    return true;
}

/// Stored as a vector; one of another length is read as all zeros.
template <class T, size_t N, class Kind>
static void TransferAsVector(std::array<T, N>& array, const char* name, Kind& transfer) {
    transfer.TransferProperty(
        name, [&] { return TempVector<T>(array.begin(), array.end()); },
        [&](const TempVector<T>& stored) {
            array = {};
            if (stored.size() == N) std::copy(stored.begin(), stored.end(), array.begin());
        });
}

template <class Kind> void VertexData::Transfer(Kind& transfer) {
    transfer.Transfer(m_Layout.currentChannels, "m_CurrentChannels");
    transfer.Transfer(m_Layout.vertexCount, "m_VertexCount");
    TransferAsVector(m_Layout.channels, "m_Channels", transfer);
    TransferAsVector(m_Layout.streams, "m_Streams", transfer);

    uint32_t size = m_Layout.dataSize;
    transfer.TransferTypelessBlobSize(size, "m_DataSize");
    if constexpr (Kind::kIsReading) {
        Deallocate();
        m_IsDamaged = !RebuildStoredLayout(m_Layout) || size < m_Layout.dataSize;
        if (m_IsDamaged) m_Layout = {};
        Allocate();
        transfer.Read(m_Data, m_Layout.dataSize);
        transfer.TransferTypelessBlobBytes(size - m_Layout.dataSize, nullptr);
    } else {
        transfer.TransferTypelessBlobBytes(size, m_Data);
    }
}
template void VertexData::Transfer(StreamWriteTransfer&);
template void VertexData::Transfer(StreamReadTransfer&);
template void VertexData::Transfer(TypeTreeBuildTransfer&);
