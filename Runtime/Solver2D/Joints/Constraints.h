#pragma once
#include "Runtime/Solver2D/Base/Matrices.h"
#include "Runtime/Solver2D/Dynamics/TimeStep.h"

// The building blocks of joints.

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
    Rot GetRotationOfA(const SolverData& data) const { return Rot(data.positions[a.index].a); }
    float GetAngle(const SolverData& data) const { return data.positions[b.index].a - data.positions[a.index].a; }

    float GetSpeed(const SolverData& data, const Row& row) const {
        const Velocity &ofA = data.velocities[a.index], &ofB = data.velocities[b.index];
        return Dot(row.linear, ofB.v - ofA.v) + row.angularB * ofB.w - row.angularA * ofA.w;
    }
    Vec2 GetVelocity(const SolverData& data, const Arms& arms) const {
        return data.velocities[b.index].At(arms.b) - data.velocities[a.index].At(arms.a);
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

/// Turns a rigid constraint into a damped spring that is integrated implicitly. As constructed by default it is rigid.
struct Softness {
    float gamma = 0;     // compliance: adds to the inverse mass
    float stiffness = 0; // the corrective speed per unit of error

    Softness() = default;
    Softness(float mass, float frequencyHz, float dampingRatio, float dt) {
        const float omega = 2 * pi * frequencyHz;
        const float damping = 2 * mass * dampingRatio * omega;
        const float spring = mass * omega * omega;
        gamma = InverseOrZero(dt * (damping + dt * spring));
        stiffness = dt * spring * gamma;
    }
};

/// A constraint along one row, with the impulse that it has accumulated.
struct RowConstraint {
    Row row;
    float mass = 0, gamma = 0;
    float bias = 0; // the target speed is -bias
    float impulse = 0;

    void Prepare(const BodyPair& bodies, const Row& newRow, float newBias = 0) {
        row = newRow;
        mass = bodies.GetMass(row);
        gamma = 0;
        bias = newBias;
    }
    void MakeSpring(float error, float frequencyHz, float dampingRatio, float dt) {
        const Softness softness(mass, frequencyHz, dampingRatio, dt);
        gamma = softness.gamma;
        bias = error * softness.stiffness;
        mass = InverseOrZero(InverseOrZero(mass) + gamma);
    }
    void WarmStart(const BodyPair& bodies, const SolverData& data) {
        impulse *= data.step.GetWarmStartScale();
        bodies.Push(data, row * impulse);
    }
    /// One iteration. The accumulated impulse stays between lower and upper.
    void Solve(const BodyPair& bodies, const SolverData& data, float lower = -largestFloat,
               float upper = largestFloat) {
        const float total = Clamp(impulse - mass * (bodies.GetSpeed(data, row) + bias + gamma * impulse), lower, upper);
        bodies.Push(data, row * (total - impulse));
        impulse = total;
    }
    void SolveAsMotor(const BodyPair& bodies, const SolverData& data, float maxForce) {
        Solve(bodies, data, -data.step.dt * maxForce, data.step.dt * maxForce);
    }
};

/// Drives the relative velocity of two anchors to -bias, with a limited force.
struct PointMotor {
    Arms arms;
    Mat22 mass;
    float gamma = 0;
    Vec2 bias, impulse;

    void Prepare(const BodyPair& bodies, const Arms& newArms, Vec2 newBias = {}, float newGamma = 0) {
        arms = newArms;
        bias = newBias;
        gamma = newGamma;
        Mat22 response = bodies.GetResponse(arms).GetBlock22();
        response.ex.x += gamma;
        response.ey.y += gamma;
        mass = response.GetInverse();
    }
    void WarmStart(const BodyPair& bodies, const SolverData& data) {
        impulse *= data.step.GetWarmStartScale();
        bodies.Push(data, arms.Along(impulse));
    }
    /// Updates the accumulated impulse for the anchors' relative velocity. The caller must apply the change, which it
    /// returns.
    Row Accumulate(Vec2 velocity, float maxImpulse) {
        const Vec2 before = impulse;
        impulse -= mass * (velocity + bias + gamma * impulse);
        if (SqrMagnitude(impulse) > maxImpulse * maxImpulse) impulse = maxImpulse * Normalized(impulse);
        return arms.Along(impulse - before);
    }
    void Solve(const BodyPair& bodies, const SolverData& data, float maxForce) {
        bodies.Push(data, Accumulate(bodies.GetVelocity(data, arms), data.step.dt * maxForce));
    }
};

enum class LimitState { Inactive, AtLower, AtUpper, Equal };

/// A lower and an upper bound of an angle or a translation.
struct Limit {
    float lower, upper;
    float slop; // bounds less than twice this apart count as equal

    LimitState GetState(float value) const {
        if (std::abs(upper - lower) < 2 * slop) return LimitState::Equal;
        if (value <= lower) return LimitState::AtLower;
        return value >= upper ? LimitState::AtUpper : LimitState::Inactive;
    }
    /// How far the value lies beyond the bound that is in force.
    float GetError(LimitState state, float value) const {
        if (state == LimitState::Equal) return std::abs(value - lower);
        return state == LimitState::AtLower ? lower - value : value - upper;
    }
    /// What a position iteration takes off the value. The slop stays, so that the limit remains in force.
    float GetCorrection(LimitState state, float value, float maxCorrection) const {
        if (state == LimitState::Equal) return Clamp(value - lower, -maxCorrection, maxCorrection);
        if (state == LimitState::AtLower) return Clamp(value - lower + slop, -maxCorrection, 0);
        return Clamp(value - upper - slop, 0, maxCorrection);
    }
};

/// Two rigid rows in x and y, and in z a limit that may only push, solved as one block.
struct LimitedBlock {
    Row x, y, z;
    Mat33 K;
    Vec3 impulse;
    LimitState state = LimitState::Inactive;

    void SetState(LimitState newState) {
        if (newState != state && newState != LimitState::Equal) impulse.z = 0;
        state = newState;
    }
    Row Combine(const Vec3& amounts) const { return x * amounts.x + y * amounts.y + z * amounts.z; }
    void WarmStart(const BodyPair& bodies, const SolverData& data) {
        impulse *= data.step.GetWarmStartScale();
        bodies.Push(data, Combine(impulse));
    }
    void Solve(const BodyPair& bodies, const SolverData& data) {
        const Vec3 change = FindChange({bodies.GetSpeed(data, x), bodies.GetSpeed(data, y), bodies.GetSpeed(data, z)});
        impulse += change;
        bodies.Push(data, Combine(change));
    }

private:
    Vec3 FindChange(const Vec3& speeds) const {
        if (state != LimitState::Inactive) {
            const Vec3 change = -K.Solve33(speeds);
            const float total = impulse.z + change.z;
            const bool pulls =
                (state == LimitState::AtLower && total < 0) || (state == LimitState::AtUpper && total > 0);
            if (!pulls) return change;
        }
        // The limit lets go of what it has pushed so far, and the other two rows make up for that.
        const Vec2 change = K.Solve22(impulse.z * Vec2{K.ez.x, K.ez.y} - Vec2{speeds.x, speeds.y});
        return {change.x, change.y, -impulse.z};
    }
};

} // namespace Solver2D
