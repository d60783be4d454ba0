#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Geometry/AABB.h"

/// A run of a mesh's indices that is drawn with one material. Sub-meshes lie back to back in the index buffer.
struct SubMesh {
    static constexpr const char* kTypeName = "SubMesh";
    uint32_t firstByte = 0; // offset in the index buffer
    uint32_t indexCount = 0;
    PrimitiveTopology topology = kPrimitiveTriangles;
    uint32_t firstVertex = 0, vertexCount = 0; // the range that its indices use
    AABB localAABB;

    size_t GetFirstIndex() const { return firstByte / sizeof(uint16_t); }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(firstByte, "firstByte");
        transfer.Transfer(indexCount, "indexCount");
        transfer.Transfer(topology, "topology");
        transfer.Transfer(firstVertex, "firstVertex");
        transfer.Transfer(vertexCount, "vertexCount");
        transfer.Transfer(localAABB, "localAABB");
    }
};
