#include "Runtime/Sprites/RegisterSprites.h"
#include "Runtime/Sprites/SpriteRendererAnimationBinding.h"
#include "Runtime/Textures/Texture.h"

static const SpriteRendererAnimationBinding s_AnimationBinding;

void RegisterSprites() {
    AddClassRegistrationCallbacks(
        Sprite::kClassID, ClassRegistry::AddClass<Sprite>,
        [] { Texture::reloadListeners.refreshSprites = InvalidateSpriteUVs; }, nullptr,
        [] { Texture::reloadListeners.refreshSprites = nullptr; });
    AddClassRegistrationCallbacks(
        SpriteRenderer::kClassID, ClassRegistry::AddClass<SpriteRenderer>,
        [] { RegisterIAnimationBinding(BindKind::Sprite, &s_AnimationBinding); }, nullptr,
        [] { RegisterIAnimationBinding(BindKind::Sprite, nullptr); });
}
