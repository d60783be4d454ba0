#pragma once
#include "ScriptApi/Graphics/BoneWeight.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Vertices and the triangles between them. Each array that a mesh returns is a copy: change it and set it again. What
/// doesn't fit together is refused with an error, and the mesh stays as it was. A mesh that the game keeps no copy of
/// in memory answers with an error and an empty array.
class Mesh : public Object {
public:
    static void Describe(Description<Mesh>& type);
    void MadeByScript(); ///< New<Mesh>() is empty

    void Clear() { Clear(true); }
    void Clear(bool keepVertexLayout);
    int32_t vertexCount() const;
    Array<Vector3> vertices() const;
    void SetVertices(const Array<Vector3>& vertices); ///< at most 65535, and all that the triangles use

    // One for each vertex, or none at all.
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

    // Three vertices, by their numbers, for each triangle. Each submesh has a material of its own.
    Array<int32_t> triangles() const;                   ///< of all submeshes
    void SetTriangles(const Array<int32_t>& triangles); ///< leaves one submesh
    Array<int32_t> GetTriangles(int32_t submesh) const;
    void SetTriangles(const Array<int32_t>& triangles, int32_t submesh);
    int32_t subMeshCount() const;
    void SetSubMeshCount(int32_t count);

    void RecalculateBounds();
    void RecalculateNormals();
    void MarkDynamic(); ///< it will change often
};

} // namespace UlmarEngine
