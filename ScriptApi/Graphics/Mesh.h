#pragma once
#include "ScriptApi/Graphics/BoneWeight.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Vertices and triangles. Each array that a mesh returns is a copy: change it and set it again. Inconsistent data is
/// refused with an error, and the mesh stays unchanged. Reading a mesh that has no copy in main memory reports an error
/// and returns an empty array.
class Mesh : public Object {
public:
    static void Describe(Description<Mesh>& type);
    void MadeByScript(); ///< called by New<Mesh>(), which makes an empty mesh

    void Clear() { Clear(true); }
    void Clear(bool keepVertexLayout);
    int32_t vertexCount() const;
    Array<Vector3> vertices() const;
    void SetVertices(const Array<Vector3>& vertices); ///< at most 65535, and no fewer than the triangles use

    // Vertex attributes: one element for each vertex, or none at all.
    Array<Vector3> normals() const;
    void SetNormals(const Array<Vector3>& normals);
    Array<Vector4> tangents() const;
    void SetTangents(const Array<Vector4>& tangents);
    Array<Vector2> uv() const;
    void SetUv(const Array<Vector2>& uv);
    Array<Vector2> uv2() const;
    void SetUv2(const Array<Vector2>& uv2);
    Array<Color32> colors32() const;
    void SetColors32(const Array<Color32>& colors32);
    Array<BoneWeight> boneWeights() const;
    void SetBoneWeights(const Array<BoneWeight>& boneWeights);

    Array<Matrix4x4> bindposes() const; ///< one for each bone
    void SetBindposes(const Array<Matrix4x4>& bindposes);
    int32_t blendShapeCount() const;

    // Triangles are three vertex indices each, clockwise as seen from the front. Each submesh has its own material.
    Array<int32_t> triangles() const;                   ///< indices of all submeshes
    void SetTriangles(const Array<int32_t>& triangles); ///< replaces all submeshes by one
    Array<int32_t> GetTriangles(int32_t submesh) const;
    void SetTriangles(const Array<int32_t>& triangles, int32_t submesh);
    int32_t subMeshCount() const;
    void SetSubMeshCount(int32_t count);

    void RecalculateBounds(); ///< after moving vertices: without it, a mesh that grows into view is not drawn
    void RecalculateNormals();
    void MarkDynamic(); ///< a hint that the mesh will change often
};

} // namespace UlmarEngine
