#pragma once
#include "Packer/FieldValue.h"

/// Values for the stored curves and gradients of a particle system:
///
///     using namespace ParticleValues;
///     SetFields(sparks, {{"InitialModule.startSpeed", Between(4, 6)},
///                        {"SizeModule.enabled", true},
///                        {"SizeModule.curve", Line({{0, 1}, {0.8f, 1}, {1, 0}})}});
///
/// Times run from 0 to 1.
namespace ParticleValues {

struct Point {
    float time, value;
};
using Points = std::vector<Point>;

FieldValue Constant(float value);
FieldValue Between(float least, float greatest); // each particle keeps a random value
FieldValue Line(const Points& points); // linear between the points; up to three from time 0 to 1 evaluate fastest
FieldValue Between(const Points& lower, const Points& upper);

struct Shade {
    float time;
    UlmarEngine::Color color;
};
using Shades = std::vector<Shade>; // two to eight

FieldValue Solid(const UlmarEngine::Color& color);
FieldValue Between(const UlmarEngine::Color& one, const UlmarEngine::Color& other);
FieldValue Fade(const Shades& shades);

} // namespace ParticleValues
