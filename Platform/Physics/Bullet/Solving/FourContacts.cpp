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
    ULMAR_IN_REGISTERS void Store(SolverBody* bodies, const int (&indices)[4]) const {
        Scatter(velocity, bodies, indices, &SolverBody::velocity);
        Scatter(spin, bodies, indices, &SolverBody::spin);
    }
};
} // namespace

/// See SolverRow::GetWantedImpulse.
ULMAR_IN_REGISTERS static Lanes GetWantedImpulse(const FourRows& rows, const FourBodies& a, const FourBodies& b) {
    const FourVectors speeds =
        rows.linear * (b.velocity - a.velocity) + rows.angularB * b.spin - rows.angularA * a.spin;
    return rows.impulse + (rows.targetSpeed - ((speeds.x + speeds.y) + speeds.z)) * rows.mass;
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
    const Lanes wanted = GetWantedImpulse(normal, first, second);
    auto changes = SetImpulse(normal, wanted > none ? wanted : none, first, second);

    Lanes impulses[2], use = none; // see ContactRows::SetFriction
    for (int axis = 0; axis < 2; ++axis) {
        const Lanes limit = friction[axis] * normal.impulse;
        impulses[axis] = limit > none ? GetWantedImpulse(sideways[axis], first, second) : none;
        const Lanes part = impulses[axis] / (limit > none ? limit : one);
        use += part * part;
    }
    Lanes share = one;
    if (IsAny(use > one))
        for (int i = 0; i < 4; ++i) share[i] = use[i] > 1 ? 1 / std::sqrt(use[i]) : 1;
    for (int axis = 0; axis < 2; ++axis) changes |= SetImpulse(sideways[axis], impulses[axis] * share, first, second);
    first.Store(bodies, a);
    second.Store(bodies, b);
    return IsAny(changes);
}

void FourRows::SetLane(int lane, const SolverRow& row) {
    const auto set = [lane](FourVectors& vectors, const Lanes& vector) {
        vectors.x[lane] = vector[0];
        vectors.y[lane] = vector[1];
        vectors.z[lane] = vector[2];
    };
    set(linear, row.linear);
    set(angularA, row.angularA);
    set(angularB, row.angularB);
    set(spinOfA, row.spinOfA);
    set(spinOfB, row.spinOfB);
    mass[lane] = row.mass;
}

} // namespace PhysicsKit
