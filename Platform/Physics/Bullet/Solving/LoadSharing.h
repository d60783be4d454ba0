#pragma once
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"

namespace PhysicsKit {

/// Spreads the load of bodies that can't tilt evenly over the points that bear it. Each point could bear all of it, so
/// the iterations would leave it to the first one, round which a sliding crate would swing.
class LoadSharing {
public:
    void Apply(SolverIsland& island); // before the first solution

private:
    std::vector<ContactRows*> m_Points; // a buffer, kept so that a steady step allocates nothing
};

} // namespace PhysicsKit
