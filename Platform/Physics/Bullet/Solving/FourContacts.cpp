#include "Platform/Physics/Bullet/Solving/FourContacts.h"

// Calls would move all of these values through memory.
#define ULMAR_IN_REGISTERS [[gnu::always_inline]] inline

namespace PhysicsKit {

ULMAR_IN_REGISTERS static FourVectors operator*(const FourVectors& a, const FourVectors& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
ULMAR_IN_REGISTERS static FourVectors operator*(const FourVectors& a, const Lanes& b) {
    return {a.x * b, a.y * b, a.z * b};
}
ULMAR_IN_REGISTERS static FourVectors operator+(const FourVectors& a, const FourVectors& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
ULMAR_IN_REGISTERS static FourVectors operator-(const FourVectors& a, const FourVectors& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}

ULMAR_IN_REGISTERS static FourVectors Cross(const FourVectors& a, const FourVectors& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

/// Transposes one vector of each body.
ULMAR_IN_REGISTERS static FourVectors Gather(const SolverBody* bodies, const int (&indices)[4],
                                             Lanes SolverBody::*field) {
    const Lanes &first = bodies[indices[0]].*field, &second = bodies[indices[1]].*field;
    const Lanes &third = bodies[indices[2]].*field, &fourth = bodies[indices[3]].*field;
    const Lanes front = __builtin_shufflevector(first, second, 0, 4, 1, 5);
    const Lanes back = __builtin_shufflevector(third, fourth, 0, 4, 1, 5);
    const Lanes frontZ = __builtin_shufflevector(first, second, 2, 6, 3, 7);
    const Lanes backZ = __builtin_shufflevector(third, fourth, 2, 6, 3, 7);
    return {__builtin_shufflevector(front, back, 0, 1, 4, 5), __builtin_shufflevector(front, back, 2, 3, 6, 7),
            __builtin_shufflevector(frontZ, backZ, 0, 1, 4, 5)};
}

/// The reverse.
ULMAR_IN_REGISTERS static void Scatter(const FourVectors& v, SolverBody* bodies, const int (&indices)[4],
                                       Lanes SolverBody::*field) {
    const Lanes front = __builtin_shufflevector(v.x, v.y, 0, 4, 1, 5);
    const Lanes back = __builtin_shufflevector(v.x, v.y, 2, 6, 3, 7);
    const Lanes frontZ = __builtin_shufflevector(v.z, Lanes{}, 0, 4, 1, 5);
    const Lanes backZ = __builtin_shufflevector(v.z, Lanes{}, 2, 6, 3, 7);
    bodies[indices[0]].*field = __builtin_shufflevector(front, frontZ, 0, 1, 4, 5);
    bodies[indices[1]].*field = __builtin_shufflevector(front, frontZ, 2, 3, 6, 7);
    bodies[indices[2]].*field = __builtin_shufflevector(back, backZ, 0, 1, 4, 5);
    bodies[indices[3]].*field = __builtin_shufflevector(back, backZ, 2, 3, 6, 7);
}

namespace {
/// One of the two bodies at each contact.
struct FourBodies {
    FourVectors velocity, spin, inverseMass;

    ULMAR_IN_REGISTERS FourBodies(const SolverBody* bodies, const int (&indices)[4])
        : velocity(Gather(bodies, indices, &SolverBody::velocity)),
          spin(Gather(bodies, indices, &SolverBody::spin)),
          inverseMass(Gather(bodies, indices, &SolverBody::inverseMass)) {}
    ULMAR_IN_REGISTERS FourVectors GetVelocityAt(const FourVectors& arms) const { return velocity + Cross(spin, arms); }
    ULMAR_IN_REGISTERS void Store(SolverBody* bodies, const int (&indices)[4]) const {
        Scatter(velocity, bodies, indices, &SolverBody::velocity);
        Scatter(spin, bodies, indices, &SolverBody::spin);
    }
};
} // namespace

/// See SolverRow::GetWantedImpulse. The velocities are those of the second bodies against the first.
ULMAR_IN_REGISTERS static Lanes GetWantedImpulse(const FourRows& rows, const FourVectors& velocities) {
    const FourVectors speeds = rows.linear * velocities;
    return rows.impulse + (rows.targetSpeed - (speeds.x + speeds.y + speeds.z)) * rows.mass;
}

/// See SolverRow::SetImpulse. The lanes of the result are 0 where nothing changes but for rounding.
ULMAR_IN_REGISTERS static auto SetImpulse(FourRows& rows, const Lanes& impulse, FourBodies& a, FourBodies& b) {
    const Lanes change = impulse - rows.impulse, rounding = rows.mass * kRoundingSpeed;
    rows.impulse = impulse;
    const FourVectors push = rows.linear * change;
    a.velocity = a.velocity - push * a.inverseMass;
    b.velocity = b.velocity + push * b.inverseMass;
    a.spin = a.spin - rows.spinOfA * change;
    b.spin = b.spin + rows.spinOfB * change;
    return (change > rounding) | (-change > rounding);
}

static bool IsAny(const auto& mask) { return (mask[0] | mask[1] | mask[2] | mask[3]) != 0; }

bool FourContacts::Sweep(SolverBody* bodies) {
    const Lanes none{}, one = none + 1.0f;
    FourBodies first(bodies, a), second(bodies, b);
    const Lanes wanted = GetWantedImpulse(normal, second.GetVelocityAt(armOfB) - first.GetVelocityAt(armOfA));
    auto changes = SetImpulse(normal, wanted > none ? wanted : none, first, second);

    const FourVectors velocities = second.GetVelocityAt(armOfB) - first.GetVelocityAt(armOfA);
    Lanes impulses[2], use = none; // see ContactRows::SetFriction
#pragma GCC unroll 2
    for (int axis = 0; axis < 2; ++axis) {
        const Lanes limit = friction[axis] * normal.impulse;
        impulses[axis] = limit > none ? GetWantedImpulse(sideways[axis], velocities) : none;
        const Lanes part = impulses[axis] / (limit > none ? limit : one);
        use += part * part;
    }
    if (IsAny(use > one)) {
        const Lanes excess = Lanes{std::sqrt(use[0]), std::sqrt(use[1]), std::sqrt(use[2]), std::sqrt(use[3])};
        const Lanes share = use > one ? one / excess : one;
        impulses[0] *= share;
        impulses[1] *= share;
    }
#pragma GCC unroll 2
    for (int axis = 0; axis < 2; ++axis) changes |= SetImpulse(sideways[axis], impulses[axis], first, second);
    first.Store(bodies, a);
    second.Store(bodies, b);
    return IsAny(changes);
}

void FourVectors::SetLane(int lane, const Lanes& vector) {
    x[lane] = vector[0];
    y[lane] = vector[1];
    z[lane] = vector[2];
}

void FourRows::SetLane(int lane, const SolverRow& row) {
    linear.SetLane(lane, row.linear);
    spinOfA.SetLane(lane, row.spinOfA);
    spinOfB.SetLane(lane, row.spinOfB);
    mass[lane] = row.mass;
}

void FourContacts::SetLane(int lane, const ContactRows& contact) {
    a[lane] = contact.normal.a;
    b[lane] = contact.normal.b;
    armOfA.SetLane(lane, contact.armOfA);
    armOfB.SetLane(lane, contact.armOfB);
    normal.SetLane(lane, contact.normal);
    for (int axis = 0; axis < 2; ++axis) {
        sideways[axis].SetLane(lane, contact.sideways[axis]);
        friction[axis][lane] = contact.friction[axis];
    }
}

} // namespace PhysicsKit
