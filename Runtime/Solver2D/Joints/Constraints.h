#pragma once
#include "Runtime/Solver2D/Dynamics/BodyPair.h"

// The building blocks of joints.

namespace Solver2D {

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
