#pragma once
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"

namespace PhysicsKit {

/// Four vectors, by their coordinates.
struct FourVectors {
    Lanes x, y, z;

    void SetLane(int lane, const Lanes& vector);
};

/// A SolverRow of each of four contacts. The softness of contacts is 0.
struct FourRows {
    FourVectors linear, spinOfA, spinOfB;
    Lanes mass, targetSpeed, impulse;

    void SetLane(int lane, const SolverRow& row);
};

/// Four contacts, one in each lane of the SIMD registers. No two of them may share a body, unless it is immovable.
/// Sweeps take as long as it takes to read these, so what follows from other values isn't stored.
struct FourContacts {
    int a[4], b[4]; // see SolverRow
    FourVectors armOfA, armOfB;
    FourRows normal, sideways[2];
    Lanes friction[2];

    void SetLane(int lane, const ContactRows& contact); // all but targets and impulses
    /// Does for each of them what ContactRows::Sweep does.
    bool Sweep(SolverBody* bodies);
};

} // namespace PhysicsKit
