#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector3.h"

// From a mesh to what the kit collides with. Any thread may do it with a mesh that nobody else is changing.

class MemoryStream;
class Mesh;
struct Matrix4x4f;
namespace PhysicsKit {
class CookedMesh;
}

struct CollisionMeshData {
    Vector<Vector3f, MemLabel::DynamicArray> positions;
    Vector<uint16_t, MemLabel::DynamicArray> indices; // of triangles, into the positions
    Vector<uint16_t, MemLabel::DynamicArray> remap;   // for each vertex of the mesh, its position
};

/// Positions that are exactly equal become one, in the order of their first occurrence. Fills the remap, and rewrites
/// the indices, which must be in range.
void WeldIndicesByHash(CollisionMeshData& data);

/// All triangles, welded. False for a mesh without vertices and, with a report, for one that can't be used.
/// `meshIndices` gets the same triangles in the mesh's own numbering.
bool ExtractCollisionMeshData(const Mesh& mesh, CollisionMeshData& data,
                              Vector<uint16_t, MemLabel::DynamicArray>* meshIndices = nullptr);

// `transformFlags` is a transform's ScaleKind: with kNoScale the matrix is not applied.
bool CookCollisionMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform, int transformFlags,
                       MemoryStream& stream);
/// The caller releases it. Null if it can't be cooked.
PhysicsKit::CookedMesh* CreateNxMeshFromMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform,
                                             int transformFlags);
