#pragma once
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

/// A glyph in its font's texture.
struct CharacterInfo {
    int32_t index = 0; ///< the character's code
    Rect uv;
    Rect vert;       ///< quad to draw, relative to the pen position
    float width = 0; ///< how far the pen advances
    int32_t size = 0;
    FontStyle style = FontStyle::Normal;
    bool flipped = false; ///< the glyph is stored rotated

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
