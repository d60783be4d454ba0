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
    Vec2 c;   // the centre of mass
    double a; // a float would turn a wheel too fast or too slowly after hours
};

struct Velocity {
    Vec2 v;
    float w;

    Vec2 At(Vec2 arm) const { return v + Cross(w, arm); }
    Velocity operator+(const Velocity& other) const { return {v + other.v, w + other.w}; }
    Velocity operator-(const Velocity& other) const { return {v - other.v, w - other.w}; }
};

/// What a constraint knows of one of its bodies while an island is solved.
struct SolverBody {
    int index = 0; // into the island's positions and velocities
    float invMass = 0, invI = 0;
    Vec2 localCenter; // in the frame that local points are given in: the body's own, or that of a rider on it
    float turn = 0;   // of that frame against the body, in radians
    Velocity own{};   // of that frame as seen from the body, at its centre of mass: a foot moves on its hero

    void Apply(Velocity& velocity, Vec2 linear, float angular) const {
        velocity.v += invMass * linear;
        velocity.w += invI * angular;
    }
    /// Position correction moves a body as an impulse would change its velocity.
    void Apply(Position& position, Vec2 linear, float angular) const {
        position.c += invMass * linear;
        position.a += invI * angular;
    }
    /// The velocity of the frame, as that of a point at the body's centre of mass.
    Velocity GetVelocity(const Velocity* velocities) const { return velocities[index] + own; }
    double GetAngle(const Position& position) const { return position.a + turn; }
    Rot GetRotation(const Position& position) const { return Rot(GetAngle(position)); }
    Transform GetTransform(const Position& position) const {
        return Transform::FromCenter(position.c, GetRotation(position), localCenter);
    }
    /// From the centre of mass to a point of the body, in the world.
    Vec2 GetArm(const Position& position, Vec2 localPoint) const {
        return GetRotation(position).Apply(localPoint - localCenter);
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
