#include "Runtime/Terrain/Trees/Tree.h"
#include "Runtime/Camera/Lighting/WindZones.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Shaders/PropertyBlock.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Terrain/VegetationMath.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Tree::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Tree)

void Tree::OnWillRenderObject() {
    auto* renderer = static_cast<MeshRenderer*>(GetGameObject()->FindComponentOfExactClass(MeshRenderer::kClassID));
    if (!renderer) return;
    const Vector4f wind = ComputeWindForceAtPoint(GetWindZones(), {renderer->GetWorldAABB().center, {}});
    const Vector3f direction = GetGameObject()->GetTransform()->InverseTransformDirection(wind.GetXYZ());
    PropertyBlock& block = renderer->GetOrCreateCustomProperties();
    block.Clear();
    block.AddVector(TerrainProperty::wind, WithW(direction, wind.w));
    renderer->UpdateCustomPropertiesHash();
}
