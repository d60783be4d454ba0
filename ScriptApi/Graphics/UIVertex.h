#pragma once
#include "ScriptApi/Math/Color32.h"

namespace UlmarEngine {

/// A vertex of canvases and text. The engine uses the same memory layout.
struct UIVertex {
    Vector3 position, normal;
    Color32 color;
    Vector2 uv0, uv1;
    Vector4 tangent;

    static void Describe(Description<UIVertex>& type) {
        type.Struct("UlmarEngine.UIVertex");
        type.Field("position", &UIVertex::position);
        type.Field("normal", &UIVertex::normal);
        type.Field("color", &UIVertex::color);
        type.Field("uv0", &UIVertex::uv0);
        type.Field("uv1", &UIVertex::uv1);
        type.Field("tangent", &UIVertex::tangent);
    }
    static constexpr Color32 s_DefaultColor{255, 255, 255, 255};
    static constexpr Vector4 s_DefaultTangent{1, 0, 0, -1};
    static const UIVertex simpleVert; ///< a template for new vertices: white, facing the viewer
};
static_assert(sizeof(UIVertex) == 60);

inline constexpr UIVertex UIVertex::simpleVert{{}, {0, 0, -1}, s_DefaultColor, {}, {}, s_DefaultTangent};

} // namespace UlmarEngine
