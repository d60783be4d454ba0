#pragma once
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

/// Keeps the particles of one cloth a thickness apart, or as far as in the undeformed mesh if that is less. Pairs are
/// found once a step, by sweep and prune along the cloth's longest side.
class SelfCollision {
public:
    void FindPairs(const Fabric& fabric, float thickness, float seconds); // those that may get close within this time
    void Project(Fabric& fabric) const;                                   // in each substep

private:
    struct Interval {
        float start;
        float radius;
        uint16_t particle;
        auto operator<=>(const Interval&) const = default;
    };
    struct Pair {
        uint16_t a, b;
        float minDistance;
    };
    std::vector<Interval> m_Intervals;
    std::vector<Pair> m_Pairs;
};

} // namespace PhysicsKit
