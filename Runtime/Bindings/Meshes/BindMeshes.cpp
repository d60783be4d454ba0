#include "Runtime/Bindings/Meshes/BindMeshes.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Graphics/Mesh.h"

namespace Api = UlmarEngine;

ASSERT_SAME_FIELD(BoneInfluence, weight[0], Api::BoneWeight, weight0);
ASSERT_SAME_FIELD(BoneInfluence, boneIndex[0], Api::BoneWeight, boneIndex0);

namespace {
using Self = Api::Mesh;
using Script::Array;
using Indices = Array<int32_t>;

/// Reports and returns null for a mesh that isn't readable, whose data scripts may not use.
Mesh* UnwrapReadable(const Self* self, const char* verb, const char* member) {
    Mesh& mesh = Unwrap<Mesh>(self);
    if (mesh.IsReadable()) return &mesh;
    ReportErrorAbout(mesh.GetInstanceID(), "Not allowed to %s %s on mesh '%s'", verb, member, mesh.GetName());
    return nullptr;
}
Mesh* UnwrapForChannel(const Self* self, ShaderChannel channel) {
    constexpr const char* kNames[kShaderChannelCount] = {"vertices", "normals", "colors", "uv", "uv2", "tangents"};
    return UnwrapReadable(self, "access", kNames[channel]);
}

// Elements have the same layout on both sides, but perhaps another alignment, so they are copied as bytes.
template <class To, class From> To CopyArray(const From& from) {
    To to(from.size());
    static_assert(sizeof to[0] == sizeof from[0]);
    if (!from.empty()) memcpy(static_cast<void*>(to.data()), from.data(), from.size() * sizeof from[0]);
    return to;
}

void Create(Self* self) {
    Mesh* mesh = CreateObjectAsleep<Mesh>();
    BindScriptHalf(*mesh, *self);
    mesh->AwakeAfterLoad(kAwakeCreated);
}

// ---- Vertices

template <class Element, ShaderChannel channel> Array<Element> GetChannel(const Self* self) {
    static_assert(sizeof(Element) == GetDefaultChannelByteSize(channel));
    const Mesh* mesh = UnwrapForChannel(self, channel);
    if (!mesh || !mesh->HasChannel(channel)) return {};
    Array<Element> elements(mesh->GetVertexCount());
    mesh->GetVertexData().ReadChannel(channel, elements.data());
    return elements;
}

template <class Element, ShaderChannel channel> void SetChannel(Self* self, const Array<Element>& elements) {
    Mesh* mesh = UnwrapForChannel(self, channel);
    if (!mesh) return;
    const auto values = CopyArray<TempVector<decltype(ToEngine(elements[0]))>>(elements);
    if constexpr (channel == kShaderChannelVertex)
        mesh->SetVertices(values);
    else if constexpr (channel == kShaderChannelNormal)
        mesh->SetNormals(values);
    else if constexpr (channel == kShaderChannelTangent)
        mesh->SetTangents(values);
    else if constexpr (channel == kShaderChannelColor)
        mesh->SetColors32(values);
    else
        mesh->SetUv(channel - kShaderChannelTexCoord0, values);
}

Array<Api::BoneWeight> GetBoneWeights(const Self* self) {
    return CopyArray<Array<Api::BoneWeight>>(Unwrap<Mesh>(self).GetSkin());
}
void SetBoneWeights(Self* self, const Array<Api::BoneWeight>& weights) {
    Unwrap<Mesh>(self).SetBoneWeights(CopyArray<TempVector<BoneInfluence>>(weights));
}
Array<Api::Matrix4x4> GetBindposes(const Self* self) {
    return CopyArray<Array<Api::Matrix4x4>>(Unwrap<Mesh>(self).GetBindposes());
}
void SetBindposes(Self* self, const Array<Api::Matrix4x4>& poses) {
    Unwrap<Mesh>(self).SetBindposes(CopyArray<TempVector<Matrix4x4f>>(poses));
}

// ---- Triangles

/// Negative indices become large ones, which the mesh refuses as out of range.
std::span<const uint32_t> AsUnsigned(const Indices& indices) {
    return {reinterpret_cast<const uint32_t*>(indices.data()), indices.size()};
}

Indices GetAllTriangles(const Self* self) {
    Mesh::Triangles triangles;
    if (const Mesh* mesh = UnwrapReadable(self, "access", "triangles")) mesh->GetTriangles(triangles);
    return CopyArray<Indices>(triangles);
}
void SetAllTriangles(Self* self, const Indices& indices) {
    if (Mesh* mesh = UnwrapReadable(self, "access", "triangles")) mesh->SetAllTriangles(AsUnsigned(indices));
}
Indices GetTriangles(const Self* self, int32_t subMesh) {
    Mesh::Triangles triangles;
    if (const Mesh* mesh = UnwrapReadable(self, "call", "GetTriangles()"))
        mesh->GetSubMeshTriangles(triangles, subMesh);
    return CopyArray<Indices>(triangles);
}
void SetTriangles(Self* self, const Indices& indices, int32_t subMesh) {
    if (Mesh* mesh = UnwrapReadable(self, "call", "SetTriangles()")) mesh->SetTriangles(AsUnsigned(indices), subMesh);
}
void SetSubMeshCount(Self* self, int32_t count) {
    Mesh& mesh = Unwrap<Mesh>(self);
    if (count < 0) return ReportError("subMeshCount can't be set to negative value");
    mesh.SetSubMeshCount(uint32_t(count));
}

// ---- The whole mesh

template <auto method> int32_t GetCount(const Self* self) { return int32_t((Unwrap<Mesh>(self).*method)()); }
void Clear(Self* self, bool keepVertexLayout) { Unwrap<Mesh>(self).Clear(keepVertexLayout); }
void RecalculateBounds(Self* self) {
    if (Mesh* mesh = UnwrapReadable(self, "call", "RecalculateBounds()")) mesh->RecalculateBounds();
}
void RecalculateNormals(Self* self) {
    if (Mesh* mesh = UnwrapReadable(self, "call", "RecalculateNormals()")) mesh->RecalculateNormals();
}
void MarkDynamic(Self* self) {
    Mesh& mesh = Unwrap<Mesh>(self);
    if (mesh.IsReadable()) mesh.MarkDynamic();
}

void BindMeshNatives(Script::NativeBinder& binder) {
    using Api::Color32, Api::Vector2, Api::Vector3, Api::Vector4;
    binder.Bind("UlmarEngine.Mesh::Internal_Create", Create);
    binder.Bind("UlmarEngine.Mesh::Clear", Clear);
    binder.Bind("UlmarEngine.Mesh::get_vertexCount", GetCount<&Mesh::GetVertexCount>);
    binder.Bind("UlmarEngine.Mesh::get_vertices", GetChannel<Vector3, kShaderChannelVertex>);
    binder.Bind("UlmarEngine.Mesh::set_vertices", SetChannel<Vector3, kShaderChannelVertex>);
    binder.Bind("UlmarEngine.Mesh::get_normals", GetChannel<Vector3, kShaderChannelNormal>);
    binder.Bind("UlmarEngine.Mesh::set_normals", SetChannel<Vector3, kShaderChannelNormal>);
    binder.Bind("UlmarEngine.Mesh::get_tangents", GetChannel<Vector4, kShaderChannelTangent>);
    binder.Bind("UlmarEngine.Mesh::set_tangents", SetChannel<Vector4, kShaderChannelTangent>);
    binder.Bind("UlmarEngine.Mesh::get_uv", GetChannel<Vector2, kShaderChannelTexCoord0>);
    binder.Bind("UlmarEngine.Mesh::set_uv", SetChannel<Vector2, kShaderChannelTexCoord0>);
    binder.Bind("UlmarEngine.Mesh::get_uv2", GetChannel<Vector2, kShaderChannelTexCoord1>);
    binder.Bind("UlmarEngine.Mesh::set_uv2", SetChannel<Vector2, kShaderChannelTexCoord1>);
    binder.Bind("UlmarEngine.Mesh::get_colors32", GetChannel<Color32, kShaderChannelColor>);
    binder.Bind("UlmarEngine.Mesh::set_colors32", SetChannel<Color32, kShaderChannelColor>);
    binder.Bind("UlmarEngine.Mesh::get_boneWeights", GetBoneWeights);
    binder.Bind("UlmarEngine.Mesh::set_boneWeights", SetBoneWeights);
    binder.Bind("UlmarEngine.Mesh::get_bindposes", GetBindposes);
    binder.Bind("UlmarEngine.Mesh::set_bindposes", SetBindposes);
    binder.Bind("UlmarEngine.Mesh::get_blendShapeCount", GetCount<&Mesh::GetBlendShapeCount>);
    binder.Bind("UlmarEngine.Mesh::get_triangles", GetAllTriangles);
    binder.Bind("UlmarEngine.Mesh::set_triangles", SetAllTriangles);
    binder.Bind("UlmarEngine.Mesh::GetTriangles", GetTriangles);
    binder.Bind("UlmarEngine.Mesh::SetTriangles", SetTriangles);
    binder.Bind("UlmarEngine.Mesh::get_subMeshCount", GetCount<&Mesh::GetSubMeshCount>);
    binder.Bind("UlmarEngine.Mesh::set_subMeshCount", SetSubMeshCount);
    binder.Bind("UlmarEngine.Mesh::RecalculateBounds", RecalculateBounds);
    binder.Bind("UlmarEngine.Mesh::RecalculateNormals", RecalculateNormals);
    binder.Bind("UlmarEngine.Mesh::MarkDynamic", MarkDynamic);
}
} // namespace

void BindMeshes() {
    Script::RegisterTypes<Api::Mesh, Api::BoneWeight>();
    BindNatives(BindMeshNatives);
}
