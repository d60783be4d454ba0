#include "ScriptApi/Math/RadialCut.h"

#include <cassert>

namespace UlmarEngine {

constexpr float kQuarterTurn = 1.5707964f; // in radians
constexpr float kWholeFill = 0.999f;       // a fuller quad isn't cut

static void RadialCut(QuadPoints& points, float cos, float sin, bool invert, int corner) {
    const Vector2 pivot = points[size_t(corner)];
    Vector2& opposite = points[size_t(corner + 2) % 4];
    Vector2& besidePivot = points[size_t(corner + (corner % 2 ? 1 : 3)) % 4]; // at the same height as the pivot
    Vector2& abovePivot = points[size_t(corner + (corner % 2 ? 3 : 1)) % 4];  // straight above or below the pivot

    // Where the clock hand leaves the quad
    const float reach = Mathf::Max(cos, sin);
    const Vector2 tip{Mathf::Lerp(pivot.x, opposite.x, cos / reach), Mathf::Lerp(pivot.y, opposite.y, sin / reach)};

    // Only one side of the hand is kept. The opposite corner is cut away if it lies on the other side.
    if (invert) {
        if (sin > cos) opposite.x = besidePivot.x = tip.x;
        besidePivot.y = tip.y;
    } else {
        if (cos > sin) opposite.y = abovePivot.y = tip.y;
        abovePivot.x = tip.x;
    }
}

bool RadialCut(QuadPoints& xy, QuadPoints& uv, float fill, bool invert, int corner) {
    assert(corner >= 0 && corner < 4);
    if (fill < kLeastFill) return false;
    if (corner % 2 == 1) invert = !invert;
    if (!invert && fill > kWholeFill) return true;

    fill = Mathf::Clamp01(fill);
    const float angle = (invert ? 1 - fill : fill) * kQuarterTurn;
    const float cos = Mathf::Cos(angle), sin = Mathf::Sin(angle);
    RadialCut(xy, cos, sin, invert, corner);
    RadialCut(uv, cos, sin, invert, corner);
    return true;
}

} // namespace UlmarEngine
