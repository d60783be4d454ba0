#pragma once
#include "Runtime/Solver2D/Base/Matrices.h"
#include "Runtime/Solver2D/Dynamics/TimeStep.h"

// What joints and contacts do to two bodies, row by row.

namespace Solver2D {

/// One row of a Jacobian: a direction of motion of body B relative to body A. Read backwards, it is an impulse along
/// that direction, so rows scale and add like impulses.
struct Row {
    Vec2 linear;
    float angularA = 0, angularB = 0;

    static Row Along(Vec2 axis, Vec2 armA, Vec2 armB) { return {axis, Cross(armA, axis), Cross(armB, axis)}; }
    static constexpr Row Turning() { return {{}, 1, 1}; }

    Row operator*(float factor) const { return {linear * factor, angularA * factor, angularB * factor}; }
    Row operator+(const Row& other) const {
        return {linear + other.linear, angularA + other.angularA, angularB + other.angularB};
    }
};

/// The lever arms of a joint's two anchors, for the bodies' present positions.
struct Arms {
    Vec2 a, b;   // from each centre of mass to its anchor
    Vec2 offset; // from anchor A to anchor B

    Row Along(Vec2 axis) const { return Row::Along(axis, a, b); }
    Row AlongAxisOfA(Vec2 axis) const { return Row::Along(axis, a + offset, b); } // the axis turns with body A
};

/// The two bodies of a constraint while their island is solved.
struct BodyPair {
    SolverBody a, b;

    Arms GetArms(const SolverData& data, Vec2 localAnchorA, Vec2 localAnchorB) const {
        const Position &positionA = data.positions[a.index], &positionB = data.positions[b.index];
        const Vec2 armA = a.GetArm(positionA, localAnchorA), armB = b.GetArm(positionB, localAnchorB);
        return {armA, armB, (positionB.c - positionA.c) + (armB - armA)};
    }
    Rot GetRotationOfA(const SolverData& data) const { return a.GetRotation(data.positions[a.index]); }
    float GetAngle(const SolverData& data) const {
        return float(b.GetAngle(data.positions[b.index]) - a.GetAngle(data.positions[a.index]));
    }

    float GetSpeed(const SolverData& data, const Row& row) const {
        const Velocity ofA = a.GetVelocity(data.velocities), ofB = b.GetVelocity(data.velocities);
        return Dot(row.linear, ofB.v - ofA.v) + row.angularB * ofB.w - row.angularA * ofA.w;
    }
    Vec2 GetVelocity(const SolverData& data, const Arms& arms) const {
        return b.GetVelocity(data.velocities).At(arms.b) - a.GetVelocity(data.velocities).At(arms.a);
    }

    /// An entry of K, the inverse effective mass: the speed along one row that a unit impulse along the other causes.
    float GetResponse(const Row& one, const Row& other) const {
        return (a.invMass + b.invMass) * Dot(one.linear, other.linear) + a.invI * one.angularA * other.angularA +
               b.invI * one.angularB * other.angularB;
    }
    Mat33 GetResponse(const Row& x, const Row& y, const Row& z) const {
        const float xy = GetResponse(x, y), xz = GetResponse(x, z), yz = GetResponse(y, z);
        return {{GetResponse(x, x), xy, xz}, {xy, GetResponse(y, y), yz}, {xz, yz, GetResponse(z, z)}};
    }
    /// K for three rows: the anchors' offset in x and in y, and the relative angle.
    Mat33 GetResponse(const Arms& arms) const {
        return GetResponse(arms.Along({1, 0}), arms.Along({0, 1}), Row::Turning());
    }
    float GetMass(const Row& row) const { return InverseOrZero(GetResponse(row, row)); }
    bool CanTurn() const { return a.invI + b.invI > 0; }

    void Push(const SolverData& data, const Row& impulse) const { Apply(data.velocities, impulse); }
    void Shift(const SolverData& data, const Row& impulse) const { Apply(data.positions, impulse); }

private:
    void Apply(auto* states, const Row& impulse) const {
        a.Apply(states[a.index], -impulse.linear, -impulse.angularA);
        b.Apply(states[b.index], impulse.linear, impulse.angularB);
    }
};

} // namespace Solver2D
