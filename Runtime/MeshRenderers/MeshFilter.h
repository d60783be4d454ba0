#pragma once
#include "Runtime/Objects/Component.h"

class Mesh;

/// Refers to the mesh of its game object, and passes it to the MeshRenderer there.
class MeshFilter : public Component {
    ENGINE_CLASS(MeshFilter, Component, 33)
public:
    PPtr<Mesh> GetMeshPPtr() const { return m_Mesh; }
    void SetMesh(PPtr<Mesh> mesh);
    Mesh& GetInstantiatedMesh(); // a copy for this filter alone, made on first use

    /// Set by the particles, to pass the mesh to a legacy emitter on the game object.
    static inline void (*assignMeshToEmitter)(GameObject& gameObject, PPtr<Mesh> mesh) = nullptr;

    void AssignMeshToRenderer();
    void OnDidAddComponent(Component*) { AssignMeshToRenderer(); }
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    PPtr<Mesh> m_Mesh{0};
};
