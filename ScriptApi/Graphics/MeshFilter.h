#pragma once
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// The mesh that the MeshRenderer beside it draws.
class MeshFilter : public Component {
public:
    static void Describe(Description<MeshFilter>& type);
    Ref<Mesh> mesh() const; ///< this filter's own copy of the mesh, made on first use
    void SetMesh(const Ref<Mesh>& mesh);
};

} // namespace UlmarEngine
