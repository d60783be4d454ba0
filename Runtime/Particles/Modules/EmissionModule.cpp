#include "Runtime/Particles/Modules/EmissionModule.h"
#include "Runtime/Math/FloatToInt.h"

void EmissionModule::Validate() {
    rate.ClampScalar(0);
    burstCount = std::min<uint8_t>(burstCount, kMaxBursts);
    for (int i = 0; i < burstCount; ++i) burstTimes[i] = ClampOrLowest(burstTimes[i], 0);
}

static EmissionCounts Accumulate(EmissionAccumulator& accumulator, float particles) {
    constexpr float kFewest = 1e-4f, kMost = 1e9f; // the upper limit keeps the remainder finite
    particles = ClampOrLowest(particles, 0, kMost);
    accumulator.spacing = particles >= kFewest ? 1 / particles : 1;
    const float due = particles + accumulator.remainder;
    const auto count = FloatToInt<uint32_t>(due);
    accumulator.remainder = due - float(count);
    return {count, count};
}

size_t EmissionModule::CountBurstParticles(float from, float to) const {
    size_t count = 0;
    for (int i = 0; i < burstCount; ++i)
        if (from <= burstTimes[i] && burstTimes[i] < to) count += burstCounts[i];
    return count;
}

EmissionCounts EmissionModule::CalculateEmission(EmissionAccumulator& accumulator, const Vector3f& emitterVelocity,
                                                 float from, float to, float dt, float length) const {
    const auto rateAt = [&](float time) { return ClampOrLowest(rate.Evaluate(time / length, 1), 0); };
    if (type != kPerSecond) return Accumulate(accumulator, Magnitude(emitterVelocity) * rateAt(to) * dt);

    from = std::max(from, 0.f);
    to = std::max(to, 0.f);
    if (to >= from) {
        EmissionCounts counts = Accumulate(accumulator, (to - from) * rateAt(to));
        counts.total += CountBurstParticles(from, to);
        return counts;
    }
    EmissionCounts counts = Accumulate(accumulator, to * rateAt(to) + (length - from) * rateAt(length));
    counts.total += CountBurstParticles(0, to) + CountBurstParticles(from, length + kNegligibleTime);
    return counts;
}
