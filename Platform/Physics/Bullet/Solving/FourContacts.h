#pragma once
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"

namespace PhysicsKit {

/// Four vectors, by their coordinates.
struct FourVectors {
    Lanes x, y, z;
};

/// A SolverRow of each of four contacts. The softness of contacts is 0.
struct FourRows {
    FourVectors linear, angularA, angularB, spinOfA, spinOfB;
    Lanes mass, targetSpeed, impulse;

    void SetLane(int lane, const SolverRow& row); // all but the last two
};

/// Four contacts, one in each lane of the SIMD registers. No two of them may share a body, unless it is immovable.
struct FourContacts {
    int a[4], b[4]; // see SolverRow
    FourRows normal, sideways[2];
    Lanes friction[2];

    /// Does for each of them what ContactRows::Sweep does, bit for bit.
    bool Sweep(SolverBody* bodies);
};

} // namespace PhysicsKit
