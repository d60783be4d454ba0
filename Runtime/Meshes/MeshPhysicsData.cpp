#include "Runtime/Meshes/MeshPhysicsData.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include <utility>

PhysicsKit::CookedMesh* MeshPhysicsData::GetOrCook(Shape& shape, const Mesh& mesh) {
    IPhysics* physics = GetIPhysics();
    if (!shape.mesh && physics) shape.mesh = physics->CreateNxMeshFromMesh(mesh, shape.isConvex, Matrix4x4f(), 0);
    return shape.mesh;
}

void MeshPhysicsData::Release() {
    if (IPhysics* physics = GetIPhysics()) {
        if (m_Triangles.mesh) physics->ReleaseNxTriangleMesh(m_Triangles.mesh);
        if (m_Convex.mesh) physics->ReleaseNxConvexMesh(m_Convex.mesh);
        for (Shape* shape : {&m_Triangles, &m_Convex}) // left over if the mesh never awoke
            if (shape->stream) physics->ReleaseCookedStream(shape->stream);
    }
    m_Triangles = {false};
    m_Convex = {true};
}

void MeshPhysicsData::PrepareCookedStreams(const Mesh& mesh) {
    IPhysics* physics = GetIPhysics();
    if (!physics) return;
    const int usage = mesh.GetMeshUsageFlags();
    if (usage & kCookTriangleMeshOnLoad) m_Triangles.stream = physics->CreateCookedStreamFromMesh(mesh, false);
    if (usage & kCookConvexMeshOnLoad) m_Convex.stream = physics->CreateCookedStreamFromMesh(mesh, true);
}

void MeshPhysicsData::AwakeFromLoad(AwakeMode mode) {
    if (!(mode & kAwakeFromFile)) MarkModified();
    for (Shape* shape : {&m_Triangles, &m_Convex}) {
        if (!shape->stream) continue;
        shape->mesh = GetIPhysics()->CreateNxMeshFromNxStream(shape->isConvex, *shape->stream);
        GetIPhysics()->ReleaseCookedStream(std::exchange(shape->stream, nullptr));
    }
}
