#pragma once
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Math/Bounds.h"

namespace UlmarEngine {

enum class SpriteMeshType { FullRect, Tight };

/// A part of a texture, to be drawn flat. Its rectangles are in pixels, from the bottom left.
class Sprite : public Object {
public:
    static void Describe(Description<Sprite>& type);

    /// The pivot goes from 0 to 1 across the rectangle. Null without a texture; ArgumentException when the rectangle
    /// reaches past it.
    static Ref<Sprite> Create(const Ref<Texture2D>& texture, const Rect& rect, const Vector2& pivot,
                              float pixelsPerUnit);

    Bounds bounds() const; ///< in units, around the pivot
    Rect rect() const;     ///< as it was drawn, with transparent margins
    float pixelsPerUnit() const;
    Ref<Texture2D> texture() const;
    // What the texture holds of it. UlmarException when that is no rectangle.
    Rect textureRect() const;
    Vector2 textureRectOffset() const; ///< from rect
    Vector4 border() const;            ///< left, bottom, right, top: what doesn't stretch
};

} // namespace UlmarEngine
