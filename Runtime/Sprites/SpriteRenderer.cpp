#include "Runtime/Sprites/SpriteRenderer.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/PropertyBlock.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Sprites/SpriteDrawing.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/Transfer.h"

static constinit StaticPropertyName s_MainTex("_MainTex"), s_MainTexTexelSize("_MainTex_TexelSize");

SpriteRenderer::SpriteRenderer() : Renderer(kRendererSprite) { castShadows = receiveShadows = false; }

template <class Kind> void SpriteRenderer::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Sprite, "m_Sprite");
    transfer.Transfer(m_Color, "m_Color");
    transfer.Align();
}
IMPLEMENT_TRANSFER(SpriteRenderer)

void SpriteRenderer::ResetFromContext() {
    SetMaterialCount(1);
    SetMaterialPPtr(0, GetBuiltinResourceTable().GetResource<Material>("Sprites-Default.mat"));
}

void SpriteRenderer::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    BoundsChanged();
    UpdateSpriteProperties();
}

void SpriteRenderer::SetSprite(PPtr<Sprite> sprite) {
    if (sprite.GetInstanceID() == m_Sprite.GetInstanceID()) return;
    m_Sprite = sprite;
    BoundsChanged();
    UpdateSpriteProperties();
}

void SpriteRenderer::UpdateSpriteProperties() {
    const Sprite* sprite = m_Sprite;
    if (!sprite) return;
    SetTextureProperties(GetOrCreateCustomProperties(), sprite->GetRenderData().texture);
    UpdateCustomPropertiesHash();
}

void SpriteRenderer::SetTextureProperties(PropertyBlock& block, const Texture2D* texture) {
    Vector4f texelSize;
    if (texture) {
        const Vector2f texel = texture->GetTexelSize();
        texelSize = {texel.x, texel.y, float(texture->GetDataWidth()), float(texture->GetDataHeight())};
    }
    block.SetTexture(s_MainTex, kTexDim2D, texture ? texture->GetUnscaledTextureID() : TextureID::None);
    block.SetVector(s_MainTexTexelSize, texelSize);
}

void SpriteRenderer::UpdateLocalAABB() {
    const Sprite* sprite = m_Sprite;
    localAABB = sprite ? sprite->GetBounds() : AABB();
}

/// Unlike other renderers' matrices, this one keeps a non-uniform scale: a flat sprite has but one normal.
void SpriteRenderer::UpdateTransformInfo() {
    if (transformDirty) {
        const int scaleKind = GetTransformForRendering().GetLocalToWorldMatrixCached(worldMatrix);
        transformType = (scaleKind & ~kNormalizationMask) | kNonUniformScaleTransform;
        inverseScale = 1;
    }
    if (boundsDirty) UpdateLocalAABB();
    worldAABB = TransformAABBByCorners(localAABB, worldMatrix);
}

void SpriteRenderer::Render(int, const VertexChannelBindings& channels) { DrawSprite(*this, channels); }

void SpriteRenderer::RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) {
    DrawSpriteInstances(instances, channels);
}
