/*
 * Forwards mesh data between scripts and the engine, which stores it; the Mesh object itself keeps
 * no arrays. An edit is a round trip: read an array, change the copy, and pass it to the matching
 * setter. The order of the setters matters, because vertex attributes must match the vertex count
 * and triangles must refer to existing vertices. Bounds and normals are recalculated only on
 * request, so those calls belong after the data is in place.
 */
#include "ScriptApi/Graphics/Mesh.h"

namespace UlmarEngine {
namespace {
template <class T> using MeshGetter = Native<T(const Mesh*)>;
template <class T> using ArrayGetter = Native<Array<T>(const Mesh*)>;
// Getters take a const Mesh and setters a mutable one, so a const method of Mesh cannot call a
// setter by mistake.
template <class T> using ArraySetter = Native<void(Mesh*, const Array<T>&)>;
using Action = Native<void(Mesh*)>;

Action createMesh{"UlmarEngine.Mesh::Internal_Create"};
Native<void(Mesh*, bool keepVertexLayout)> clearMesh{"UlmarEngine.Mesh::Clear"};
MeshGetter<int32_t> getMeshVertexCount{"UlmarEngine.Mesh::get_vertexCount"};
ArrayGetter<Vector3> getMeshVertices{"UlmarEngine.Mesh::get_vertices"};
ArraySetter<Vector3> setMeshVertices{"UlmarEngine.Mesh::set_vertices"};
ArrayGetter<Vector3> getNormals{"UlmarEngine.Mesh::get_normals"};
ArraySetter<Vector3> setNormals{"UlmarEngine.Mesh::set_normals"};
ArrayGetter<Vector4> getTangents{"UlmarEngine.Mesh::get_tangents"};
ArraySetter<Vector4> setTangents{"UlmarEngine.Mesh::set_tangents"};
ArrayGetter<Vector2> getUv{"UlmarEngine.Mesh::get_uv"};
ArraySetter<Vector2> setUv{"UlmarEngine.Mesh::set_uv"};
ArrayGetter<Vector2> getUv2{"UlmarEngine.Mesh::get_uv2"};
ArraySetter<Vector2> setUv2{"UlmarEngine.Mesh::set_uv2"};
ArrayGetter<Color32> getColors32{"UlmarEngine.Mesh::get_colors32"};
ArraySetter<Color32> setColors32{"UlmarEngine.Mesh::set_colors32"};
ArrayGetter<BoneWeight> getBoneWeights{"UlmarEngine.Mesh::get_boneWeights"};
ArraySetter<BoneWeight> setBoneWeights{"UlmarEngine.Mesh::set_boneWeights"};
ArrayGetter<Matrix4x4> getBindposes{"UlmarEngine.Mesh::get_bindposes"};
ArraySetter<Matrix4x4> setBindposes{"UlmarEngine.Mesh::set_bindposes"};
MeshGetter<int32_t> getBlendShapeCount{"UlmarEngine.Mesh::get_blendShapeCount"};

ArrayGetter<int32_t> getTriangles{"UlmarEngine.Mesh::get_triangles"};
ArraySetter<int32_t> setTriangles{"UlmarEngine.Mesh::set_triangles"};
Native<Array<int32_t>(const Mesh*, int32_t submesh)> getSubmeshTriangles{"UlmarEngine.Mesh::GetTriangles"};
Native<void(Mesh*, const Array<int32_t>&, int32_t submesh)> setSubmeshTriangles{"UlmarEngine.Mesh::SetTriangles"};
MeshGetter<int32_t> getSubMeshCount{"UlmarEngine.Mesh::get_subMeshCount"};
Native<void(Mesh*, int32_t)> setSubMeshCount{"UlmarEngine.Mesh::set_subMeshCount"};

Action recalculateBounds{"UlmarEngine.Mesh::RecalculateBounds"};
Action recalculateNormals{"UlmarEngine.Mesh::RecalculateNormals"};
Action markDynamic{"UlmarEngine.Mesh::MarkDynamic"};
} // namespace

void Mesh::Describe(Description<Mesh>& type) {
    type.Class<Object>("UlmarEngine.Mesh");
    type.Property("vertices", &Mesh::vertices, &Mesh::SetVertices);
    type.Property("normals", &Mesh::normals, &Mesh::SetNormals);
    type.Property("tangents", &Mesh::tangents, &Mesh::SetTangents);
    type.Property("uv", &Mesh::uv, &Mesh::SetUv);
    type.Property("uv2", &Mesh::uv2, &Mesh::SetUv2);
    type.Property("colors32", &Mesh::colors32, &Mesh::SetColors32);
    type.Property("boneWeights", &Mesh::boneWeights, &Mesh::SetBoneWeights);
    type.Property("bindposes", &Mesh::bindposes, &Mesh::SetBindposes);
    type.Property("subMeshCount", &Mesh::subMeshCount, &Mesh::SetSubMeshCount);
    // SetTriangles is overloaded, so the signatures are spelled out: the property uses the
    // overload that replaces all submeshes, and the method registered below uses the one for a
    // single submesh.
    type.Property<Array<int32_t>() const, void(const Array<int32_t>&)>("triangles", &Mesh::triangles,
                                                                       &Mesh::SetTriangles);
    type.Method<void(const Array<int32_t>&, int32_t)>("SetTriangles", &Mesh::SetTriangles);
    type.Method<void()>("Clear", &Mesh::Clear);
    type.Method<void(bool)>("Clear", &Mesh::Clear);
    type.Method("RecalculateBounds", &Mesh::RecalculateBounds);
    type.Method("RecalculateNormals", &Mesh::RecalculateNormals);
    type.Method("MarkDynamic", &Mesh::MarkDynamic);
}
// The engine's mesh is created here and not in a constructor, so constructing a Mesh by itself
// does not call Internal_Create.
void Mesh::MadeByScript() { createMesh(this); }

void Mesh::Clear(bool keepVertexLayout) { clearMesh(this, keepVertexLayout); }
int32_t Mesh::vertexCount() const { return getMeshVertexCount(this); }
// Fetch the array once before a loop. Calling vertices() for each of 1000 vertices would copy 1000
// elements 1000 times, a million in all.
Array<Vector3> Mesh::vertices() const { return getMeshVertices(this); }
// When a mesh grows, set the vertices first and then the triangles that use them. When it shrinks,
// go the other way: with indices 0, 1, 2, 0, 2, 3 in place, an array of three vertices is refused
// because index 3 is still in use. Set the triangles to 0, 1, 2 first, and three vertices are
// enough.
void Mesh::SetVertices(const Array<Vector3>& vertices) { setMeshVertices(this, vertices); }
Array<Vector3> Mesh::normals() const { return getNormals(this); }
void Mesh::SetNormals(const Array<Vector3>& normals) { setNormals(this, normals); }
Array<Vector4> Mesh::tangents() const { return getTangents(this); }
void Mesh::SetTangents(const Array<Vector4>& tangents) { setTangents(this, tangents); }
Array<Vector2> Mesh::uv() const { return getUv(this); }
void Mesh::SetUv(const Array<Vector2>& uv) { setUv(this, uv); }
Array<Vector2> Mesh::uv2() const { return getUv2(this); }
void Mesh::SetUv2(const Array<Vector2>& uv2) { setUv2(this, uv2); }
Array<Color32> Mesh::colors32() const { return getColors32(this); }
void Mesh::SetColors32(const Array<Color32>& colors32) { setColors32(this, colors32); }
Array<BoneWeight> Mesh::boneWeights() const { return getBoneWeights(this); }
void Mesh::SetBoneWeights(const Array<BoneWeight>& boneWeights) { setBoneWeights(this, boneWeights); }
Array<Matrix4x4> Mesh::bindposes() const { return getBindposes(this); }
// The length follows the bones and not the vertices: a mesh of 500 vertices and 20 bones takes 500
// bone weights but 20 matrices.
void Mesh::SetBindposes(const Array<Matrix4x4>& bindposes) { setBindposes(this, bindposes); }
int32_t Mesh::blendShapeCount() const { return getBlendShapeCount(this); }

Array<int32_t> Mesh::triangles() const { return getTriangles(this); }
// Writing back what triangles() returned does not restore a divided mesh. With submeshes of 6 and
// 3 indices, triangles() gives 9, and setting those leaves one submesh of 9, so the second
// material loses its part. To keep the division, use the overload with a submesh index.
void Mesh::SetTriangles(const Array<int32_t>& triangles) { setTriangles(this, triangles); }
Array<int32_t> Mesh::GetTriangles(int32_t submesh) const { return getSubmeshTriangles(this, submesh); }
void Mesh::SetTriangles(const Array<int32_t>& triangles, int32_t submesh) {
    setSubmeshTriangles(this, triangles, submesh);
}
int32_t Mesh::subMeshCount() const { return getSubMeshCount(this); }
void Mesh::SetSubMeshCount(int32_t count) { setSubMeshCount(this, count); }

void Mesh::RecalculateBounds() { recalculateBounds(this); }
// Call it after both vertices and triangles are set, and before any SetNormals whose values should
// last.
void Mesh::RecalculateNormals() { recalculateNormals(this); }
void Mesh::MarkDynamic() { markDynamic(this); }

} // namespace UlmarEngine
