#pragma once
#include "Platform/Physics/Bullet/Solving/SolverRow.h"
#include <vector>

class btManifoldPoint;

namespace PhysicsKit {

/// A row of a joint or a wheel.
struct JointRow {
    SolverRow row;
    float minImpulse, maxImpulse;

    bool Set(float impulse, SolverBody* bodies) {
        return row.SetImpulse(btClamped(impulse, minImpulse, maxImpulse), bodies);
    }
};

/// A point where shape A of a pair pushes shape B away.
struct ContactRows {
    SolverRow normal;
    SolverRow sideways[2];
    float friction[2]; // along each of them
    float distance;    // below 0 in an overlap
    float bounceSpeed; // at which it leaves again; 0 after a soft impact
    btManifoldPoint* point;

    // Whether that changed speeds, as for a row.
    bool SetNormal(float impulse, SolverBody* bodies) { return normal.SetImpulse(std::max(impulse, 0.0f), bodies); }
    /// Both directions together, within the ellipse that the two coefficients and the load span.
    bool SetFriction(float first, float second, SolverBody* bodies);
    bool HasGrip() const; // it is well within it, and doesn't slide
};

/// Bodies that act on each other, and all that acts between them.
struct SolverIsland {
    std::vector<SolverBody> bodies;
    std::vector<JointRow> joints;
    std::vector<ContactRows> contacts;

    /// One iteration of projected Gauss-Seidel: each row in turn gets the impulse that it wants, within its limits.
    /// False once that changes nothing.
    bool Sweep();
};

} // namespace PhysicsKit
