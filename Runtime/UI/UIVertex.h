#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Math/Vector4.h"

namespace UI {

/// Vertex layout shared by scripts, canvas renderers and batched meshes. Four consecutive vertices are a quad.
struct UIVertex {
    Vector3f position, normal;
    ColorRGBA32 color;
    Vector2f uv0, uv1;
    Vector4f tangent;
};
static_assert(sizeof(UIVertex) == 60);

constexpr uint32_t kVerticesPerQuad = 4;

} // namespace UI
