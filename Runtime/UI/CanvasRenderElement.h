#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/ClassRegistry.h"
#include "Runtime/UI/UIVertex.h"
#include <span>

namespace UI {

class Canvas;

/// One thing that a canvas draws, as plain data: a renderer's quads, or the place of a nested canvas. A stencil mask is
/// two of them, one before its subtree that sets its bit and one after it that clears it.
struct CanvasRenderElement {
    InstanceID materialID = 0, textureID = 0;
    std::span<const UIVertex> vertices; // whole quads in local space, owned by the renderer
    Canvas* nestedCanvas = nullptr;     // set in the placeholder of a nested canvas
    MinMaxAABB bounds;                  // in canvas space
    Matrix4x4f matrix;                  // from local to canvas space
    ColorRGBAf color{1, 1, 1, 1};       // a tint, in gamma space
    float alpha = 1;                    // product of the canvas groups between the element and the canvas

    bool IsDrawn() const { return nestedCanvas || (materialID && !vertices.empty()); }
};

} // namespace UI
