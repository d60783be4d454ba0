#include "Runtime/Particles/Values/Cubic.h"

CubicSegment CubicSegment::BetweenKeys(const AnimationCurve& curve, size_t left) {
    AnimationCurve::Cache segment;
    curve.CalculateCacheData(segment, int(left), int(left) + 1, 0);
    const auto [a, b, c, d] = segment.coefficients;
    return {a, b, c, d};
}

void ExpandRangeByCurve(ValueRange& range, const AnimationCurve& curve) {
    const AnimationCurve::Keys& keys = curve.GetKeys();
    if (keys.empty()) return;
    range.Include(keys[0].value);
    for (size_t i = 0; i + 1 < keys.size(); ++i) {
        const CubicSegment segment = CubicSegment::BetweenKeys(curve, i);
        for (float extremum : SolveQuadratic(3 * segment.a, 2 * segment.b, segment.c))
            if (extremum >= 0 && keys[i].time + extremum < keys[i + 1].time) range.Include(segment.Evaluate(extremum));
        range.Include(keys[i + 1].value); // a stepped segment jumps to this value at its end
    }
}
