#include "Runtime/Camera/Loops/RenderObjectData.h"
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Camera/Scene/VisibleNode.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"

bool IsStillThere(const RenderObjectData& object) {
    return !object.visibleNode->renderer->isRemoved && !object.material->IsDestroyed() && !object.shader->IsDestroyed();
}

Vector4f GetLightmapTilingOffset(const RenderObjectData& object) {
    if (object.staticBatchIndex) return {1, 1, 0, 0}; // its vertices hold the coordinates in the lightmap
    return object.visibleNode->renderer->lightmapTilingOffset;
}
