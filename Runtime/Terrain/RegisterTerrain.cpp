#include "Runtime/Terrain/RegisterTerrain.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Terrain/Ground/QuadTreeNodeRenderer.h"
#include "Runtime/Terrain/TerrainCollider.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainManager.h"
#include "Runtime/Terrain/Trees/Tree.h"

static void Install() {
    QuadTreeNodeRenderer::CreatePool();
    SetITerrainManager(new TerrainManager);
}

static void Uninstall() {
    delete GetITerrainManager();
    SetITerrainManager(nullptr);
    QuadTreeNodeRenderer::DestroyPool();
    PatchIndexBufferCache::Clear();
}

void RegisterTerrain() {
    AddClassRegistrationCallbacks(TerrainData::kClassID, ClassRegistry::AddClass<TerrainData>, Install, nullptr,
                                  Uninstall);
    ClassRegistry::AddAbstractClass<Collider>();
    ClassRegistry::AddClass<TerrainCollider>();
    AddClassMessageHandler<TerrainCollider, &TerrainCollider::OnTerrainChanged>(kOnTerrainChanged);
    ClassRegistry::AddClass<Tree>();
    AddClassMessageHandler<Tree, &Tree::OnWillRenderObject>(kOnWillRenderObject);
}
