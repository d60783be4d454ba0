#pragma once
#include "Runtime/Solver2D/Base/Geometry.h"

namespace Solver2D {

struct TimeStep {
    float dt = 0;
    float inv_dt = 0;  // 0 if dt is 0
    float dtRatio = 1; // dt / the previous step's dt
    int velocityIterations = 0, positionIterations = 0;
    bool warmStarting = true;

    /// Converts the previous step's impulses to this step's length. 0 without warm starting.
    float GetWarmStartScale() const { return warmStarting ? dtRatio : 0; }
};

struct Position {
    Vec2 c; // the centre of mass
    float a;
};

struct Velocity {
    Vec2 v;
    float w;

    Vec2 At(Vec2 arm) const { return v + Cross(w, arm); }
};

/// What a constraint knows of one of its bodies while an island is solved.
struct SolverBody {
    int index = 0; // into the island's positions and velocities
    float invMass = 0, invI = 0;
    Vec2 localCenter;

    void Apply(Velocity& velocity, Vec2 linear, float angular) const {
        velocity.v += invMass * linear;
        velocity.w += invI * angular;
    }
    /// Position correction moves a body as an impulse would change its velocity.
    void Apply(Position& position, Vec2 linear, float angular) const {
        position.c += invMass * linear;
        position.a += invI * angular;
    }
    Transform GetTransform(const Position& position) const {
        return Transform::FromCenter(position.c, Rot(position.a), localCenter);
    }
    /// From the centre of mass to a point of the body, in the world.
    Vec2 GetArm(const Position& position, Vec2 localPoint) const {
        return Rot(position.a).Apply(localPoint - localCenter);
    }
};

/// Constraints read and write the state of bodies only through this.
struct SolverData {
    const TimeStep& step;
    const Tuning& tuning;
    Position* positions;
    Velocity* velocities;
};

} // namespace Solver2D
