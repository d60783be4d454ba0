#include "Runtime/Camera/Scene/IntermediateRenderer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Math/Geometry/Bounds.h"

void IntermediateRenderer::Initialize(const Settings& settings) {
    constexpr float kScaleTolerance = 1e-5f;
    m_Material = settings.material;
    m_Layer = settings.layer >= 0 && settings.layer < kLayerCount ? settings.layer : 0;
    castShadows = settings.castShadows;
    receiveShadows = settings.receiveShadows;

    float uniformScale = 1;
    worldMatrix = settings.matrix;
    transformType = worldMatrix.ClassifyScale(uniformScale, kScaleTolerance);
    inverseScale = 1 / uniformScale;
    localAABB = settings.localBounds;
    worldAABB = TransformAABB(localAABB, worldMatrix);
    transformDirty = boundsDirty = false;
    RendererBecameVisible();
}

void IntermediateRenderer::Submit(Camera* camera, int layer) {
    (camera ? camera->GetIntermediateRenderers() : GetRendererScene().GetIntermediateRenderers()).Add(this, layer);
}
