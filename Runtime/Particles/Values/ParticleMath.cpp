#include "Runtime/Particles/Values/ParticleMath.h"
#include "Runtime/Math/Simd.h"

using namespace Simd;

// Four vectors fill three registers: xyzx yzxy zxyz.
static constexpr size_t kBlock = 4, kRegisters = 3;

static float* AsFloats(Vector3f* vectors) { return reinterpret_cast<float*>(vectors); }
static const float* AsFloats(const Vector3f* vectors) { return reinterpret_cast<const float*>(vectors); }

void AddToEachVector(std::span<Vector3f> vectors, const Vector3f& addend) {
    const auto [x, y, z] = addend;
    size_t i = 0;
    for (; i + kBlock <= vectors.size(); i += kBlock) {
        float* block = AsFloats(&vectors[i]);
        Store(block, Load(block) + Float4{x, y, z, x});
        Store(block + 4, Load(block + 4) + Float4{y, z, x, y});
        Store(block + 8, Load(block + 8) + Float4{z, x, y, z});
    }
    for (; i < vectors.size(); ++i) vectors[i] += addend;
}

void AdvancePositions(std::span<Vector3f> positions, const Vector3f* velocities, const Vector3f* animatedVelocities,
                      float dt) {
    float* position = AsFloats(positions.data());
    const float *velocity = AsFloats(velocities), *animated = AsFloats(animatedVelocities);
    const size_t count = 3 * positions.size();
    size_t i = 0;
    for (; i + 4 <= count; i += 4)
        Store(position + i, Load(position + i) + (Load(velocity + i) + Load(animated + i)) * dt);
    for (; i < count; ++i) position[i] += (velocity[i] + animated[i]) * dt;
}

static Float4 Lower(Float4 candidate, Float4 best) { return candidate < best ? candidate : best; }
static Float4 Higher(Float4 candidate, Float4 best) { return candidate > best ? candidate : best; }

bool ShortenLifetimes(std::span<float> lifetimes, float dt) {
    Float4 least = {};
    size_t i = 0;
    for (; i + 4 <= lifetimes.size(); i += 4) {
        const Float4 left = Load(&lifetimes[i]) - dt;
        Store(&lifetimes[i], left);
        least = Lower(left, least);
    }
    bool anyEnded = least[0] < 0 || least[1] < 0 || least[2] < 0 || least[3] < 0;
    for (; i < lifetimes.size(); ++i) {
        lifetimes[i] -= dt;
        anyEnded |= lifetimes[i] < 0;
    }
    return anyEnded;
}

MinMaxAABB GetBoxAroundPoints(std::span<const Vector3f> points) {
    const Float4 infinity = Float4{} + MinMaxAABB::kInfinity;
    Float4 low[kRegisters] = {infinity, infinity, infinity}, high[kRegisters] = {-infinity, -infinity, -infinity};
    size_t i = 0;
    for (; i + kBlock <= points.size(); i += kBlock) {
        const float* block = AsFloats(&points[i]);
#pragma GCC unroll 3
        for (size_t k = 0; k < kRegisters; ++k) {
            low[k] = Lower(Load(block + 4 * k), low[k]);
            high[k] = Higher(Load(block + 4 * k), high[k]);
        }
    }
    MinMaxAABB box;
    for (int lane = 0; lane < int(4 * kRegisters); ++lane) {
        box.min[lane % 3] = std::min(box.min[lane % 3], low[lane / 4][lane % 4]);
        box.max[lane % 3] = std::max(box.max[lane % 3], high[lane / 4][lane % 4]);
    }
    for (; i < points.size(); ++i) box.Encapsulate(points[i]);
    return box;
}
