#pragma once
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine::Brix {

/// Rounds x and y, so that what lies there is drawn on whole pixels.
inline Vector3 ToWholeUnits(const Vector3& position) {
    return {Mathf::Round(position.x), Mathf::Round(position.y), position.z};
}

} // namespace UlmarEngine::Brix
