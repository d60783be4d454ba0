#include "Runtime/Player/OrphanedCopies.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Shaders/Material.h"

static bool IsOrphaned(InstanceID owner) { return owner && !InstanceIDMap::Find(owner); }

void UnloadOrphanedCopies() {
    constexpr size_t kFewOrphans = 100; // not worth a walk through all objects
    TempVector<Object*> orphans;
    for (auto* material : FindObjectsOfClass<Material>())
        if (IsOrphaned(material->GetInstanceOwner())) orphans.push_back(material);
    for (auto* mesh : FindObjectsOfClass<Mesh>())
        if (IsOrphaned(mesh->GetOwnerInstanceID())) orphans.push_back(mesh);
    if (orphans.size() > kFewOrphans) UnloadIfUnused(orphans);
}
