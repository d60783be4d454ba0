#include "Runtime/Meshes/BlendShapeData.h"
#include "Runtime/Core/Hash/CRC32.h"

const char* BlendShapeData::GetChannelName(int channel) const {
    return size_t(channel) < channels.size() ? channels[size_t(channel)].name.c_str() : "";
}

int BlendShapeData::GetChannelIndex(uint32_t nameHash) const {
    for (size_t i = 0; i < channels.size(); ++i)
        if (channels[i].nameHash == nameHash) return int(i);
    return -1;
}

int BlendShapeData::GetChannelIndexByName(const char* name) const {
    for (size_t i = 0; i < channels.size(); ++i)
        if (std::string_view(channels[i].name.c_str()) == name) return int(i);
    return -1;
}

void BlendShapeData::Clear() { *this = {}; }

void BlendShapeData::AddFrame(const char* channelName, float fullWeight, std::span<const BlendShapeVertex> deltas) {
    if (channels.empty() || channels.back().name.View() != channelName)
        channels.push_back({SharedNameString(channelName), CRC32Name(channelName), int(shapes.size()), 0});
    ++channels.back().frameCount;

    MeshBlendShape& frame = shapes.emplace_back(MeshBlendShape{uint32_t(vertices.size()), uint32_t(deltas.size())});
    for (const BlendShapeVertex& delta : deltas) {
        frame.hasNormals |= delta.normal != Vector3f{};
        frame.hasTangents |= delta.tangent != Vector3f{};
    }
    vertices.insert(vertices.end(), deltas.begin(), deltas.end());
    fullWeights.push_back(fullWeight);
}

bool BlendShapeData::IsValidFor(uint32_t meshVertexCount) const {
    for (const BlendShapeVertex& vertex : vertices)
        if (vertex.index >= meshVertexCount) return false;
    for (const MeshBlendShape& frame : shapes)
        if (uint64_t(frame.firstVertex) + frame.vertexCount > vertices.size()) return false;
    const int64_t frameCount = int64_t(std::min(shapes.size(), fullWeights.size()));
    for (const MeshBlendShapeChannel& channel : channels)
        if (channel.frameIndex < 0 || channel.frameCount < 0 ||
            int64_t(channel.frameIndex) + channel.frameCount > frameCount)
            return false;
    return true;
}
