#pragma once
#include "Runtime/Math/Vector3.h"

constexpr float kNegligibleLength = 1e-5f;

/// The unit vector, or the fallback for one that is too short to have a direction, or is NaN.
template <FloatVector V = Vector3f> V GetDirectionOr(const V& vector, const V& withoutLength = {}) {
    const float length = Magnitude(vector);
    return length > kNegligibleLength ? vector / length : withoutLength;
}
