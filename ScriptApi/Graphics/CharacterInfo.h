#pragma once
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

/// How a character lies in its font's texture.
struct CharacterInfo {
    int32_t index = 0; ///< the character's code
    Rect uv;
    Rect vert;       ///< where to draw it, from the pen's place
    float width = 0; ///< how far the pen moves
    int32_t size = 0;
    FontStyle style = FontStyle::Normal;
    bool flipped = false; ///< it is turned in the texture

    static void Describe(Description<CharacterInfo>& type) {
        type.Struct("UlmarEngine.CharacterInfo");
        type.Field("index", &CharacterInfo::index);
        type.Field("uv", &CharacterInfo::uv);
        type.Field("vert", &CharacterInfo::vert);
        type.Field("width", &CharacterInfo::width);
        type.Field("size", &CharacterInfo::size);
        type.Field("style", &CharacterInfo::style);
        type.Field("flipped", &CharacterInfo::flipped);
    }
};

} // namespace UlmarEngine
