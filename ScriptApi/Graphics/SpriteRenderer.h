#pragma once
#include "ScriptApi/Graphics/Renderer.h"
#include "ScriptApi/Graphics/Sprite.h"

namespace UlmarEngine {

/// Draws a sprite in the scene.
class SpriteRenderer : public Renderer {
public:
    static void Describe(Description<SpriteRenderer>& type);
    void SetSprite(const Ref<Sprite>& sprite);
    Color color() const; ///< a tint that multiplies the sprite's colours
    void SetColor(const Color& color);
};

} // namespace UlmarEngine
