#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/MetaFlags.h"
#include "Runtime/Math/Quaternion.h"
#include <limits>
#include <utility>

/// A key of an animation curve. A slope of +infinity on either side of a segment makes it a step, which holds the left
/// key's value.
template <class T> struct CurveKey {
    static constexpr const char* kTypeName = "Keyframe";
    float time = 0;
    T value = T() * 0, inSlope = T() * 0, outSlope = T() * 0;

    bool operator==(const CurveKey&) const = default;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(time, "time");
        t.Transfer(value, "value");
        t.Transfer(inSlope, "inSlope");
        t.Transfer(outSlope, "outSlope");
    }
};

enum class CurveWrap : int32_t { PingPong, Repeat, Clamp };

/// A smooth curve through keys: a cubic Hermite spline. Evaluating caches the segment, so that the next time nearby
/// costs one polynomial. Only one thread at a time may therefore evaluate a curve, except with EvaluateWithoutCache.
template <class T> class KeyedCurve {
public:
    static constexpr const char* kTypeName = "AnimationCurve";
    using Key = CurveKey<T>;
    using Keys = Vector<Key, MemLabel::DynamicArray>;

    /// A segment as a cubic of the time since its start.
    struct Cache {
        int32_t index = 0; // the left key's index
        float start = std::numeric_limits<float>::infinity(), end = 0;
        T coefficients[4] = {};

        bool Covers(float time) const { return start <= time && time < end; }
        T Evaluate(float time) const {
            float t = time - start;
            const T* c = coefficients;
            return c[3] + t * (c[2] + t * (c[1] + t * c[0]));
        }
    };

    CurveWrap preInfinity = CurveWrap::Clamp;  // before the first key
    CurveWrap postInfinity = CurveWrap::Clamp; // from the last key on

    const Keys& GetKeys() const { return m_Keys; }
    Keys& ChangeKeys() { // the caller keeps them in ascending order of time
        InvalidateCache();
        return m_Keys;
    }
    int AddKey(const Key& key);               // the new key's index, or -1 if there is a key at that time
    std::pair<float, float> GetRange() const; // first and last time; (infinity, -infinity) without keys

    T Evaluate(float time) {
        if (m_Cache.Covers(time)) [[likely]]
            return m_Cache.Evaluate(time);
        return EvaluateAnew(time);
    }
    T EvaluateClamp(float time) { // ignores the wrap modes
        if (m_ClampCache.Covers(time)) [[likely]]
            return m_ClampCache.Evaluate(time);
        return EvaluateClampAnew(time);
    }
    T EvaluateWithoutCache(float time) const;
    /// Fills the cache with the cubic between two keys, moved by an offset in time.
    void CalculateCacheData(Cache& cache, int left, int right, float timeOffset) const;
    void InvalidateCache() { m_Cache = m_ClampCache = Cache(); }

    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(m_Keys, "m_Curve", kHiddenField);
        t.Transfer(preInfinity, "m_PreInfinity", kHiddenField);
        t.Transfer(postInfinity, "m_PostInfinity", kHiddenField);
        if (t.IsReading()) InvalidateCache();
    }

private:
    T EvaluateAnew(float time);
    T EvaluateClampAnew(float time);
    T Hold(Cache& cache, float time) const; // returns and caches the first or last value
    float WrapTime(float time) const;
    std::pair<int, int> FindIndexForSampling(const Cache& cache, float time) const;

    Cache m_Cache, m_ClampCache;
    Keys m_Keys;
};

using Keyframe = CurveKey<float>;
using AnimationCurve = KeyedCurve<float>;
using Vector3Curve = KeyedCurve<Vector3f>;
using QuaternionCurve = KeyedCurve<Quaternionf>; // its results are not normalised

extern template class KeyedCurve<float>;
extern template class KeyedCurve<Vector3f>;
extern template class KeyedCurve<Quaternionf>;

/// Makes the curve last `factor` times as long.
void ScaleCurveTime(AnimationCurve& curve, float factor);
