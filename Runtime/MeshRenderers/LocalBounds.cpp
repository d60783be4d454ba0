#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"

bool CalculateLocalBoundsFromRendererOrMesh(GameObject& gameObject, AABB& bounds) {
    if (CalculateLocalBoundsFromRenderer(gameObject, bounds)) return true;
    const MeshFilter* filter = gameObject.FindComponent<MeshFilter>();
    const Mesh* mesh = filter ? filter->GetMeshPPtr().Deref() : nullptr;
    bounds = mesh ? mesh->GetBounds() : AABB();
    return mesh;
}
