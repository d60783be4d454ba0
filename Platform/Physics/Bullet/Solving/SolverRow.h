#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

namespace PhysicsKit {

struct Jacobian;

/// A vector in one SIMD register. The fourth lane is 0.
using Lanes = float __attribute__((vector_size(16)));

inline Lanes ToLanes(const btVector3& v) { return Lanes{v.x(), v.y(), v.z(), 0}; }
inline btVector3 FromLanes(const Lanes& v) { return {v[0], v[1], v[2]}; }
inline float Sum(const Lanes& v) { return (v[0] + v[1]) + v[2]; }

/// Velocities and mass of a body while its island is solved, in world space. For an immovable one, the inverse mass and
/// both tensors are 0.
struct SolverBody {
    Lanes velocity{}; // of the centre of mass, in m/s
    Lanes spin{};     // in rad/s
    bool isMovable = false;
    Lanes inverseMass{}; // in 1/kg, for each axis; 0 along frozen ones
    btMatrix3x3 inertia;
    btMatrix3x3 inverseInertia; // 0 in the rows and columns of frozen axes
};

/// Smaller changes of a row's speed are rounding, in m/s or rad/s. If it is too large, resting bodies creep.
constexpr float kRoundingSpeed = 1e-5f;

/// A velocity constraint along one degree of freedom, prepared for many iterations. It looks for the impulse that gives
///     speed + softness * impulse = targetSpeed
/// Speeds are in m/s or rad/s, impulses in N s or Nm s.
struct SolverRow {
    Lanes linear, angularA, angularB; // see Jacobian
    Lanes spinOfA, spinOfB;           // the spin that a unit impulse takes from A, and gives to B
    float mass = 0;                   // effective mass: the impulse that changes the speed by 1; 0 if nothing can move
    float softness = 0;               // compliance: 0 is rigid, and more gives way further
    float targetSpeed = 0;
    float impulse = 0;
    float plannedImpulse = 0; // used by the direct solver only
    int a = 0, b = 0;         // indices of the two bodies in the island

    /// Fills all that follows from the Jacobian. Needs `a`, `b` and `softness`.
    void Prepare(const Jacobian& jacobian, const SolverBody* bodies);

    float GetSpeed(const SolverBody* bodies) const {
        const SolverBody& first = bodies[a];
        const SolverBody& second = bodies[b];
        return Sum(linear * (second.velocity - first.velocity) + angularB * second.spin - angularA * first.spin);
    }
    /// The residual: how much the speed still has to change.
    float GetError(const SolverBody* bodies) const { return targetSpeed - GetSpeed(bodies) - softness * impulse; }
    /// The impulse that would satisfy the row if it had no limits.
    float GetWantedImpulse(const SolverBody* bodies) const { return impulse + GetError(bodies) * mass; }

    /// Applies the difference to the last impulse. Returns false if the speed changed by no more than rounding.
    bool SetImpulse(float newImpulse, SolverBody* bodies) {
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
