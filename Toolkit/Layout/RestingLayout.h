#pragma once
#include "ScriptApi/Object/Transform.h"
#include <span>

namespace UlmarEngine::Brix {

/// A window that a tween or an animation scales or turns, as it opens or shakes, keeps the layout that it has at rest:
/// upright, and at the scale that the tween or clip leads to, or from as the window closes. To what it holds, things
/// outside it are as far away as they are then. This corrects points of such a thing, which are given in `space`. A
/// thing in the window moves along with its `holder`; the screen has none.
void MeasureAtRest(std::span<Vector3> points, const Ref<Transform>& space, const Ref<Transform>& holder = nullptr);

} // namespace UlmarEngine::Brix
