#pragma once
#include "ScriptApi/Math/Vector2.h"
#include <array>

namespace UlmarEngine {

using QuadPoints = std::array<Vector2, 4>; ///< bottom-left, top-left, top-right, bottom-right

constexpr float kLeastFill = 0.001f; ///< a smaller fill draws nothing

/// Cuts a quad's positions and texture coordinates down to the part that a clock hand, turning about one corner, has
/// swept after `fill` of a quarter turn. Two of the points may then coincide. Returns false if nothing is left.
bool RadialCut(QuadPoints& xy, QuadPoints& uv, float fill, bool invert, int corner);

} // namespace UlmarEngine
