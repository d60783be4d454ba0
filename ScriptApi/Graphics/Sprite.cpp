/*
 * Creates sprites from a rectangle of a texture and reads their properties back from the engine.
 * Create checks the rectangle against the texture's size before the engine sees it, and fills in
 * the settings that its callers can't choose. The getters pass straight through.
 */
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {
namespace {
template <class T> using SpriteGetter = Native<T(const Sprite*)>;

Native<Ref<Sprite>(const Ref<Texture2D>&, const Rect&, const Vector2& pivot, float pixelsPerUnit, uint32_t extrude,
                   int32_t meshType, const Vector4& border)>
    createSprite{"UlmarEngine.Sprite::INTERNAL_CALL_Create"};
SpriteGetter<Bounds> getBounds{"UlmarEngine.Sprite::get_bounds"};
SpriteGetter<Rect> getSpriteRect{"UlmarEngine.Sprite::get_rect"};
SpriteGetter<float> getPixelsPerUnit{"UlmarEngine.Sprite::get_pixelsPerUnit"};
SpriteGetter<Ref<Texture2D>> getSpriteTexture{"UlmarEngine.Sprite::get_texture"};
SpriteGetter<Rect> getTextureRect{"UlmarEngine.Sprite::get_textureRect"};
SpriteGetter<Vector2> getTextureRectOffset{"UlmarEngine.Sprite::Internal_GetTextureRectOffset"};
SpriteGetter<Vector4> getBorder{"UlmarEngine.Sprite::get_border"};
} // namespace

void Sprite::Describe(Description<Sprite>& type) { type.Class<Object>("UlmarEngine.Sprite"); }

Ref<Sprite> Sprite::Create(const Ref<Texture2D>& texture, const Rect& rect, const Vector2& pivot, float pixelsPerUnit) {
    if (!texture) return nullptr;
    const int32_t width = texture->width(), height = texture->height();
    // The rectangle may touch the texture's edges: on a 64x32 texture, x 32 with width 32 ends at
    // 64 and passes, while width 33 throws. The test states what must hold, so a NaN coordinate
    // fails its comparison and throws, too.
    const bool isInside = rect.x >= 0 && rect.y >= 0 && rect.width >= 0 && rect.height >= 0 &&
                          rect.xMax() <= float(width) && rect.yMax() <= float(height);
    if (!isInside)
        throw ArgumentException(
            Format("Could not create sprite ({0:F6}, {1:F6}, {2:F6}, {3:F6}) from a {4}x{5} texture.", rect.x, rect.y,
                   rect.width, rect.height, width, height));
    // Fixed here are an extrusion of 0, the tight mesh and a zero border, so a sprite made this
    // way has no margins that are kept from stretching.
    return createSprite(texture, rect, pivot, pixelsPerUnit, 0, int32_t(SpriteMeshType::Tight), Vector4::zero());
}

Bounds Sprite::bounds() const { return getBounds(this); }
Rect Sprite::rect() const { return getSpriteRect(this); }
float Sprite::pixelsPerUnit() const { return getPixelsPerUnit(this); }
Ref<Texture2D> Sprite::texture() const { return getSpriteTexture(this); }
Rect Sprite::textureRect() const { return getTextureRect(this); }
Vector2 Sprite::textureRectOffset() const { return getTextureRectOffset(this); }
Vector4 Sprite::border() const { return getBorder(this); }

} // namespace UlmarEngine
