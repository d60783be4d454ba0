#include "Runtime/Meshes/Compression/CompressedAnimationCurve.h"
#include "Runtime/Math/FloatToInt.h"

static constexpr int kTicksPerSecond = 100;
static constexpr double kSecondsPerTick = 0.01;
static constexpr int kSlopeBits = 6;
static constexpr size_t kFloatsPerSlope = 4;

void CompressedAnimationCurve::CompressQuatCurve(std::string_view curvePath, const QuaternionCurve& curve) {
    const QuaternionCurve::Keys& keys = curve.GetKeys();
    float startTime = 0;
    bool slopesMatch = true;
    for (const QuaternionCurve::Key& key : keys) {
        startTime = std::min(startTime, key.time);
        slopesMatch = slopesMatch && key.inSlope == key.outSlope;
    }

    TempVector<uint32_t> steps;
    TempVector<Quaternionf> rotations;
    uint32_t previousTick = 0;
    for (const QuaternionCurve::Key& key : keys) {
        const uint32_t tick = FloatToInt<uint32_t>((key.time - startTime) * kTicksPerSecond);
        steps.push_back(tick - std::exchange(previousTick, tick));
        rotations.push_back(key.value);
    }
    times.PackInts(steps);
    values.PackQuats(rotations);

    TempVector<float> components;
    auto append = [&](const Quaternionf& q) { components.insert(components.end(), {q.x, q.y, q.z, q.w}); };
    for (const QuaternionCurve::Key& key : keys) append(key.inSlope);
    if (!slopesMatch)
        for (const QuaternionCurve::Key& key : keys) append(key.outSlope);
    slopes.PackFloats(components, kSlopeBits);

    preInfinity = curve.preInfinity;
    postInfinity = curve.postInfinity;
    path = curvePath;
}

bool CompressedAnimationCurve::IsConsistent() const {
    const size_t inSlopeCount = kFloatsPerSlope * values.itemCount;
    return times.IsComplete() && values.IsComplete() && slopes.IsComplete() && times.itemCount == values.itemCount &&
           (slopes.itemCount == inSlopeCount || slopes.itemCount == 2 * inSlopeCount);
}

static Quaternionf UnpackSlope(const PackedFloatVector& slopes, size_t index) {
    float q[kFloatsPerSlope] = {};
    if ((index + 1) * kFloatsPerSlope <= slopes.itemCount) slopes.UnpackFloats(q, index * kFloatsPerSlope);
    return {q[0], q[1], q[2], q[3]};
}

void CompressedAnimationCurve::DecompressQuatCurve(std::string& curvePath, QuaternionCurve& curve) const {
    const size_t count = values.IsComplete() ? std::min(times.itemCount, values.itemCount) : 0;
    TempVector<uint32_t> steps(count);
    TempVector<Quaternionf> rotations(count);
    times.UnpackInts(steps);
    values.UnpackQuats(rotations);
    const bool hasOutSlopes = slopes.itemCount == 2 * kFloatsPerSlope * values.itemCount;

    QuaternionCurve::Keys& keys = curve.ChangeKeys();
    keys.resize(count);
    uint32_t tick = 0;
    for (size_t i = 0; i < count; ++i) {
        tick += steps[i];
        keys[i].time = float(tick * kSecondsPerTick);
        keys[i].value = rotations[i];
        keys[i].inSlope = UnpackSlope(slopes, i);
        keys[i].outSlope = hasOutSlopes ? UnpackSlope(slopes, values.itemCount + i) : keys[i].inSlope;
    }
    curve.preInfinity = preInfinity;
    curve.postInfinity = postInfinity;
    curvePath = path;
}
