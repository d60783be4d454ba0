#include "Runtime/Particles/ParticleMesh.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Particles/Values/PackedColor.h"

bool ParticleMesh::Bind(Mesh* mesh, Object& owner) {
    if (mesh == m_Mesh) return false; // its messages have kept the copy up to date
    m_Mesh = mesh;
    m_UserNode.reset();
    if (mesh) mesh->AddObjectUser(m_UserNode.emplace(&owner));
    Rebuild();
    return true;
}

void ParticleMesh::Forget() {
    m_Mesh = nullptr;
    m_UserNode.reset();
    Rebuild();
}

template <class T> static void CopyChannel(const Mesh& mesh, ShaderChannel channel, T ParticleVertex::*field,
                                           std::span<ParticleVertex> vertices, const T& whenAbsent = {}) {
    TempVector<T> elements(vertices.size(), whenAbsent);
    if (mesh.HasChannel(channel)) mesh.GetVertexData().ReadChannel(channel, elements.data());
    for (size_t i = 0; i < vertices.size(); ++i) vertices[i].*field = elements[i];
}

void ParticleMesh::Rebuild() {
    vertices.clear();
    indices.clear();
    bounds = {};
    if (!m_Mesh || !m_Mesh->HasVertexData() || m_Mesh->GetSubMeshCount() == 0) return;

    vertices.resize(m_Mesh->GetVertexCount());
    CopyChannel(*m_Mesh, kShaderChannelVertex, &ParticleVertex::position, vertices);
    CopyChannel(*m_Mesh, kShaderChannelNormal, &ParticleVertex::normal, vertices);
    CopyChannel(*m_Mesh, kShaderChannelColor, &ParticleVertex::color, vertices, kOpaqueWhite32);
    CopyChannel(*m_Mesh, kShaderChannelTexCoord0, &ParticleVertex::uv, vertices);
    CopyChannel(*m_Mesh, kShaderChannelTangent, &ParticleVertex::tangent, vertices);

    const SubMesh& subMesh = m_Mesh->GetSubMesh(0);
    if (subMesh.topology != kPrimitiveTriangles && subMesh.topology != kPrimitiveTriangleStrip) return;
    Mesh::Triangles triangles;
    m_Mesh->GetSubMeshTriangles(triangles, 0);
    // A script may change a mesh in several steps, between which its indices exceed its vertices.
    if (std::ranges::any_of(triangles, [&](uint32_t index) { return index >= vertices.size(); })) return;
    indices.assign(triangles.begin(), triangles.end() - ptrdiff_t(triangles.size() % 3));
    bounds = subMesh.localAABB;
}
