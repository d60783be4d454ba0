#pragma once
#include "Runtime/Math/Vector3.h"

struct BuiltinShaderParamValues;

/// Light from all directions, as the nine coefficients of the spherical-harmonics bands 0 to 2. Each coefficient holds
/// red, green and blue as x, y and z. Directions are in world space and point to where the light comes from.
struct SphericalHarmonics {
    static constexpr size_t kCoefficientCount = 9;
    static constexpr const char* kTypeName = "SphericalHarmonics";
    Vector3f coefficients[kCoefficientCount];

    void AddAmbientLight(const Vector3f& color);
    /// Scaled so that a surface that faces the light receives exactly that colour.
    void AddDirectionalLight(const Vector3f& direction, const Vector3f& color);
    void AddScaled(const SphericalHarmonics& other, float weight);

    template <class Kind> void Transfer(Kind& transfer) { transfer.Transfer(coefficients, "coefficients"); }
};

/// Convolves with the cosine lobe and packs the result into "ulmar_SHAr" to "ulmar_SHC", from which a shader gets the
/// irradiance at a normal with seven dot products.
void SetSHShaderConstants(const SphericalHarmonics& sh, BuiltinShaderParamValues& values);
