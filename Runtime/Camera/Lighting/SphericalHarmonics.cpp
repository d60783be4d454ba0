#include "Runtime/Camera/Lighting/SphericalHarmonics.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParamValues.h"
#include <array>

namespace {
constexpr float kSqrtPi = 1.7724539f, kSqrt3 = 1.7320508f, kSqrt5 = 2.236068f, kSqrt15 = 3.8729835f;

std::array<float, SphericalHarmonics::kCoefficientCount> EvaluateBasis(const Vector3f& direction) {
    constexpr float kBand0 = 0.2820948f, kBand1 = 0.48860252f;
    constexpr float kBand2Product = 1.0925485f, kBand2Zonal = 0.9461747f, kBand2Difference = 0.54627424f;
    const auto [x, y, z] = direction;
    return {kBand0,
            -kBand1 * y,
            kBand1 * z,
            -kBand1 * x,
            kBand2Product * x * y,
            -kBand2Product * y * z,
            kBand2Zonal * (z * z - 1 / 3.f),
            -kBand2Product * x * z,
            kBand2Difference * (x * x - y * y)};
}
} // namespace

void SphericalHarmonics::AddAmbientLight(const Vector3f& color) { coefficients[0] += color * (2 * kSqrtPi); }

void SphericalHarmonics::AddDirectionalLight(const Vector3f& direction, const Vector3f& color) {
    constexpr float kNormalization = 2.9567931f; // 16 pi / 17
    const Vector3f amplitude = color * kNormalization;
    const auto basis = EvaluateBasis(direction);
    for (size_t i = 0; i < kCoefficientCount; ++i) coefficients[i] += amplitude * basis[i];
}

void SphericalHarmonics::AddScaled(const SphericalHarmonics& other, float weight) {
    for (size_t i = 0; i < kCoefficientCount; ++i) coefficients[i] += other.coefficients[i] * weight;
}

void SetSHShaderConstants(const SphericalHarmonics& sh, BuiltinShaderParamValues& values) {
    constexpr float c0 = 1 / (2 * kSqrtPi);
    constexpr float c1 = kSqrt3 / (3 * kSqrtPi);
    constexpr float c4 = kSqrt15 / (8 * kSqrtPi);
    constexpr float c6 = kSqrt5 / (16 * kSqrtPi);
    constexpr float c8 = kSqrt15 / (16 * kSqrtPi);
    for (int channel = 0; channel < 3; ++channel) {
        auto l = [&](size_t index) { return sh.coefficients[index][channel]; };
        values.vectors[BuiltinVector("ulmar_SHAr") + channel] = {-c1 * l(3), -c1 * l(1), c1 * l(2),
                                                                 c0 * l(0) - c6 * l(6)};
        values.vectors[BuiltinVector("ulmar_SHBr") + channel] = {c4 * l(4), -c4 * l(5), 3 * c6 * l(6), -c4 * l(7)};
    }
    const Vector3f last = sh.coefficients[8] * c8;
    values.vectors[BuiltinVector("ulmar_SHC")] = {last.x, last.y, last.z, 1};
}
