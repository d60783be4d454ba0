#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"
#include <optional>

class Mesh;
class Object;

/// Every channel that particles are drawn with, as the dynamic vertex buffer packs them.
struct ParticleVertex {
    Vector3f position, normal;
    ColorRGBA32 color;
    Vector2f uv;
    Vector4f tangent; // billboards hold the next sheet frame's uv, the blend towards it, and 0
};
static_assert(sizeof(ParticleVertex) == 52);

/// A plain copy of a mesh's vertices and of its first sub-mesh's triangles, which jobs and draws read in its place.
/// Missing channels are 0, but colours are white. The owner receives the mesh's messages, and calls Rebuild or Forget.
class ParticleMesh {
public:
    bool Bind(Mesh* mesh, Object& owner); // null for no mesh; returns false if it is bound already
    void Rebuild();                       // call it on OnDidModifyMesh
    void Forget();                        // call it on OnDidModifyMeshDelete
    const Mesh* GetMesh() const { return m_Mesh; }

    Vector<ParticleVertex, MemLabel::DynamicArray> vertices; // empty if the mesh keeps no vertex data
    Vector<uint16_t, MemLabel::DynamicArray> indices;        // a triangle list; empty for quads, lines and points
    AABB bounds;

private:
    Mesh* m_Mesh = nullptr;
    std::optional<MemberList<Object>::Node> m_UserNode;
};
