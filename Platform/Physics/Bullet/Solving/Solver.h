#pragma once
#include "Platform/Physics/Bullet/Solving/DirectSolver.h"
#include "Platform/Physics/Bullet/Solving/Row.h"

namespace PhysicsKit {

class BulletActor;
class BulletJoint;
class BulletScene;
struct ShapePair;

/// Finds the speeds with which an island's bodies end a step, and how far they move in it. Each island is a problem of
/// its own, so what happens in one changes nothing in another.
///
/// Speeds are found twice. The first ones also close gaps and part what overlaps; they move the bodies. The second ones
/// are what the bodies keep, so that no correction ever turns into energy.
class Solver {
public:
    explicit Solver(BulletScene& scene) : m_Scene(scene) {}

    void Add(BulletActor& actor) { m_Actors.push_back(&actor); }
    void Add(ShapePair& pair) { m_Pairs.push_back(&pair); }
    void Add(BulletJoint& joint) { m_Joints.push_back({&joint}); }
    void SolveIsland(float seconds); // all that was added

private:
    struct JointSpan {
        BulletJoint* joint;
        size_t firstRow = 0;
        size_t rowCount = 0;
    };
    void MoveFreely();
    int GetBody(btRigidBody& body);
    void PrepareBody(const BulletActor& actor);
    void PreparePair(ShapePair& pair);
    void PreparePoint(const ShapePair& pair, btManifoldPoint& point);
    void PrepareJoint(JointSpan& span);
    void PrepareRow(const Row& row);

    void WarmStart();
    void AimAtCorrection();
    void AimAtRest();
    void ForgetCorrection();
    void Iterate(int sweeps);
    void MoveBodies();
    void Bounce(int sweeps);
    void KeepImpulses();
    void Finish();

    BulletScene& m_Scene;
    float m_Seconds = 0;
    std::vector<BulletActor*> m_Actors;
    std::vector<ShapePair*> m_Pairs;
    std::vector<JointSpan> m_Joints;

    SolverIsland m_Island;
    SolverIsland m_Uncorrected; // as it was before the first speeds
    DirectSolver m_DirectSolver;
    bool m_SolvesDirectly = false;
    std::vector<btRigidBody*> m_Bodies; // the island's
    std::vector<Row> m_Rows;            // its joint rows, as they were asked for
    std::vector<const ShapePair*> m_WheelGrounds;
};

} // namespace PhysicsKit
