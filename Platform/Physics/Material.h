#pragma once
#include "Platform/Physics/Pose.h"

namespace PhysicsKit {

/// How the values of two materials become one. Where two modes meet, the later one in this list is used.
enum class CombineMode : int { Average, Minimum, Multiply, Maximum };

struct MaterialDesc {
    float dynamicFriction = 0;
    float staticFriction = 0;
    float restitution = 0; // 0 to 1
    CombineMode frictionCombine = CombineMode::Average;
    CombineMode restitutionCombine = CombineMode::Average;

    Vec3 anisotropyDirection; // a unit vector in the shape's space, along which the next two hold; or zero
    float dynamicFrictionV = 0;
    float staticFrictionV = 0;

    bool disableFriction = false; // whatever the other material says
};

/// Every scene has it. It also stands in for an index whose material was released.
constexpr int kDefaultMaterial = 0;

} // namespace PhysicsKit
