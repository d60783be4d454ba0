#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/FormerFieldNames.h"

void RegisterMeshRenderers() {
    ClassRegistry::AddClass<MeshFilter>();
    RegisterFormerFieldName(MeshFilter::kClassName, "m_LodMesh", "m_Mesh");
    AddClassMessageHandler<MeshFilter, &MeshFilter::OnDidAddComponent>(kOnDidAddComponent);

    ClassRegistry::AddClass<MeshRenderer>();
    AddClassMessageHandler<MeshRenderer, &MeshRenderer::OnTransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<MeshRenderer, &MeshRenderer::OnDidModifyMesh>(kOnDidModifyMesh);
    AddClassMessageHandler<MeshRenderer, &MeshRenderer::OnDidModifyMeshBounds>(kOnDidModifyMeshBounds);
    AddClassMessageHandler<MeshRenderer, &MeshRenderer::OnDidModifyMeshDelete>(kOnDidModifyMeshDelete);

    using Skinned = SkinnedMeshRenderer;
    AddClassRegistrationCallbacks(Skinned::kClassID, ClassRegistry::AddClass<Skinned>, Skinned::InitializeClass,
                                  nullptr, Skinned::CleanupClass);
    AddClassMessageHandler<Skinned, &Skinned::OnBecameVisible>(kOnBecameVisible);
    AddClassMessageHandler<Skinned, &Skinned::OnBecameInvisible>(kOnBecameInvisible);
    AddClassMessageHandler<Skinned, &Skinned::OnDidModifyMesh>(kOnDidModifyMesh);
    AddClassMessageHandler<Skinned, &Skinned::OnDidModifyMeshDelete>(kOnDidModifyMeshDelete);
}
