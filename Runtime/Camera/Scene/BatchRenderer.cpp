#include "Runtime/Camera/Scene/BatchRenderer.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/GfxDevice/GfxDevice.h"

BatchRenderer::BatchRenderer() {
    constexpr size_t kInitialCapacity = 128;
    m_Instances.reserve(kInitialCapacity);
}

/// Merged vertices are in world space, so nothing may need them in object space.
static bool AllowsMerging(GfxDevice& device, const VertexChannelBindings& channels) {
    return channels.GetSourceMask() & 1 << kShaderChannelVertex && !device.IsPositionRequiredForAnyTexGen() &&
           !device.IsNormalRequiredForAnyTexGen();
}

static void DrawAlone(BaseRenderer& renderer, int subsetIndex, const VertexChannelBindings& channels,
                      const Matrix4x4f& worldMatrix, int transformType) {
    GetGfxDevice().SetWorldMatrixAndType(worldMatrix, transformType);
    renderer.Render(subsetIndex, channels);
}

void BatchRenderer::Add(BaseRenderer& renderer, int subsetIndex, const VertexChannelBindings& channels,
                        const Matrix4x4f& worldMatrix, int transformType) {
    Renderer* component = AsRendererComponent(renderer);
    const bool isBatchable = component && component->IsBatchable();
    if (!isBatchable || &channels != m_Channels || renderer.rendererType != m_RendererType) Flush();
    if (!isBatchable || (m_Instances.empty() && !AllowsMerging(GetGfxDevice(), channels))) {
        DrawAlone(renderer, subsetIndex, channels, worldMatrix, transformType);
        return;
    }
    m_Channels = &channels;
    m_RendererType = renderer.rendererType;
    m_Instances.push_back({worldMatrix, component, subsetIndex, transformType});
}

void BatchRenderer::Flush() {
    if (m_Instances.empty()) return;
    const BatchInstance& first = m_Instances.front();
    if (m_Instances.size() == 1)
        DrawAlone(*first.renderer, first.subsetIndex, *m_Channels, first.worldMatrix, first.transformType);
    else
        first.renderer->RenderMultiple(m_Instances, *m_Channels);
    m_Instances.clear();
    m_Channels = nullptr;
    m_RendererType = kRendererNone;
}
