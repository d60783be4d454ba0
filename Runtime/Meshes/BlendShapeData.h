#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/SharedNameString.h"

/// How far one vertex moves in one frame of a blend shape, at that frame's full weight.
struct BlendShapeVertex {
    static constexpr const char* kTypeName = "BlendShapeVertex";
    Vector3f vertex, normal, tangent;
    uint32_t index = 0; // into the mesh's vertices

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(vertex, "vertex");
        transfer.Transfer(normal, "normal");
        transfer.Transfer(tangent, "tangent");
        transfer.Transfer(index, "index");
    }
};

/// One frame: a run of BlendShapeData::vertices.
struct MeshBlendShape {
    static constexpr const char* kTypeName = "MeshBlendShape";
    uint32_t firstVertex = 0, vertexCount = 0;
    bool hasNormals = false, hasTangents = false;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(firstVertex, "firstVertex");
        transfer.Transfer(vertexCount, "vertexCount");
        transfer.Transfer(hasNormals, "hasNormals");
        transfer.Transfer(hasTangents, "hasTangents");
        transfer.Align();
    }
};

/// A run of frames that one blend-shape weight drives, in order of rising full weight.
struct MeshBlendShapeChannel {
    static constexpr const char* kTypeName = "MeshBlendShapeChannel";
    SharedNameString name;
    uint32_t nameHash = 0; // CRC-32 of the name
    int frameIndex = 0, frameCount = 0;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(name, "name");
        transfer.Transfer(nameHash, "nameHash");
        transfer.Transfer(frameIndex, "frameIndex");
        transfer.Transfer(frameCount, "frameCount");
    }
};

/// The morph targets of a mesh, as sparse differences from its vertices.
struct BlendShapeData {
    static constexpr const char* kTypeName = "BlendShapeData";
    Vector<BlendShapeVertex, MemLabel::Geometry> vertices;
    Vector<MeshBlendShape, MemLabel::Geometry> shapes;
    Vector<MeshBlendShapeChannel, MemLabel::Geometry> channels;
    Vector<float, MemLabel::Geometry> fullWeights; // one for each frame, usually 100

    const char* GetChannelName(int channel) const;     // empty when there is no such channel
    int GetChannelIndex(uint32_t nameHash) const;      // the first that matches, or -1
    int GetChannelIndexByName(const char* name) const; // the first that matches, or -1
    void Clear();

    /// Appends a frame: to the last channel if that has this name, else as the first of a new channel.
    void AddFrame(const char* channelName, float fullWeight, std::span<const BlendShapeVertex> deltas);
    /// Whether every run lies inside its array, and every vertex index below the mesh's vertex count.
    bool IsValidFor(uint32_t meshVertexCount) const;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(vertices, "vertices");
        transfer.Transfer(shapes, "shapes");
        transfer.Transfer(channels, "channels");
        transfer.Transfer(fullWeights, "fullWeights");
    }
};
