#pragma once
#include "Platform/Physics/Bullet/LockBlock.h"
#include "Platform/Physics/Bullet/Solving/Row.h"
#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>

namespace PhysicsKit {

class BulletActor;
class BulletJoint;
class BulletScene;
struct ShapePair;

/// Bullet's sequential-impulse solver, fed with the kit's own rows for joints and wheels, and with static, dynamic and
/// anisotropic friction. Whole islands are added, and solved in batches that stay in the cache. It changes velocities,
/// and moves bodies only out of overlaps (split impulses).
class Solver final : private btSequentialImpulseConstraintSolver {
public:
    explicit Solver(BulletScene& scene) : m_Scene(scene) {}

    void Begin(float seconds);
    void Add(BulletActor& actor);
    void Add(ShapePair& pair); // after its actors
    void Add(BulletJoint& joint);
    void EndIsland();
    void End() { SolveBatch(); }

private:
    struct JointSpan {
        BulletJoint* joint;
        size_t firstRow, rowCount;
    };
    void SolveBatch();
    void PrepareContact(const ShapePair& pair, btManifoldPoint& point) const;
    void ConvertRow(const Row& row, btSolverConstraint& constraint);
    btSolverBody& GetBodyA(const btSolverConstraint& row) { return m_tmpSolverBodyPool[row.m_solverBodyIdA]; }
    btSolverBody& GetBodyB(const btSolverConstraint& row) { return m_tmpSolverBodyPool[row.m_solverBodyIdB]; }
    void WarmStart(btSolverConstraint& row, float impulse);
    void FactorizeBlock(LockBlock& block);
    void SolveRow(btSolverConstraint& row);
    void SolveBlock(const LockBlock& block);
    void SolveFriction(const btSolverConstraint& contact);

    void convertJoints(btTypedConstraint**, int, const btContactSolverInfo&) override;
    void convertContacts(btPersistentManifold** manifolds, int count, const btContactSolverInfo& info) override;
    btScalar solveSingleIteration(int, btCollisionObject**, int, btPersistentManifold**, int, btTypedConstraint**, int,
                                  const btContactSolverInfo&, btIDebugDraw*) override;
    btScalar solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                           const btContactSolverInfo& info) override;

    BulletScene& m_Scene;
    btContactSolverInfo m_Info;
    int m_Iterations = 0;
    std::vector<btCollisionObject*> m_Bodies;
    std::vector<ShapePair*> m_Contacts;
    std::vector<btPersistentManifold*> m_Manifolds; // theirs
    std::vector<const ShapePair*> m_WheelGrounds;
    std::vector<JointSpan> m_Joints;
    std::vector<Row> m_Rows;
    std::vector<LockBlock> m_Blocks;
};

/// What friction did to the first shape in the last step.
btVector3 GetFrictionImpulse(const btManifoldPoint& point);

} // namespace PhysicsKit
