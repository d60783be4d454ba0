#include "Runtime/Solver2D/Dynamics/ContactSolver.h"
#include "Runtime/Solver2D/Dynamics/Callbacks.h"
#include "Runtime/Solver2D/Dynamics/Contact.h"
#include <optional>

namespace Solver2D {

static constexpr float kMaxConditionNumber = 1000; // limit for the matrix K: above it, only one of two points is solved
static constexpr float kAcceptedOverlap = 3 * linearSlop;
static constexpr float kAcceptedToiOverlap = 1.5f * linearSlop;

ContactSolver::ContactSolver(const ContactSolverDef& definition)
    : m_Data(definition.data),
      m_Contacts(definition.contacts),
      m_PositionConstraints(definition.allocator, m_Contacts.size()),
      m_VelocityConstraints(definition.allocator, m_Contacts.size()) {
    const float warmStartScale = m_Data.step.GetWarmStartScale();
    for (const Contact* contact : m_Contacts) {
        const Manifold& manifold = contact->GetManifold();
        assert(manifold.pointCount > 0);
        const SolverBody a = contact->GetBodyA().ToSolverBody();
        const SolverBody b = contact->GetBodyB().ToSolverBody();
        m_PositionConstraints.Push(
            {a, b, manifold, contact->GetFixtureA().GetShape().radius, contact->GetFixtureB().GetShape().radius});

        ContactVelocityConstraint& constraint = m_VelocityConstraints.Push({});
        constraint.a = a;
        constraint.b = b;
        constraint.pointCount = manifold.pointCount;
        constraint.friction = contact->friction;
        constraint.restitution = contact->restitution;
        constraint.tangentSpeed = contact->tangentSpeed;
        for (int i = 0; i < manifold.pointCount; ++i) {
            constraint.points[i].normalImpulse = warmStartScale * manifold.points[i].normalImpulse;
            constraint.points[i].tangentImpulse = warmStartScale * manifold.points[i].tangentImpulse;
        }
    }
}

// ---- velocities

/// The relative speed along the axis that a unit impulse along it at one point causes at the other.
static float GetResponse(const ContactVelocityConstraint& constraint, const VelocityConstraintPoint& one,
                         const VelocityConstraintPoint& other, Vec2 axis) {
    return constraint.a.invMass + constraint.b.invMass +
           constraint.a.invI * Cross(one.rA, axis) * Cross(other.rA, axis) +
           constraint.b.invI * Cross(one.rB, axis) * Cross(other.rB, axis);
}

static void PrepareBlockSolver(ContactVelocityConstraint& constraint) {
    const auto& [first, second] = constraint.points;
    const float k11 = GetResponse(constraint, first, first, constraint.normal);
    const float k22 = GetResponse(constraint, second, second, constraint.normal);
    const float k12 = GetResponse(constraint, first, second, constraint.normal);
    if (k11 * k11 < kMaxConditionNumber * (k11 * k22 - k12 * k12)) {
        constraint.K = {{k11, k12}, {k12, k22}};
        constraint.normalMass = constraint.K.GetInverse();
    } else {
        constraint.pointCount = 1;
    }
}

void ContactSolver::InitializeVelocityConstraints() {
    for (size_t index = 0; index < m_Contacts.size(); ++index) {
        ContactVelocityConstraint& constraint = m_VelocityConstraints[index];
        const auto& [a, b, manifold, radiusA, radiusB] = m_PositionConstraints[index];
        const Position &positionA = m_Data.positions[a.index], &positionB = m_Data.positions[b.index];
        const Velocity &velocityA = m_Data.velocities[a.index], &velocityB = m_Data.velocities[b.index];
        WorldManifold world;
        world.Initialize(manifold, a.GetTransform(positionA), radiusA, b.GetTransform(positionB), radiusB);
        constraint.normal = world.normal;

        for (int i = 0; i < constraint.pointCount; ++i) {
            VelocityConstraintPoint& point = constraint.points[i];
            point.rA = world.points[i] - positionA.c;
            point.rB = world.points[i] - positionB.c;
            point.normalMass = InverseOrZero(GetResponse(constraint, point, point, world.normal));
            point.tangentMass = InverseOrZero(GetResponse(constraint, point, point, RightPerpendicular(world.normal)));
            const float approach = -Dot(world.normal, velocityB.At(point.rB) - velocityA.At(point.rA));
            point.velocityBias = approach > m_Data.tuning.velocityThreshold ? constraint.restitution * approach : 0;
        }
        if (constraint.pointCount == 2) PrepareBlockSolver(constraint);
    }
}

namespace {
/// The velocities of a contact's two bodies, as local copies that stay in registers while it is solved.
struct VelocityPair {
    SolverBody bodyA, bodyB;
    Velocity a, b;

