#include "Platform/Physics/Bullet/Solving/Solver.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/Wheels.h"
#include "Platform/Physics/Sdk.h"

namespace PhysicsKit {

static constexpr size_t kBatchSize = 128;       // bodies, manifolds and rows together
static constexpr float kRestingOverlap = 0.25f; // of the skin width: contacts don't flicker
static constexpr float kOverlapTurn = 0.8f;     // how much of the push out of an overlap may turn a body
static constexpr float kRowWarmStart = 0.95f;   // of the last impulse: it holds error correction, which must fade
static constexpr float kSlidingSpeed = 0.05f;   // m/s: from here on dynamic friction holds
static constexpr int kJointIterationFactor = 3; // chains of joints converge more slowly than contacts

void Solver::Begin(float seconds) {
    m_Info.m_timeStep = seconds;
    m_Info.m_linearSlop = m_Scene.settings.skinWidth * kRestingOverlap;
    m_Info.m_restitutionVelocityThreshold = m_Scene.settings.bounceThreshold;
    // Overlaps never turn into speed, so contacts can start from their whole last impulse. Tall stacks need both.
    m_Info.m_splitImpulsePenetrationThreshold = 0;
    m_Info.m_splitImpulseTurnErp = kOverlapTurn;
    m_Info.m_warmstartingFactor = 1;
    m_Info.m_solverMode = SOLVER_USE_WARMSTARTING | SOLVER_SIMD | SOLVER_USE_2_FRICTION_DIRECTIONS |
                          SOLVER_ENABLE_FRICTION_DIRECTION_CACHING;
}

void Solver::Add(BulletActor& actor) {
    m_Bodies.push_back(&actor.GetSolverBody());
    m_Iterations = std::max(m_Iterations, actor.GetSolverIterations());
}

static float Combine(float a, float b, CombineMode mode) {
    switch (mode) {
    case CombineMode::Minimum: return std::min(a, b);
    case CombineMode::Multiply: return a * b;
    case CombineMode::Maximum: return std::max(a, b);
    default: return (a + b) / 2;
    }
}

// Between steps a point's two friction impulses refer to the axes that btPlaneSpace1 gives for its normal: the narrow
// phase keeps the impulses of a point that it finds again, but not their directions.
btVector3 GetFrictionImpulse(const btManifoldPoint& point) {
    btVector3 first, second;
    btPlaneSpace1(point.m_normalWorldOnB, first, second);
    return first * point.m_appliedImpulseLateral1 + second * point.m_appliedImpulseLateral2;
}

static void KeepFrictionImpulse(btManifoldPoint& point) {
    btVector3 impulse = point.m_lateralFrictionDir1 * point.m_appliedImpulseLateral1 +
                        point.m_lateralFrictionDir2 * point.m_appliedImpulseLateral2;
    btVector3 first, second;
    btPlaneSpace1(point.m_normalWorldOnB, first, second);
    point.m_appliedImpulseLateral1 = impulse.dot(first);
    point.m_appliedImpulseLateral2 = impulse.dot(second);
}

/// Bullet has one coefficient for both directions. The second travels in a field that only rolling friction would use.
static float& SecondFriction(btManifoldPoint& point) { return point.m_combinedSpinningFriction; }

static bool IsAnisotropic(const MaterialDesc& material) { return material.anisotropyDirection != Vec3{}; }

static float GetFriction(const MaterialDesc& material, bool slides, bool alongAnisotropy) {
    if (alongAnisotropy && IsAnisotropic(material))
        return slides ? material.dynamicFrictionV : std::max(material.staticFrictionV, material.dynamicFrictionV);
    return slides ? material.dynamicFriction : std::max(material.staticFriction, material.dynamicFriction);
}

void Solver::PrepareContact(const ShapePair& pair, btManifoldPoint& point) const {
    const MaterialDesc& a = m_Scene.GetMaterial(pair.a->GetDesc().material);
    const MaterialDesc& b = m_Scene.GetMaterial(pair.b->GetMaterialAt(point.m_index1));
    const btVector3& normal = point.m_normalWorldOnB;
    auto inPlane = [&](const btVector3& v) { return v - normal * normal.dot(v); };
    btVector3 slip = inPlane(pair.a->actor.GetVelocityAt(point.m_positionWorldOnA) -
                             pair.b->actor.GetVelocityAt(point.m_positionWorldOnB));
    btVector3 lastImpulse = GetFrictionImpulse(point);
    bool slides = slip.length2() > kSlidingSpeed * kSlidingSpeed;

    // With the first axis along the slip, friction opposes it exactly although the two rows have different masses.
    btVector3 direction = slides ? slip : ZeroVector();
    if (IsAnisotropic(a))
        direction = inPlane(pair.a->GetTransform().getBasis() * ToBullet(a.anisotropyDirection));
    else if (IsAnisotropic(b))
        direction = inPlane(pair.b->GetTransform().getBasis() * ToBullet(b.anisotropyDirection));
    bool hasDirection = direction.length2() > kTinyLength * kTinyLength;
    if (hasDirection) {
        point.m_lateralFrictionDir1 = direction.normalized();
        point.m_lateralFrictionDir2 = normal.cross(point.m_lateralFrictionDir1);
    } else
        btPlaneSpace1(normal, point.m_lateralFrictionDir1, point.m_lateralFrictionDir2);
    point.m_appliedImpulseLateral1 = lastImpulse.dot(point.m_lateralFrictionDir1);
    point.m_appliedImpulseLateral2 = lastImpulse.dot(point.m_lateralFrictionDir2);
    point.m_contactPointFlags = BT_CONTACT_FLAG_LATERAL_FRICTION_INITIALIZED;

    auto friction = [&](bool alongAnisotropy) {
        if (a.disableFriction || b.disableFriction) return 0.0f;
        return Combine(GetFriction(a, slides, alongAnisotropy), GetFriction(b, slides, alongAnisotropy),
                       std::max(a.frictionCombine, b.frictionCombine));
    };
    point.m_combinedFriction = friction(hasDirection);
    SecondFriction(point) = friction(false);
    point.m_combinedRestitution =
        Combine(a.restitution, b.restitution, std::max(a.restitutionCombine, b.restitutionCombine));
}

void Solver::Add(ShapePair& pair) {
    if (pair.a->As<WheelGeometry>()) {
        if (FindWheelGround(*pair.a) != &pair) return;
        RowWriter writer(m_Rows, m_Info.m_timeStep);
        WriteWheelRows(pair, writer);
        m_WheelGrounds.push_back(&pair);
        return;
    }
    // The narrow phase knows shapes, the solver bodies.
    pair.manifold->setBodies(&pair.a->actor.GetSolverBody(), &pair.b->actor.GetSolverBody());
    for (int i = 0; i < pair.GetPointCount(); ++i) PrepareContact(pair, pair.manifold->getContactPoint(i));
    m_Contacts.push_back(&pair);
    m_Manifolds.push_back(pair.manifold);
}

void Solver::Add(BulletJoint& joint) {
    size_t first = m_Rows.size();
    RowWriter writer(m_Rows, m_Info.m_timeStep);
    joint.WriteRows(writer, m_Scene.immovableBody);
    joint.LimitRowsToBreakingLoad(std::span(m_Rows).subspan(first), m_Info.m_timeStep);
    m_Joints.push_back({&joint, first, m_Rows.size() - first});

    LockBlock block{};
    for (size_t i = first; i < m_Rows.size(); ++i)
        if (m_Rows[i].isLock) block.rows[block.count++] = int(i);
    if (block.count > 0) m_Blocks.push_back(block);
}

void Solver::EndIsland() {
    if (m_Bodies.size() + m_Manifolds.size() + m_Rows.size() >= kBatchSize) SolveBatch();
}

void Solver::SolveBatch() {
    if (m_Bodies.empty()) return;
    m_Info.m_numIterations = m_Iterations * (m_Joints.empty() ? 1 : kJointIterationFactor);
    solveGroup(m_Bodies.data(), int(m_Bodies.size()), m_Manifolds.data(), int(m_Manifolds.size()), nullptr, 0, m_Info,
               nullptr, nullptr);

    for (ShapePair* pair : m_Contacts) {
        pair->manifold->setBodies(&pair->a->GetCollisionObject(), &pair->b->GetCollisionObject());
        for (int i = 0; i < pair->GetPointCount(); ++i) {
            btManifoldPoint& point = pair->manifold->getContactPoint(i);
            KeepFrictionImpulse(point);
            if (point.m_appliedImpulse > 0) pair->isTouching = true; // it may have bounced from just outside the skin
        }
    }
    for (const ShapePair* ground : m_WheelGrounds) SpinWheel(*ground);
    for (const JointSpan& span : m_Joints)
        span.joint->MeasureLoad(std::span(m_Rows).subspan(span.firstRow, span.rowCount), m_Info.m_timeStep);

    m_Iterations = 0;
    m_Bodies.clear();
    m_Contacts.clear();
    m_Manifolds.clear();
    m_WheelGrounds.clear();
    m_Joints.clear();
    m_Rows.clear();
    m_Blocks.clear();
}

void Solver::ConvertRow(const Row& row, btSolverConstraint& constraint) {
    const Jacobian& jacobian = row.jacobian;
    constraint.m_solverBodyIdA = getOrInitSolverBody(*jacobian.a, m_Info.m_timeStep);
    constraint.m_solverBodyIdB = getOrInitSolverBody(*jacobian.b, m_Info.m_timeStep);
    constraint.m_contactNormal1 = -jacobian.linear;
    constraint.m_contactNormal2 = jacobian.linear;
    constraint.m_relpos1CrossNormal = -jacobian.angularA;
    constraint.m_relpos2CrossNormal = jacobian.angularB;
    auto turning = [](const btRigidBody& body, const btVector3& torque) {
        return body.getInvInertiaTensorWorld() * (torque * body.getAngularFactor()) * body.getAngularFactor();
    };
    constraint.m_angularComponentA = turning(*jacobian.a, -jacobian.angularA);
    constraint.m_angularComponentB = turning(*jacobian.b, jacobian.angularB);

    const btSolverBody& a = m_tmpSolverBodyPool[constraint.m_solverBodyIdA];
    const btSolverBody& b = m_tmpSolverBodyPool[constraint.m_solverBodyIdB];
    float inverseMass = jacobian.linear.dot(jacobian.linear * (a.m_invMass + b.m_invMass)) -
                        jacobian.angularA.dot(constraint.m_angularComponentA) +
                        jacobian.angularB.dot(constraint.m_angularComponentB);
    // Frozen axes can leave a row nothing to move.
    constexpr float kMinMobility = 1e-6f;
    bool canAct = inverseMass > kMinMobility * (jacobian.a->getInvMass() + jacobian.b->getInvMass());
    float mass = canAct ? 1 / (inverseMass + row.softness) : 0;
    float speed = jacobian.GetSpeed() + jacobian.linear.dot(b.m_externalForceImpulse - a.m_externalForceImpulse);

    constraint.m_jacDiagABInv = mass;
    constraint.m_rhs = (row.targetSpeed - speed) * mass;
    constraint.m_cfm = row.softness * mass;
    constraint.m_lowerLimit = row.minImpulse;
    constraint.m_upperLimit = row.maxImpulse;
    float lastImpulse = canAct && std::isfinite(*row.impulse) ? *row.impulse * kRowWarmStart : 0;
    WarmStart(constraint, btClamped(lastImpulse, row.minImpulse, row.maxImpulse));
}

void Solver::convertJoints(btTypedConstraint**, int, const btContactSolverInfo&) {
    m_tmpSolverNonContactConstraintPool.resizeNoInitialize(0);
    for (const Row& row : m_Rows) ConvertRow(row, m_tmpSolverNonContactConstraintPool.expandNonInitializing());
    for (LockBlock& block : m_Blocks) FactorizeBlock(block);
}

// Bullet starts friction from nothing in every step, which lets stacks and boxes on slopes creep.
void Solver::convertContacts(btPersistentManifold** manifolds, int count, const btContactSolverInfo& info) {
    btSequentialImpulseConstraintSolver::convertContacts(manifolds, count, info);
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
        const btSolverConstraint& contact = m_tmpSolverContactConstraintPool[i];
        auto& point = *static_cast<btManifoldPoint*>(contact.m_originalContactPoint);
        btSolverConstraint* friction = &m_tmpSolverContactFrictionConstraintPool[contact.m_frictionIndex];
        friction[1].m_friction = SecondFriction(point);
        const float lastImpulses[] = {point.m_appliedImpulseLateral1, point.m_appliedImpulseLateral2};
        for (int axis = 0; axis < 2; ++axis) {
            float limit = friction[axis].m_friction * contact.m_appliedImpulse;
            float impulse = btClamped(lastImpulses[axis], -limit, limit);
            WarmStart(friction[axis], impulse);
        }
    }
}

btScalar Solver::solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count, const btContactSolverInfo& info) {
    for (size_t i = 0; i < m_Rows.size(); ++i)
        *m_Rows[i].impulse = m_tmpSolverNonContactConstraintPool[int(i)].m_appliedImpulse;
    m_tmpSolverNonContactConstraintPool.resizeNoInitialize(0); // Bullet would look for joints of its own behind them
    return btSequentialImpulseConstraintSolver::solveGroupCacheFriendlyFinish(bodies, count, info);
}

} // namespace PhysicsKit
