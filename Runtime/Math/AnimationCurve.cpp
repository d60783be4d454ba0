#include "Runtime/Math/AnimationCurve.h"
#include <algorithm>

namespace {
/// Runs f(component number, component of a, component of b) for each component and makes a value of the results.
template <class T> T Combine(const T& a, const T& b, auto f) {
    int i = 0;
    if constexpr (FloatVector<T>)
        return T::Build([&](auto field) { return f(i++, a.*field, b.*field); });
    else
        return f(i, a, b);
}

/// A bit for each component that holds the left key's value instead of interpolating. A rotation steps as a whole.
template <class T> unsigned GetSteps(const CurveKey<T>& left, const CurveKey<T>& right) {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    unsigned steps = 0;
    Combine(left.outSlope, right.inSlope, [&](int i, float out, float in) {
        steps |= unsigned(out == infinity || in == infinity) << i;
        return 0.f;
    });
    return steps && std::is_same_v<T, Quaternionf> ? 15 : steps;
}
template <class T> T Replace(const T& value, unsigned components, const T& by) {
    return Combine(value, by, [=](int i, float a, float b) { return components >> i & 1 ? b : a; });
}

float Repeat(float time, float length) {
    return length > 0 && std::isfinite(time) ? time - length * std::floor(time / length) : 0;
}
} // namespace

template <class T> int KeyedCurve<T>::AddKey(const Key& key) {
    Keys& keys = ChangeKeys();
    auto at = std::lower_bound(keys.begin(), keys.end(), key.time, [](const Key& k, float t) { return k.time < t; });
    if (at != keys.end() && at->time == key.time) return -1;
    at = keys.insert(at, key);
    return int(at - keys.begin());
}

template <class T> std::pair<float, float> KeyedCurve<T>::GetRange() const {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    if (m_Keys.empty()) return {infinity, -infinity};
    return {m_Keys.front().time, m_Keys.back().time};
}

template <class T> T KeyedCurve<T>::EvaluateAnew(float time) {
    if (m_Keys.size() < 2) return m_Keys.empty() ? T() * 0 : m_Keys[0].value;
    auto [first, last] = GetRange();
    float wrapped = time;
    if (time < first || time >= last) {
        CurveWrap wrap = time < first ? preInfinity : postInfinity;
        if (wrap == CurveWrap::Clamp) return Hold(m_Cache, time);
        if (wrap != CurveWrap::Repeat || std::isinf(time)) return EvaluateWithoutCache(time);
        wrapped = first + Repeat(time - first, last - first);
    }
    auto [left, right] = FindIndexForSampling(m_Cache, wrapped);
    // The cached segment is moved to this repetition, so that later times hit the cache.
    CalculateCacheData(m_Cache, left, right, time - wrapped);
    return m_Cache.Evaluate(time);
}

template <class T> T KeyedCurve<T>::EvaluateClampAnew(float time) {
    if (m_Keys.empty()) return T() * 0;
    auto [first, last] = GetRange();
    if (time < first || time > last) return Hold(m_ClampCache, time);
    auto [left, right] = FindIndexForSampling(m_ClampCache, time);
    CalculateCacheData(m_ClampCache, left, right, 0);
    return m_ClampCache.Evaluate(time);
}

template <class T> T KeyedCurve<T>::Hold(Cache& cache, float time) const {
    auto [first, last] = GetRange();
    if (time < first) {
        cache.start = std::max(time - 1000, std::numeric_limits<float>::lowest());
        cache.end = first;
    } else {
        cache.start = last;
        cache.end = std::numeric_limits<float>::infinity();
    }
    cache.coefficients[0] = cache.coefficients[1] = cache.coefficients[2] = T() * 0;
    return cache.coefficients[3] = (time < first ? m_Keys.front() : m_Keys.back()).value;
}

template <class T> T KeyedCurve<T>::EvaluateWithoutCache(float time) const {
    if (m_Keys.empty()) return T() * 0;
    time = WrapTime(time);
    auto [l, r] = FindIndexForSampling(m_Cache, time);
    const Key &left = m_Keys[l], &right = m_Keys[r];
    float length = right.time - left.time;
    if (length == 0) return left.value;
    float s = (time - left.time) / length, s2 = s * s, s3 = s2 * s;
    T value = left.value * (2 * s3 - 3 * s2 + 1) + left.outSlope * length * (s3 - 2 * s2 + s) +
              right.inSlope * length * (s3 - s2) + right.value * (3 * s2 - 2 * s3);
    return Replace(value, GetSteps(left, right), left.value);
}

template <class T> float KeyedCurve<T>::WrapTime(float time) const {
    auto [first, last] = GetRange();
    if (time >= first && time <= last) return time;
    float length = last - first;
    switch (time < first ? preInfinity : postInfinity) {
    case CurveWrap::Clamp: return time < first ? first : last;
    case CurveWrap::Repeat: return first + Repeat(time - first, length);
    default: return first + length - std::abs(Repeat(time - first, 2 * length) - length);
    }
}

template <class T> std::pair<int, int> KeyedCurve<T>::FindIndexForSampling(const Cache& cache, float time) const {
    int count = int(m_Keys.size()), hint = cache.index;
    auto segment = [count](int left) { return std::pair(left, std::min(left + 1, count - 1)); };
    if (hint < count) { // time usually moves on slowly, so search around the last segment first
        if (m_Keys[hint].time < time) {
            for (int i = hint + 1; i <= hint + 3 && i < count; ++i)
                if (m_Keys[i].time > time) return segment(i - 1);
        } else
            for (int i = hint; i >= hint - 2 && i >= 0; --i)
                if (m_Keys[i].time <= time) return segment(i);
    }
    auto after = std::upper_bound(m_Keys.begin(), m_Keys.end(), time, [](float t, const Key& k) { return t < k.time; });
    return segment(std::max(int(after - m_Keys.begin()) - 1, 0));
}

template <class T> void KeyedCurve<T>::CalculateCacheData(Cache& cache, int l, int r, float timeOffset) const {
    const Key &left = m_Keys[l], &right = m_Keys[r];
    cache.index = l;
    cache.start = left.time + timeOffset;
    cache.end = right.time + timeOffset;
    float dx = std::max(right.time - left.time, 0.0001f);
    T dy = right.value - left.value, m1 = left.outSlope * dx, m2 = right.inSlope * dx, zero = T() * 0;
    T* c = cache.coefficients;
    c[0] = (m1 + m2 - dy - dy) / (dx * dx) / dx;
    c[1] = (dy + 2 * dy - m1 - m1 - m2) / (dx * dx);
    c[2] = left.outSlope;
    c[3] = left.value;
    if (unsigned steps = GetSteps(left, right))
        for (int i = 0; i < 3; ++i) c[i] = Replace(c[i], steps, zero);
}

template class KeyedCurve<float>;
template class KeyedCurve<Vector3f>;
template class KeyedCurve<Quaternionf>;

void ScaleCurveTime(AnimationCurve& curve, float factor) {
    for (Keyframe& key : curve.ChangeKeys()) {
        key.time *= factor;
        key.inSlope /= factor;
        key.outSlope /= factor;
    }
}
