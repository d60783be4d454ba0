#pragma once
#include "Runtime/Math/Vector3.h"

constexpr float kNegligibleLength = 1e-5f;

/// Normalises the vector. Returns the fallback if it is NaN or too short to have a direction.
template <FloatVector V = Vector3f> V GetDirectionOr(const V& vector, const V& withoutLength = {}) {
    const float length = Magnitude(vector);
    return length > kNegligibleLength ? vector / length : withoutLength;
}
