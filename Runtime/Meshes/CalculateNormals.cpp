#include "Runtime/Meshes/CalculateNormals.h"

void CalculateNormalsFromTriangles(ChannelIterator<const Vector3f> positions, std::span<const uint32_t> triangles,
                                   size_t vertexCount, ChannelIterator<Vector3f> normals) {
    for (size_t i = 0; i < vertexCount; ++i) normals[i] = {};
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        const Vector3f faceNormal = Cross(positions[b] - positions[a], positions[c] - positions[a]);
        normals[a] += faceNormal;
        normals[b] += faceNormal;
        normals[c] += faceNormal;
    }
    for (size_t i = 0; i < vertexCount; ++i)
        if (SqrMagnitude(normals[i]) != 0) normals[i] = Normalize(normals[i]);
}
