#include "Runtime/Kinetra/Clips/AnimationSetClip.h"
#include "Runtime/Math/FloatToInt.h"

namespace kinetra {

template <class T, class Read> static void ReadBound(const int16_t* curveIndices, std::span<T> defaults,
                                                     std::span<T> values, std::span<bool> flags, Read read) {
    for (size_t i = 0; i < values.size(); ++i) {
        const int curve = curveIndices[i];
        flags[i] = curve >= 0;
        values[i] = curve >= 0 ? read(curve) : defaults[i];
    }
}

static void ReadRemappedInts(const ValueArray& defaults, const float* curves, const ClipBindings& bindings,
                             int64_t stride, ValueArray& values, ValueArrayMask& mask) {
    const int64_t lastOffset = int64_t(bindings.intRemap.size()) - int64_t(sizeof(int32_t));
    for (uint32_t i = 0; i < values.m_IntCount; ++i) {
        const int curve = bindings.intIndices[i];
        const int64_t offset = curve >= 0 ? FloatToInt(curves[curve]) * stride : -1;
        mask.m_IntValues[i] = offset >= 0 && offset <= lastOffset;
        if (mask.m_IntValues[i])
            memcpy(&values.m_IntValues[i], &bindings.intRemap[offset], sizeof(int32_t));
        else
            values.m_IntValues[i] = defaults.m_IntValues[i];
    }
}

void ValuesFromClip(const ValueArray& defaults, const float* curves, const ClipBindings& bindings,
                    int32_t intCurveStride, ValueArray& values, ValueArrayMask& mask) {
    const float* c = curves;
    ReadBound(bindings.positionIndices, defaults.Positions(), values.Positions(), mask.Positions(), [c](int k) {
        return float4{c[k], c[k + 1], c[k + 2], 0};
    });
    ReadBound(bindings.quaternionIndices, defaults.Quaternions(), values.Quaternions(), mask.Quaternions(),
              [c](int k) { return fromLanes(Simd::Load(c + k)); });
    ReadBound(bindings.scaleIndices, defaults.Scales(), values.Scales(), mask.Scales(), [c](int k) {
        return float4{c[k], c[k + 1], c[k + 2], 1};
    });
    ReadBound(bindings.floatIndices, defaults.Floats(), values.Floats(), mask.Floats(), [c](int k) { return c[k]; });
    ReadRemappedInts(defaults, curves, bindings, intCurveStride, values, mask);
}

void DeltasFromClip(const ClipMuscleConstant& clip, const ClipBindings& bindings, const ValueArrayMask& mask,
                    ValueArray& start, ValueArray& stop) {
    const ValueDelta* deltas = clip.m_ValueArrayDelta.data();
    const auto readVectors = [deltas](const int16_t* curveIndices, int lanes, std::span<bool> flags,
                                      std::span<float4> starts, std::span<float4> stops) {
        for (size_t i = 0; i < flags.size(); ++i) {
            if (!flags[i]) continue;
            const ValueDelta* d = deltas + curveIndices[i];
            const ValueDelta w = lanes == 4 ? d[3] : ValueDelta();
            starts[i] = {d[0].m_Start, d[1].m_Start, d[2].m_Start, w.m_Start};
            stops[i] = {d[0].m_Stop, d[1].m_Stop, d[2].m_Stop, w.m_Stop};
        }
    };
    readVectors(bindings.positionIndices, 3, mask.Positions(), start.Positions(), stop.Positions());
    readVectors(bindings.quaternionIndices, 4, mask.Quaternions(), start.Quaternions(), stop.Quaternions());
    readVectors(bindings.scaleIndices, 3, mask.Scales(), start.Scales(), stop.Scales());

    for (uint32_t i = 0; i < mask.m_FloatCount; ++i) {
        if (!mask.m_FloatValues[i]) continue;
        start.m_FloatValues[i] = deltas[bindings.floatIndices[i]].m_Start;
        stop.m_FloatValues[i] = deltas[bindings.floatIndices[i]].m_Stop;
    }
}

} // namespace kinetra
