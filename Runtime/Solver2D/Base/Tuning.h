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
constexpr float angularSlop = 2 * radiansPerDegree; // the same for angles
constexpr int maxPolygonVertices = 8;
constexpr int maxManifoldPoints = 2;
constexpr float aabbExtension = 0.1f; // margin of a fat box: smaller moves leave the tree alone
constexpr float aabbMultiplier = 2;   // a fat box reaches this many steps ahead

/// What a game may change. Each world has its own, and reads it at every use.
struct Tuning {
    float polygonRadius = 0.01f;                        // the skin of polygons, edges and chains
    float velocityThreshold = 1;                        // slower impacts don't bounce
    float maxLinearCorrection = 0.2f;                   // per position iteration
    float maxAngularCorrection = 8 * radiansPerDegree;  // likewise
    float maxTranslation = 100;                         // per step, not per second
    float maxRotation = 9000 * radiansPerDegree;        // likewise
    float baumgarte = 0.2f;                             // the share of an overlap that one position iteration removes
    float toiBaumgarte = 0.75f;                         // the same in a time-of-impact sub-step
    float timeToSleep = 0.5f;                           // how long a whole island must have rested
    float linearSleepTolerance = 0.01f;                 // per second: anything slower rests
    float angularSleepTolerance = 2 * radiansPerDegree; // likewise

    float maxTranslationSquared() const { return maxTranslation * maxTranslation; }
    float maxRotationSquared() const { return maxRotation * maxRotation; }
};

} // namespace Solver2D
