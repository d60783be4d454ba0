// One sweep of projected Gauss-Seidel over the rows that Bullet and Solver.cpp have set up. Bullet's own sweep knows
// no blocks, bounds friction by a pyramid, and leaves the friction of a point that has lost its load.
#include "Platform/Physics/Bullet/Solving/Solver.h"

namespace PhysicsKit {

/// What the impulses so far have added to a row's speed.
static float GetSpeedChange(const btSolverConstraint& row, const btSolverBody& a, const btSolverBody& b) {
    return row.m_contactNormal1.dot(a.m_deltaLinearVelocity) + row.m_contactNormal2.dot(b.m_deltaLinearVelocity) +
           row.m_relpos1CrossNormal.dot(a.m_deltaAngularVelocity) +
           row.m_relpos2CrossNormal.dot(b.m_deltaAngularVelocity);
}

/// The impulse that would satisfy the row if it had no limits.
static float GetWantedImpulse(const btSolverConstraint& row, const btSolverBody& a, const btSolverBody& b) {
    return row.m_appliedImpulse * (1 - row.m_cfm) + row.m_rhs - GetSpeedChange(row, a, b) * row.m_jacDiagABInv;
}

// An immovable body has no inverse mass and no angular components.
static void SetImpulse(btSolverConstraint& row, btSolverBody& a, btSolverBody& b, float impulse) {
    float change = impulse - row.m_appliedImpulse;
    if (!std::isfinite(change)) return; // it would reach other islands through the immovable body that they share
    row.m_appliedImpulse = impulse;
    a.m_deltaLinearVelocity += row.m_contactNormal1 * a.m_invMass * change;
    b.m_deltaLinearVelocity += row.m_contactNormal2 * b.m_invMass * change;
    a.m_deltaAngularVelocity += row.m_angularComponentA * change;
    b.m_deltaAngularVelocity += row.m_angularComponentB * change;
}

void Solver::WarmStart(btSolverConstraint& row, float impulse) {
    row.m_appliedImpulse = 0;
    SetImpulse(row, GetBodyA(row), GetBodyB(row), impulse);
}

void Solver::SolveRow(btSolverConstraint& row) {
    btSolverBody& a = GetBodyA(row);
    btSolverBody& b = GetBodyB(row);
    SetImpulse(row, a, b, btClamped(GetWantedImpulse(row, a, b), row.m_lowerLimit, row.m_upperLimit));
}

void Solver::FactorizeBlock(LockBlock& block) {
    for (int i = 0; i < block.count; ++i)
        for (int j = 0; j <= i; ++j) {
            const btSolverConstraint& row = m_tmpSolverNonContactConstraintPool[block.rows[i]];
            const btSolverConstraint& other = m_tmpSolverNonContactConstraintPool[block.rows[j]];
            btVector3 inverseMass = GetBodyA(row).m_invMass + GetBodyB(row).m_invMass;
            float coupling = row.m_contactNormal2.dot(other.m_contactNormal2 * inverseMass) +
                             row.m_relpos1CrossNormal.dot(other.m_angularComponentA) +
                             row.m_relpos2CrossNormal.dot(other.m_angularComponentB);
            block.matrix[i][j] = row.m_jacDiagABInv > 0 ? coupling : 0;
        }
    block.Factorize();
}

void Solver::SolveBlock(const LockBlock& block) {
    auto rowAt = [&](int i) -> btSolverConstraint& { return m_tmpSolverNonContactConstraintPool[block.rows[i]]; };
    btSolverBody& a = GetBodyA(rowAt(0));
    btSolverBody& b = GetBodyB(rowAt(0));
    float impulses[LockBlock::kMaxRows];
    for (int i = 0; i < block.count; ++i) {
        const btSolverConstraint& row = rowAt(i);
        impulses[i] = row.m_jacDiagABInv > 0 ? row.m_rhs / row.m_jacDiagABInv - GetSpeedChange(row, a, b) : 0;
    }
    block.Solve(impulses);

    // A breaking joint gives way along all of its axes together.
    float share = 1;
    for (int i = 0; i < block.count; ++i) {
        impulses[i] += rowAt(i).m_appliedImpulse;
        if (std::abs(impulses[i]) * share > rowAt(i).m_upperLimit)
            share = rowAt(i).m_upperLimit / std::abs(impulses[i]);
    }
    for (int i = 0; i < block.count; ++i) SetImpulse(rowAt(i), a, b, impulses[i] * share);
}

/// Both directions together, within the ellipse that the two coefficients and the load span.
void Solver::SolveFriction(const btSolverConstraint& contact) {
    btSolverConstraint* rows = &m_tmpSolverContactFrictionConstraintPool[contact.m_frictionIndex];
    btSolverBody& a = GetBodyA(contact);
    btSolverBody& b = GetBodyB(contact);
    float impulses[2];
    float squaredUse = 0; // 1 on the ellipse
    for (int axis = 0; axis < 2; ++axis) {
        float limit = rows[axis].m_friction * contact.m_appliedImpulse;
        impulses[axis] = 0;
        if (!(limit > 0)) continue;
        impulses[axis] = GetWantedImpulse(rows[axis], a, b);
        squaredUse += (impulses[axis] / limit) * (impulses[axis] / limit);
    }
    float share = squaredUse > 1 ? 1 / std::sqrt(squaredUse) : 1;
    for (int axis = 0; axis < 2; ++axis) SetImpulse(rows[axis], a, b, impulses[axis] * share);
}

btScalar Solver::solveSingleIteration(int, btCollisionObject**, int, btPersistentManifold**, int, btTypedConstraint**,
                                      int, const btContactSolverInfo&, btIDebugDraw*) {
    for (size_t i = 0; i < m_Rows.size(); ++i)
        if (!m_Rows[i].isLock) SolveRow(m_tmpSolverNonContactConstraintPool[int(i)]);
    for (const LockBlock& block : m_Blocks) SolveBlock(block);
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) SolveRow(m_tmpSolverContactConstraintPool[i]);
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i)
        SolveFriction(m_tmpSolverContactConstraintPool[i]);
    return kUnlimited; // as the residual: every iteration is run
}

} // namespace PhysicsKit
