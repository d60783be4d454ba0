#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Meshes/Mesh.h"

void RegisterMeshes() {
    AddClassRegistrationCallbacks(Mesh::kClassID, ClassRegistry::AddClass<Mesh>, Mesh::InitializeClass, nullptr,
                                  Mesh::CleanupClass);
}
