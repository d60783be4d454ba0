#pragma once
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Math/Color.h"

class Sprite;
class Texture2D;

/// Draws one sprite, tinted. It owns no vertex buffer: its few triangles go through the device's dynamic one, batched
/// with those of the renderers around it. The texture travels in the property block, so all sprites can share one
/// material.
class SpriteRenderer : public Renderer {
    ENGINE_CLASS(SpriteRenderer, Renderer, 212)
public:
    SpriteRenderer();

    PPtr<Sprite> GetSprite() const { return m_Sprite; }
    void SetSprite(PPtr<Sprite> sprite);
    const ColorRGBAf& GetColor() const { return m_Color; } // in gamma space
    void SetColor(const ColorRGBAf& color) { m_Color = color; }

    void Render(int subsetIndex, const VertexChannelBindings& channels) override;
    bool IsBatchable() const override { return true; }
    void RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) override;
    void UpdateTransformInfo() override;

    void ResetFromContext() override;
    void AwakeAfterLoad(AwakeMode mode) override;

protected:
    void UpdateLocalAABB() override;

private:
    void UpdateSpriteProperties();
    static void SetTextureProperties(PropertyBlock& block, const Texture2D* texture);

    PPtr<Sprite> m_Sprite{0};
    ColorRGBAf m_Color = {1, 1, 1, 1};
};
