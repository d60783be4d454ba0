#pragma once
#include "Runtime/Math/AnimationCurve.h"
#include <vector>

// Curves from times and values alone, for clips of either kind. T is float, Vector3f or Quaternionf; times are in
// seconds, and ascend:
//     KeyedCurve<float> flap = LoopingCurve<float>({{0, -20}, {0.3f, 35}, {0.8f, -20}});
// Rotations take the short way from key to key.

template <class T> struct TimedValue {
    float time;
    T value;
};
template <class T> using TimedValues = std::vector<TimedValue<T>>;

template <class T> KeyedCurve<T> SteppedCurve(const TimedValues<T>& keys); // each value holds until the next
template <class T> KeyedCurve<T> LinearCurve(const TimedValues<T>& keys);

// Catmull-Rom, but at rest where two keys in a row have the same value.
template <class T> KeyedCurve<T> SmoothCurve(const TimedValues<T>& keys);  // at rest at both ends
template <class T> KeyedCurve<T> LoopingCurve(const TimedValues<T>& keys); // smooth across the loop

template <class T> KeyedCurve<T> ConstantCurve(const T& value) { return LinearCurve<T>({{0, value}}); }
