#pragma once
#include "Runtime/Math/Vector3.h"
#include <gmock/gmock.h>

MATCHER_P2(EachIsWithin, tolerance, expected,
           "is within " + testing::PrintToString(tolerance) + " of " + testing::PrintToString(expected)) {
    bool isNear = true;
    expected.Build([&](auto field) {
        isNear &= std::abs(arg.*field - expected.*field) <= tolerance;
        return 0.f;
    });
    return isNear;
}

/// Matches a vector, a colour or a quaternion whose components all differ by at most the tolerance:
///     EXPECT_THAT(body.GetPosition(), IsNear({0, 1, 0}));
template <FloatVector V = Vector3f> auto IsNear(const V& expected, float tolerance = 1e-4f) {
    return EachIsWithin(tolerance, expected);
}
