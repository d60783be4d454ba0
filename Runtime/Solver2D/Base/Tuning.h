#pragma once
#include <limits>
#include <numbers>

// The solver's units are metres, kilograms, seconds and radians.

namespace Solver2D {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float radiansPerDegree = 0.017453292f;
constexpr float epsilon = std::numeric_limits<float>::epsilon();
constexpr float largestFloat = std::numeric_limits<float>::max();

constexpr float linearSlop = 0.005f; // overlap and joint error left uncorrected, so that contacts persist
constexpr float angularSlop = 2 * radiansPerDegree; // angular joint error left uncorrected
constexpr int maxPolygonVertices = 8;
constexpr int maxManifoldPoints = 2;
constexpr float aabbExtension = 0.1f; // margin of a fat box: smaller moves leave the tree alone
constexpr float aabbMultiplier = 2;   // a moved proxy's fat box reaches this many steps ahead

/// The settings that a game may change, one set for each world. Changes take effect at once.
struct Tuning {
    float polygonRadius = 0.01f;                        // the skin of polygons, edges and chains
    float velocityThreshold = 1;                        // slower impacts don't bounce
    float maxLinearCorrection = 0.2f;                   // per position iteration
    float maxAngularCorrection = 8 * radiansPerDegree;  // per position iteration
    float maxTranslation = 100;                         // per step, not per second
    float maxRotation = 9000 * radiansPerDegree;        // per step, not per second
    float baumgarte = 0.2f;                             // the share of an overlap that one position iteration removes
    float toiBaumgarte = 0.75f;                         // the share removed in a time-of-impact sub-step
    float timeToSleep = 0.5f;                           // seconds that a whole island must rest before it sleeps
    float linearSleepTolerance = 0.01f;                 // in metres per second: a slower body counts as resting
    float angularSleepTolerance = 2 * radiansPerDegree; // in radians per second

    float maxTranslationSquared() const { return maxTranslation * maxTranslation; }
    float maxRotationSquared() const { return maxRotation * maxRotation; }
};

} // namespace Solver2D
