#pragma once
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

class MeshCollider : public Collider {
public:
    static void Describe(Description<MeshCollider>& type);
    Ref<Mesh> sharedMesh() const;
    /// Setting the mesh that it has already does nothing: after a mesh was edited, set null and then the mesh.
    void SetSharedMesh(const Ref<Mesh>& mesh);
    bool convex() const; ///< uses the convex hull of the mesh
    void SetConvex(bool convex);
};

} // namespace UlmarEngine
