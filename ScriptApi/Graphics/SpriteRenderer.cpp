/*
 * Hands a renderer's sprite and tint to the engine, and reads the tint back. The sprite goes one
 * way, as there is a setter but no getter for it in this class.
 */
#include "ScriptApi/Graphics/SpriteRenderer.h"

namespace UlmarEngine {
namespace {
Native<void(SpriteRenderer*, const Ref<Sprite>&)> setSprite{"UlmarEngine.SpriteRenderer::SetSprite_INTERNAL"};
Native<Color(const SpriteRenderer*)> getSpriteRendererColor{"UlmarEngine.SpriteRenderer::INTERNAL_get_color"};
Native<void(SpriteRenderer*, const Color&)> setSpriteRendererColor{"UlmarEngine.SpriteRenderer::INTERNAL_set_color"};
} // namespace

void SpriteRenderer::Describe(Description<SpriteRenderer>& type) {
    type.Class<Renderer>("UlmarEngine.SpriteRenderer");
    // The null getter makes the property write-only, in contrast to "color" below.
    type.Property("sprite", nullptr, &SpriteRenderer::SetSprite);
    type.Property("color", &SpriteRenderer::color, &SpriteRenderer::SetColor);
}
void SpriteRenderer::SetSprite(const Ref<Sprite>& sprite) { setSprite(this, sprite); }
Color SpriteRenderer::color() const { return getSpriteRendererColor(this); }
void SpriteRenderer::SetColor(const Color& color) { setSpriteRendererColor(this, color); }

} // namespace UlmarEngine
