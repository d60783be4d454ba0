#pragma once
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

/// Keeps the particles of one cloth a thickness apart, or as far as they are in the mesh if that is less. Pairs are
/// found once a step, by sweep and prune along the cloth's longest side.
class SelfCollision {
public:
    void FindPairs(const Fabric& fabric, float thickness, float seconds);
    void Project(Fabric& fabric) const;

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
