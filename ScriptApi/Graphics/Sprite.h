#pragma once
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Math/Bounds.h"

namespace UlmarEngine {

/// What is drawn of a sprite: its whole rectangle, or an outline that leaves out most transparent pixels.
enum class SpriteMeshType { FullRect, Tight };

/// A part of a texture that is drawn as a flat image. Its rectangles are in pixels, from the lower left.
class Sprite : public Object {
public:
    static void Describe(Description<Sprite>& type);

    /// The pivot runs from (0, 0) to (1, 1) across the rectangle. Returns null if the texture is null, and throws
    /// ArgumentException if the rectangle reaches beyond it.
    static Ref<Sprite> Create(const Ref<Texture2D>& texture, const Rect& rect, const Vector2& pivot,
                              float pixelsPerUnit);

    Bounds bounds() const; ///< in world units, relative to the pivot
    Rect rect() const;     ///< the original image, including transparent margins
    float pixelsPerUnit() const;
    Ref<Texture2D> texture() const;
    // The image in the texture, whose margins may be trimmed. Throws UlmarException if it isn't a rectangle.
    Rect textureRect() const;
    Vector2 textureRectOffset() const; ///< position of textureRect() within rect()
    Vector4 border() const;            ///< margins that don't stretch: left, bottom, right, top
};

} // namespace UlmarEngine
