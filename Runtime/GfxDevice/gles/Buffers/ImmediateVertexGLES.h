#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"

constexpr int kImmediateTexCoordCount = 8;

/// A vertex of immediate mode, as programs read it.
struct ImmediateVertexGLES {
    Vector3f position, normal;
    ColorRGBA32 color;
    Vector3f texCoords[kImmediateTexCoordCount];
};
static_assert(sizeof(ImmediateVertexGLES) == 124);
