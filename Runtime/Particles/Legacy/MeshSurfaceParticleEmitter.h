#pragma once
#include "Runtime/Particles/Legacy/ParticleEmitter.h"

class Mesh;

/// Base of the emitters that use the mesh of their game object's MeshFilter.
class MeshSurfaceParticleEmitter : public ParticleEmitter {
    LEGACY_PARTICLE_CLASS(MeshSurfaceParticleEmitter, Component, 87)

    PPtr<Mesh> GetMesh() const { return m_Mesh; }
    void SetMesh(PPtr<Mesh> mesh) { m_Mesh = mesh; }

private:
    PPtr<Mesh> m_Mesh{0};
};
