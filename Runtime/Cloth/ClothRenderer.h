#pragma once
#include "Runtime/Camera/Scene/Renderer.h"

struct ClothBuffers;
class VBO;
namespace Ulmar {
class InteractiveCloth;
}

/// Draws the InteractiveCloth of its game object, whose vertices are in world space, and can pause it while no camera
/// sees it. Its vertex buffer is refilled when the cloth has moved or a material needs more channels.
class ClothRenderer : public Renderer {
    ENGINE_CLASS(ClothRenderer, Renderer, 161)
public:
    ClothRenderer() : Renderer(kRendererCloth) {}

    void Render(int subsetIndex, const VertexChannelBindings& channels) override;
    void UpdateRenderer() override;
    void UpdateTransformInfo() override;
    void RendererBecameVisible() override;
    void RendererBecameInvisible() override;

    void ResetToDefaults() override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;

private:
    Ulmar::InteractiveCloth* FindCloth() const;
    bool UpdateFromSimulation(); // returns true if the cloth has moved
    void ComputeBounds(const ClothBuffers& buffers);
    void UploadMesh(const ClothBuffers& buffers, uint32_t channelMask);
    void SetSuspending(bool suspends);

    bool m_PauseWhenNotVisible = true;

    VBO* m_VBO = nullptr;
    uint32_t m_UploadedChannels = 0; // channels in the vertex buffer; 0 once the cloth has moved
    AABB m_Bounds;
    bool m_SuspendsCloth = false;
};
