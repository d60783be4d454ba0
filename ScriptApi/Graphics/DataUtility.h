#pragma once
#include "ScriptApi/Graphics/Sprite.h"

namespace UlmarEngine::Sprites {

/// Texture coordinates and margins of a sprite, for code that builds its quads itself.
struct DataUtility {
    // (least u, least v, greatest u, greatest v); (0, 0, 1, 1) if the sprite has no texture.
    static Vector4 GetOuterUV(const Ref<Sprite>& sprite);
    static Vector4 GetInnerUV(const Ref<Sprite>& sprite); ///< texture coordinates of the part inside the border
    /// Transparent margins that were trimmed: left, bottom, right, top.
    static Vector4 GetPadding(const Ref<Sprite>& sprite);
    static Vector2 GetMinSize(const Ref<Sprite>& sprite); ///< the size at which only the borders are left
};

} // namespace UlmarEngine::Sprites
