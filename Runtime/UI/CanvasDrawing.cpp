#include "Runtime/UI/CanvasDrawing.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/UI/BatchProperties.h"
#include "Runtime/UI/Canvas.h"

namespace UI {

namespace {
constinit StaticPropertyName s_MainTex("_MainTex"), s_GUIZTestMode("ulmar_GUIZTestMode");

/// Calls draw(owner, batch, material, mesh) in the order of drawing.
template <class F> void ForEachBatch(const Canvas& canvas, const F& draw) {
    const std::span<const CanvasBatch> batches = canvas.GetBatches().GetBatches();
    if (batches.empty()) // a faded-out canvas has none, but groups in nested ones may ignore their parents
        for (const Canvas* nested : canvas.GetNestedCanvases()) ForEachBatch(*nested, draw);
    for (const CanvasBatch& batch : batches) {
        Material* material = PPtr<Material>(batch.materialID);
        Mesh* mesh = batch.mesh;
        if (batch.nestedCanvas)
            ForEachBatch(*batch.nestedCanvas, draw);
        else if (material && mesh)
            draw(canvas, batch, *material, *mesh);
    }
}

/// Returns null if the batch has no texture.
PropertyBlock* MakeProperties(const CanvasBatch& batch, BatchProperties& properties) {
    const Texture* texture = PPtr<Texture>(batch.textureID);
    if (!texture) return nullptr;
    PropertyBlock& block = properties.TakeBlock();
    block.AddTexture(s_MainTex, texture->GetDimension(), texture->GetTextureID());
    return &block;
}

void SetupOverlayMatrices(const Canvas& canvas, GfxDevice& device) {
    constexpr float kDepthRange = 10000; // pixels before and behind the screen plane, for pages that turn over
    Matrix4x4f projection;
    projection.SetOrtho(0, float(GetScreenManager().GetWidth()), 0, float(GetScreenManager().GetHeight()), -kDepthRange,
                        kDepthRange);
    MultiplyMatrixInPlace(projection, canvas.GetTransform().GetLocalToWorldMatrix());
    device.SetProjectionMatrix(projection);
    device.SetViewMatrix({});
    device.SetWorldMatrix({});
}

void DrawBatch(Material& material, Mesh& mesh, int subMesh, const PropertyBlock* properties) {
    const Shader* shader = material.GetShader();
    const ShadeWork::RuntimeShader* runtime = shader ? shader->GetRuntimeShader() : nullptr;
    for (int pass = 0; runtime && pass < material.GetPassCount(); ++pass) {
        if (!runtime->GetActiveSubShader().GetPass(pass).IsEnabledByQuality()) continue;
        const VertexChannelBindings* channels = material.SetPass(pass);
        if (!channels) continue;
        if (properties) GetGfxDevice().SetMaterialProperties(properties->GetView());
        DrawMeshSubset(*channels, mesh, subMesh);
    }
}

MinMaxAABB GetWorldBounds(const Canvas& canvas) {
    MinMaxAABB bounds = canvas.GetBatches().GetBounds();
    if (!bounds.IsEmpty())
        bounds = MinMaxAABB(TransformAABB(AABB(bounds), canvas.GetTransform().GetLocalToWorldMatrix()));
    for (const Canvas* nested : canvas.GetNestedCanvases())
        bounds = MinMaxAABB::Combine(bounds, GetWorldBounds(*nested));
    return bounds;
}
} // namespace

void SetGUIZTestMode(CompareFunction test) {
    ShadeWork::GetGlobalPropertySheet().SetFloat(s_GUIZTestMode, float(test));
}

void RenderOverlay(const Canvas& canvas, BatchProperties& properties) {
    const Canvas* current = nullptr;
    ForEachBatch(canvas, [&](const Canvas& owner, const CanvasBatch& batch, Material& material, Mesh& mesh) {
        if (std::exchange(current, &owner) != &owner) SetupOverlayMatrices(owner, GetGfxDevice());
        DrawBatch(material, mesh, batch.subMesh, MakeProperties(batch, properties));
    });
}

float GetNearness(const Canvas& canvas, const Camera& camera) {
    const MinMaxAABB bounds = GetWorldBounds(canvas);
    return camera.GetNearness(bounds.IsEmpty() ? canvas.GetTransform().GetPosition() : AABB(bounds).center);
}

void SubmitToCamera(const Canvas& canvas, Camera* camera, uint16_t& counter, BatchProperties& properties) {
    const MinMaxAABB worldBounds = GetWorldBounds(canvas);
    const auto layerValue = int16_t(GetTagManager().ValueOfSortingLayerUniqueID(canvas.GetSortingLayerID()));
    ForEachBatch(canvas, [&](const Canvas& owner, const CanvasBatch& batch, Material& material, Mesh& mesh) {
        const IntermediateRenderer::Settings settings{.matrix = owner.GetTransform().GetLocalToWorldMatrix(),
                                                      .localBounds = mesh.GetBounds(),
                                                      .material = &material,
                                                      .layer = owner.GetGameObject()->GetLayer(),
                                                      .castShadows = false,
                                                      .receiveShadows = false};
        auto* renderer = new MeshIntermediateRendererWithDistanceSortingOrder(++counter);
        renderer->Initialize(settings, &mesh, batch.subMesh);
        renderer->worldAABB = AABB(worldBounds);
        renderer->sortingKey = MakeSortingKey(layerValue, canvas.GetSortingOrder());
        renderer->customProperties = MakeProperties(batch, properties);
        renderer->UpdateCustomPropertiesHash();
        renderer->Submit(camera, settings.layer);
    });
}

} // namespace UI
