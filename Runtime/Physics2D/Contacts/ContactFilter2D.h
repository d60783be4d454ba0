#pragma once
#include "Runtime/Solver2D/Dynamics/Callbacks.h"

/// Which fixtures of the 2D world may touch: those of enabled colliders on layers that collide, of which one must be
/// on a dynamic body or a trigger.
class ContactFilter2D final : public Solver2D::ContactFilter {
public:
    bool ShouldCollide(const Solver2D::Fixture& a, const Solver2D::Fixture& b) override;
};
