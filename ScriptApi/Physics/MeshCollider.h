#pragma once
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

class MeshCollider : public Collider {
public:
    static void Describe(Description<MeshCollider>& type);
    Ref<Mesh> sharedMesh() const;
    /// After a mesh was edited, set it again: until then, the collider keeps the old shape.
    void SetSharedMesh(const Ref<Mesh>& mesh);
    bool convex() const; ///< uses the convex hull of the mesh
    void SetConvex(bool convex);
};

} // namespace UlmarEngine
