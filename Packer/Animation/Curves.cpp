/*
 * Turns times and values into keyed curves and works out their slopes. MakeCurve first lays down
 * all the keys and only then lets a callback set the slopes, so a callback can look at the
 * neighbours on both sides. LoopingCurve starts from the result of SmoothCurve and replaces only
 * the slopes at the two ends.
 */
#include "Packer/Animation/Curves.h"
#include <algorithm>
#include <cassert>

/// Makes a curve through the values; setSlopes(keys, i) sets the slopes at each key.
template <class T, class SetSlopes> static KeyedCurve<T> MakeCurve(const TimedValues<T>& values, SetSlopes setSlopes) {
    assert(std::ranges::is_sorted(values, {}, &TimedValue<T>::time));
    KeyedCurve<T> curve;
    auto& keys = curve.ChangeKeys();
    for (const auto& [time, value] : values) {
        bool takesLongWay = false;
        // A quaternion and its negation are the same rotation. The comparison is with the key as
        // stored, perhaps already negated, so one flip carries on through the keys that follow.
        if constexpr (std::is_same_v<T, Quaternionf>) takesLongWay = !keys.empty() && Dot(keys.back().value, value) < 0;
        keys.push_back({.time = time, .value = value * (takesLongWay ? -1.f : 1.f)});
    }
    for (size_t i = 0; i < keys.size(); ++i) setSlopes(keys, i);
    return curve;
}

template <class T> static T SlopeBetween(const CurveKey<T>& from, const CurveKey<T>& to) {
    // Two keys at the same time give a slope of 0 rather than a division by zero.
    return (to.value - from.value) * (to.time > from.time ? 1 / (to.time - from.time) : 0);
}

template <class T> KeyedCurve<T> SteppedCurve(const TimedValues<T>& values) {
    return MakeCurve(values, [](auto& keys, size_t i) {
        constexpr float kStep = std::numeric_limits<float>::infinity();
        if constexpr (std::is_same_v<T, float>)
            keys[i].outSlope = kStep;
        else
            keys[i].outSlope = T::Build([&](auto) { return kStep; });
    });
}

template <class T> KeyedCurve<T> LinearCurve(const TimedValues<T>& values) {
    return MakeCurve(values, [](auto& keys, size_t i) {
        if (i > 0) keys[i - 1].outSlope = keys[i].inSlope = SlopeBetween(keys[i - 1], keys[i]);
    });
}

template <class T> KeyedCurve<T> SmoothCurve(const TimedValues<T>& values) {
    return MakeCurve(values, [](auto& keys, size_t i) {
        if (i == 0 || i + 1 == keys.size()) return;
        // A lift that waits would otherwise swing past its floor.
        const bool waits = keys[i].value == keys[i - 1].value || keys[i].value == keys[i + 1].value;
        // Values 0, 1 and 3 at 0, 1 and 2 seconds give the middle key (3 - 0) / (2 - 0) = 1.5.
        if (!waits) keys[i].inSlope = keys[i].outSlope = SlopeBetween(keys[i - 1], keys[i + 1]);
    });
}

template <class T> KeyedCurve<T> LoopingCurve(const TimedValues<T>& values) {
    KeyedCurve<T> curve = SmoothCurve(values);
    auto& keys = curve.ChangeKeys();
    if (keys.size() < 2) return curve;

    CurveKey<T>&first = keys.front(), &last = keys.back();
    const bool waitsAtAnEnd = first.value == keys[1].value || last.value == keys[keys.size() - 2].value;
    if (waitsAtAnEnd) return curve;
    float side = 1; // after a whole turn, the last quaternion is the negated first one
    if constexpr (std::is_same_v<T, Quaternionf>) side = Dot(first.value, last.value) < 0 ? -1 : 1;
    // For -20, 35 and -20 at 0, 0.3 and 0.8 seconds, the outer slopes are 183.3 and -110, so both
    // ends get 36.7.
    const T slope = (SlopeBetween(first, keys[1]) + SlopeBetween(keys[keys.size() - 2], last) * side) * 0.5f;
    first.inSlope = first.outSlope = slope;
    last.inSlope = last.outSlope = slope * side;
    return curve;
}

#define INSTANTIATE_CURVES(T)                                                                                          \
    template KeyedCurve<T> SteppedCurve(const TimedValues<T>&);                                                        \
    template KeyedCurve<T> LinearCurve(const TimedValues<T>&);                                                         \
    template KeyedCurve<T> SmoothCurve(const TimedValues<T>&);                                                         \
    template KeyedCurve<T> LoopingCurve(const TimedValues<T>&);
// The templates are defined here and not in the header, so a further type needs its own line.
INSTANTIATE_CURVES(float)
INSTANTIATE_CURVES(Vector3f)
INSTANTIATE_CURVES(Quaternionf)
