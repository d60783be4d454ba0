#pragma once
#include "Platform/Physics/Pose.h"

namespace PhysicsKit {

/// How the values of two touching materials become one. If their modes differ, the later one in this list applies.
enum class CombineMode : int { Average, Minimum, Multiply, Maximum };

struct MaterialDesc {
    float dynamicFriction = 0;
    float staticFriction = 0;
    float restitution = 0; // 0 to 1
    CombineMode frictionCombine = CombineMode::Average;
    CombineMode restitutionCombine = CombineMode::Average;

    /// A unit vector in the shape's space, along which friction has the two values below. Zero for uniform friction.
    Vec3 anisotropyDirection;
    float dynamicFrictionV = 0;
    float staticFrictionV = 0;

    bool disableFriction = false; // no friction, whatever the other material has
};

/// The index of a material that every scene has. It also stands in for materials that were released.
constexpr int kDefaultMaterial = 0;

} // namespace PhysicsKit
