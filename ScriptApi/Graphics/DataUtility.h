#pragma once
#include "ScriptApi/Graphics/Sprite.h"

namespace UlmarEngine::Sprites {

/// How a sprite lies in its texture, for those who draw sprites themselves.
struct DataUtility {
    // Lowest u, lowest v, highest u, highest v; all of the texture's range for a sprite without one.
    static Vector4 GetOuterUV(const Ref<Sprite>& sprite);
    static Vector4 GetInnerUV(const Ref<Sprite>& sprite); ///< inside the border
    static Vector4 GetPadding(const Ref<Sprite>& sprite); ///< transparent margins: left, bottom, right, top
    static Vector2 GetMinSize(const Ref<Sprite>& sprite); ///< of its borders alone
};

} // namespace UlmarEngine::Sprites
