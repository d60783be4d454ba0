#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

namespace PhysicsKit {

/// How scripts move two shapes against each other by their transforms, such as a lift below its load. That has no speed
/// which contacts could pass on. All is in metres, and ways are those of the first shape as seen from the second.
struct ScriptedMotion {
    // Summed up since the last step.
    float farthest = 0;               // at any place where they touch
    btVector3 liftWay = ZeroVector(); // by moving what a body may stand on
    btVector3 loadWay = ZeroVector(); // by moving a body on something immovable, such as a child of the lift

    // What counts in this step.
    float newOverlap = 0;          // the most that has come of it
    btVector3 jump = ZeroVector(); // the whole way
    btVector3 way = ZeroVector();  // the longest one among the latest steps, since scripts don't move a lift in each

    void BeginStep(bool isWheel);
    /// How far a surface with this normal was taken away in a step. What lay on it, such as a crate on a lift that a
    /// script lowers, still touches it, and may fall as fast.
    float GetRetreat(const btVector3& normal) const { return std::max(way.dot(normal), 0.0f); }
};

} // namespace PhysicsKit
