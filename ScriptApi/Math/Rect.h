#pragma once
#include "ScriptApi/Math/Vector2.h"

namespace UlmarEngine {

/// A corner and a size, which may be negative.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    static void Describe(Description<Rect>& type);

    Vector2 size() const { return {width, height}; }
    float xMin() const { return x; }
    float yMin() const { return y; }
    float xMax() const { return width + x; }
    float yMax() const { return height + y; }
};

} // namespace UlmarEngine