    VelocityPair(const ContactVelocityConstraint& constraint, const Velocity* velocities)
        : bodyA(constraint.a),
          bodyB(constraint.b),
          a(velocities[bodyA.index]),
          b(velocities[bodyB.index]) {}
    void Store(Velocity* velocities) const {
        velocities[bodyA.index] = a;
        velocities[bodyB.index] = b;
    }
    float GetSpeed(const VelocityConstraintPoint& point, Vec2 axis) const {
        return Dot(b.At(point.rB) - a.At(point.rA), axis);
    }
    void Apply(const VelocityConstraintPoint& point, Vec2 impulse) {
        bodyA.Apply(a, -impulse, -Cross(point.rA, impulse));
        bodyB.Apply(b, impulse, Cross(point.rB, impulse));
    }
};
} // namespace

void ContactSolver::WarmStart() {
    for (const ContactVelocityConstraint& constraint : m_VelocityConstraints) {
        VelocityPair pair(constraint, m_Data.velocities);
        const Vec2 tangent = RightPerpendicular(constraint.normal);
        for (const VelocityConstraintPoint& point : std::span(constraint.points, constraint.pointCount))
            pair.Apply(point, point.normalImpulse * constraint.normal + point.tangentImpulse * tangent);
        pair.Store(m_Data.velocities);
    }
}

static void SolveFriction(ContactVelocityConstraint& constraint, VelocityPair& pair) {
    const Vec2 tangent = RightPerpendicular(constraint.normal);
    for (VelocityConstraintPoint& point : std::span(constraint.points, constraint.pointCount)) {
        const float slip = pair.GetSpeed(point, tangent) - constraint.tangentSpeed;
        const float limit = constraint.friction * point.normalImpulse;
        const float total = Clamp(point.tangentImpulse - point.tangentMass * slip, -limit, limit);
        pair.Apply(point, (total - point.tangentImpulse) * tangent);
        point.tangentImpulse = total;
    }
}

static void SetNormalImpulse(VelocityConstraintPoint& point, float total, Vec2 normal, VelocityPair& pair) {
    pair.Apply(point, (total - point.normalImpulse) * normal);
    point.normalImpulse = total;
}

static void SolveOnePoint(ContactVelocityConstraint& constraint, VelocityPair& pair) {
    VelocityConstraintPoint& point = constraint.points[0];
    const float speed = pair.GetSpeed(point, constraint.normal) - point.velocityBias;
    SetNormalImpulse(point, std::max(point.normalImpulse - point.normalMass * speed, 0.f), constraint.normal, pair);
}

/// The linear complementarity problem of two points: impulses x >= 0 that leave speeds K x + b >= 0, and at each point
/// one of the two at 0. The four cases are tried in turn; with rounding none may hold.
static std::optional<Vec2> SolveComplementarity(const ContactVelocityConstraint& constraint, Vec2 b) {
    if (const Vec2 x = -(constraint.normalMass * b); x.x >= 0 && x.y >= 0) return x;
    if (const float x = -constraint.points[0].normalMass * b.x; x >= 0 && constraint.K.ex.y * x + b.y >= 0)
        return Vec2{x, 0};
    if (const float y = -constraint.points[1].normalMass * b.y; y >= 0 && constraint.K.ey.x * y + b.x >= 0)
        return Vec2{0, y};
    if (b.x >= 0 && b.y >= 0) return Vec2();
    return {};
}

/// Solves both points at once: one after the other would make a resting box rock.
static void SolveTwoPoints(ContactVelocityConstraint& constraint, VelocityPair& pair) {
    auto& [first, second] = constraint.points;
    const Vec2 speeds{pair.GetSpeed(first, constraint.normal) - first.velocityBias,
                      pair.GetSpeed(second, constraint.normal) - second.velocityBias};
    const Vec2 withoutImpulses = speeds - constraint.K * Vec2{first.normalImpulse, second.normalImpulse};
    if (const std::optional<Vec2> totals = SolveComplementarity(constraint, withoutImpulses)) {
        SetNormalImpulse(first, totals->x, constraint.normal, pair);
        SetNormalImpulse(second, totals->y, constraint.normal, pair);
    }
}

void ContactSolver::SolveVelocityConstraints() {
    for (ContactVelocityConstraint& constraint : m_VelocityConstraints) {
        VelocityPair pair(constraint, m_Data.velocities);
        SolveFriction(constraint, pair); // first: what is solved last holds best, and overlap is worse than slip
        if (constraint.pointCount == 1)
            SolveOnePoint(constraint, pair);
        else
            SolveTwoPoints(constraint, pair);
        pair.Store(m_Data.velocities);
    }
}

void ContactSolver::StoreImpulses() {
    for (size_t index = 0; index < m_Contacts.size(); ++index) {
        const ContactVelocityConstraint& constraint = m_VelocityConstraints[index];
        Manifold& manifold = m_Contacts[index]->m_Manifold;
        for (int i = 0; i < constraint.pointCount; ++i) {
            manifold.points[i].normalImpulse = constraint.points[i].normalImpulse;
            manifold.points[i].tangentImpulse = constraint.points[i].tangentImpulse;
        }
    }
}

ContactImpulse ContactSolver::GetImpulse(size_t contactIndex) const {
    const ContactVelocityConstraint& constraint = m_VelocityConstraints[contactIndex];
    ContactImpulse impulse{.count = constraint.pointCount};
    for (int i = 0; i < constraint.pointCount; ++i) {
        impulse.normalImpulses[i] = constraint.points[i].normalImpulse;
        impulse.tangentImpulses[i] = constraint.points[i].tangentImpulse;
    }
    return impulse;
}

// ---- positions

namespace {
struct Penetration {
    Vec2 normal, point; // in world coordinates; the normal leads from A to B
    float separation;
};
} // namespace

static Penetration MeasurePoint(const ContactPositionConstraint& constraint, int index, const Transform& a,
                                const Transform& b) {
    const Manifold& manifold = constraint.manifold;
    const float reach = constraint.radiusA + constraint.radiusB;
    const bool isFaceB = manifold.type == Manifold::kFaceB;
    const Transform& reference = isFaceB ? b : a;
    const Vec2 onReference = reference.Apply(manifold.localPoint);
    const Vec2 point = (isFaceB ? a : b).Apply(manifold.points[index].localPoint);
    if (manifold.type == Manifold::kCircles) {
        const Vec2 normal = GetNormalBetween(onReference, point);
        return {normal, Midpoint(onReference, point), Dot(point - onReference, normal) - reach};
    }
    const Vec2 normal = reference.q.Apply(manifold.localNormal);
    return {isFaceB ? -normal : normal, point, Dot(point - onReference, normal) - reach};
}

/// Returns the deepest overlap that it found.
float ContactSolver::PushApart(const ContactPositionConstraint& constraint, const SolverBody& a, const SolverBody& b,
                               float baumgarte) {
    Position &positionA = m_Data.positions[a.index], &positionB = m_Data.positions[b.index];
    float deepest = 0;
    for (int i = 0; i < constraint.manifold.pointCount; ++i) {
        const auto [normal, point, separation] =
            MeasurePoint(constraint, i, a.GetTransform(positionA), b.GetTransform(positionB));
        deepest = std::max(deepest, -separation);
        const float correction = Clamp(-baumgarte * (separation + linearSlop), 0, m_Data.tuning.maxLinearCorrection);
        const float leverA = Cross(point - positionA.c, normal);
        const float leverB = Cross(point - positionB.c, normal);
        const float response = a.invMass + b.invMass + a.invI * leverA * leverA + b.invI * leverB * leverB;
        const float impulse = correction * InverseOrZero(response);
        a.Apply(positionA, -impulse * normal, -impulse * leverA);
        b.Apply(positionB, impulse * normal, impulse * leverB);
    }
    return deepest;
}

bool ContactSolver::SolvePositionConstraints() {
    float deepest = 0;
    for (const ContactPositionConstraint& constraint : m_PositionConstraints)
        deepest = std::max(deepest, PushApart(constraint, constraint.a, constraint.b, m_Data.tuning.baumgarte));
    return deepest <= kAcceptedOverlap;
}

bool ContactSolver::SolveTOIPositionConstraints(int toiIndexA, int toiIndexB) {
    auto pinOthers = [&](SolverBody body) {
        if (body.index != toiIndexA && body.index != toiIndexB) body.invMass = body.invI = 0;
        return body;
    };
    float deepest = 0;
    for (const ContactPositionConstraint& constraint : m_PositionConstraints)
        deepest = std::max(deepest, PushApart(constraint, pinOthers(constraint.a), pinOthers(constraint.b),
                                              m_Data.tuning.toiBaumgarte));
    return deepest <= kAcceptedToiOverlap;
}

} // namespace Solver2D
