#pragma once
#include "Runtime/Objects/Object.h"

class MemoryStream;
class Mesh;
namespace PhysicsKit {
class CookedMesh;
}

/// The collision meshes that the loading thread cooks for a stored mesh.
enum MeshUsageFlags : int { kCookConvexMeshOnLoad = 2, kCookTriangleMeshOnLoad = 4 };

/// The collision meshes cooked from one mesh, which its unscaled colliders share. Without a physics module there are
/// none.
class MeshPhysicsData {
public:
    PhysicsKit::CookedMesh* GetSharedTriangleMesh(const Mesh& mesh) { return GetOrCook(m_Triangles, mesh); }
    PhysicsKit::CookedMesh* GetSharedConvexMesh(const Mesh& mesh) { return GetOrCook(m_Convex, mesh); }
    void Release();

    /// True if the geometry has changed since a collision mesh was cooked. From then on colliders cook their own.
    bool IsModified() const { return m_IsModified; }
    void MarkModified() { m_IsModified = m_IsModified || m_Triangles.mesh || m_Convex.mesh; }

    void PrepareCookedStreams(const Mesh& mesh); // called on the loading thread
    void AwakeFromLoad(AwakeMode mode);

private:
    struct Shape {
        bool isConvex;
        MemoryStream* stream = nullptr; // cooked by the loading thread, for AwakeFromLoad
        PhysicsKit::CookedMesh* mesh = nullptr;
    };
    static PhysicsKit::CookedMesh* GetOrCook(Shape& shape, const Mesh& mesh);

    Shape m_Triangles{false}, m_Convex{true};
    bool m_IsModified = false;
};
