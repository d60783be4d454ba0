#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector3.h"

// Cooks engine meshes for the physics kit. Any thread may do so, as long as no other one changes the mesh.

class MemoryStream;
class Mesh;
struct Matrix4x4f;
namespace PhysicsKit {
class CookedMesh;
}

struct CollisionMeshData {
    Vector<Vector3f, MemLabel::DynamicArray> positions;
    Vector<uint16_t, MemLabel::DynamicArray> indices; // three for each triangle, into the positions
    Vector<uint16_t, MemLabel::DynamicArray> remap;   // for each vertex of the mesh, the index of its position
};

/// Positions that are exactly equal become one, in the order of their first occurrence. Fills the remap, and rewrites
/// the indices, which must be in range.
void WeldIndicesByHash(CollisionMeshData& data);

/// Collects the triangles of all submeshes, with welded vertices. Returns false for a mesh without vertices and, with a
/// report, for one that can't be used. `meshIndices` gets the same triangles with the mesh's own vertex numbers.
bool ExtractCollisionMeshData(const Mesh& mesh, CollisionMeshData& data,
                              Vector<uint16_t, MemLabel::DynamicArray>* meshIndices = nullptr);

// `transformFlags` is a transform's ScaleKind: with kNoScale the matrix is not applied.
bool CookCollisionMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform, int transformFlags,
                       MemoryStream& stream);
/// Returns a mesh for the caller to release, or null if it can't be cooked.
PhysicsKit::CookedMesh* CreateNxMeshFromMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform,
                                             int transformFlags);
