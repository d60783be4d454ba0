#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

namespace PhysicsKit {

struct Jacobian;

/// A vector in one register. Its fourth float is 0.
using Lanes = float __attribute__((vector_size(16)));

inline Lanes ToLanes(const btVector3& v) { return Lanes{v.x(), v.y(), v.z(), 0}; }
inline btVector3 FromLanes(const Lanes& v) { return {v[0], v[1], v[2]}; }
inline float Sum(const Lanes& v) { return (v[0] + v[1]) + v[2]; }

/// A body while its island is solved, in world space. One that no impulse moves has no inverse mass and inertia.
struct SolverBody {
    Lanes velocity{}; // of the centre of mass, in m/s
    Lanes spin{};     // in rad/s
    bool isMovable = false;
    Lanes inverseMass{}; // along each axis: 0 where it is frozen
    btMatrix3x3 inertia;
    btMatrix3x3 inverseInertia; // without the frozen axes
};

/// One degree of freedom between two bodies, ready for many impulses. They bring about
///     speed + softness * impulse = targetSpeed
struct SolverRow {
    int a = 0, b = 0;                 // the bodies' places in the island
    Lanes linear, angularA, angularB; // see Jacobian
    Lanes spinOfA, spinOfB;           // what a unit impulse takes from A and gives to B
    float mass = 0; // the impulse that changes the speed by 1; 0 where frozen axes leave nothing to move
    float softness = 0;
    float targetSpeed = 0;
    float impulse = 0;
    float plannedImpulse = 0; // for the direct solver

    /// After `a` and `b` are set.
    void Prepare(const Jacobian& jacobian, const SolverBody* bodies);

    float GetSpeed(const SolverBody* bodies) const {
        const SolverBody& first = bodies[a];
        const SolverBody& second = bodies[b];
        return Sum(linear * (second.velocity - first.velocity) + angularB * second.spin - angularA * first.spin);
    }
    /// The speed that is still missing.
    float GetError(const SolverBody* bodies) const { return targetSpeed - GetSpeed(bodies) - softness * impulse; }
    /// The impulse that would satisfy the row if it had no limits.
    float GetWantedImpulse(const SolverBody* bodies) const { return impulse + GetError(bodies) * mass; }

    /// Whether that changed the speed, but for rounding.
    bool SetImpulse(float newImpulse, SolverBody* bodies) {
        constexpr float kRoundingSpeed = 1e-5f; // in m/s or rad/s; with more, what stands creeps
        float change = newImpulse - impulse;
        impulse = newImpulse;
        Push(change, bodies);
        return std::abs(change) > kRoundingSpeed * mass;
    }
    void Push(float change, SolverBody* bodies) const {
        SolverBody& first = bodies[a];
        SolverBody& second = bodies[b];
        Lanes push = linear * change;
        first.velocity -= push * first.inverseMass;
        second.velocity += push * second.inverseMass;
        first.spin -= spinOfA * change;
        second.spin += spinOfB * change;
    }
};

} // namespace PhysicsKit
