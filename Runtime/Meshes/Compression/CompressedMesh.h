#pragma once
#include "Runtime/Meshes/Compression/PackedBitVector.h"

class Mesh;
enum class MeshCompression : uint8_t;

/// A transfer flag: meshes are written and read uncompressed, regardless of their level.
constexpr uint32_t kWithoutMeshCompression = 0x40;

/// A mesh's vertices, indices and skin, quantised for a file. It lives only while the mesh is written or read.
struct CompressedMesh {
    static constexpr const char* kTypeName = "CompressedMesh";
    PackedFloatVector vertices;
    PackedFloatVector uv;                // all of the first set, then all of the second
    PackedFloatVector bindPoses;         // read, but never written
    PackedFloatVector normals, tangents; // x and y of unit vectors
    PackedIntVector weights;             // in units of 1/31, until a vertex's sum is 31; the fourth weight is implied
    PackedIntVector normalSigns;         // signs of z
    PackedIntVector tangentSigns;        // signs of z and w
    PackedIntVector boneIndices;
    PackedIntVector triangles;
    PackedIntVector colors;

    void Compress(const Mesh& mesh, MeshCompression level);
    /// Replaces the mesh's geometry, without checking its indices. Returns false if counts exceed the data.
    bool Decompress(Mesh& mesh) const;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(vertices, "m_Vertices");
        transfer.Transfer(uv, "m_UV");
        transfer.Transfer(bindPoses, "m_BindPoses");
        transfer.Transfer(normals, "m_Normals");
        transfer.Transfer(tangents, "m_Tangents");
        transfer.Transfer(weights, "m_Weights");
        transfer.Transfer(normalSigns, "m_NormalSigns");
        transfer.Transfer(tangentSigns, "m_TangentSigns");
        transfer.Transfer(boneIndices, "m_BoneIndices");
        transfer.Transfer(triangles, "m_Triangles");
        transfer.Transfer(colors, "m_Colors");
    }
};
