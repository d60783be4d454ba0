#pragma once
#include "Platform/Physics/Bullet/Solving/DirectSolver.h"
#include "Platform/Physics/Bullet/Solving/Row.h"

namespace PhysicsKit {

class BulletActor;
class BulletJoint;
class BulletScene;
struct ShapePair;

/// The constraint solver of a scene. It solves one island at a time: the caller adds all of its bodies, the pairs of
/// shapes that have contact points, and the joints, and then calls SolveIsland, which leaves the solver empty.
///
/// Input:
/// - each body's freeVelocity and freeSpin, with which it would end the step if nothing were in its way;
/// - contact points from the narrow phase, and the rows that joints and wheels write (Row.h);
/// - the last step's impulses, which points, joints and wheels keep: starting from them saves most of the iterations.
///
/// Output:
/// - each body's new velocities, and its `shift` and `turn` in this step, which BulletActor::Integrate applies;
/// - the new impulses, from which contacts are reported and joints break.
///
/// Velocities are solved for twice. The first solution also closes gaps and separates overlaps, and moves the bodies.
/// The second one ignores such errors, and is what the bodies keep: a correction of positions never turns into energy.
///
/// Only the thread that steps the scene may use its solver. Simulated bodies that a pair or joint refers to but that
/// were not added count as immovable. The buffers are kept, so a steady step allocates nothing.
class Solver {
public:
    explicit Solver(BulletScene& scene) : m_Scene(scene) {}

    void Add(BulletActor& actor) { m_Actors.push_back(&actor); } // each awake body once
    void Add(ShapePair& pair) { m_Pairs.push_back(&pair); }
    void Add(BulletJoint& joint) { m_Joints.push_back({&joint}); }
    void SolveIsland(float seconds); // the length of the step, above 0

private:
    /// A joint, and where its rows are in m_Rows.
    struct JointSpan {
        BulletJoint* joint;
        size_t firstRow = 0;
        size_t rowCount = 0;
    };
    void MoveFreely();
    int FindOrAddBody(btRigidBody& body);
    void PrepareBody(const BulletActor& actor);
    void PreparePair(ShapePair& pair);
    void PreparePoint(const ShapePair& pair, btManifoldPoint& point);
    void PrepareJoint(JointSpan& span);
    void PrepareRow(const Row& row);

    // The stages of the two solutions, in this order.
    void WarmStart();
    bool LiesOnFaces() const;
    bool MayFollowImpact() const;
    float GetSlope(float part) const;
    void SetTargetsWithCorrection(); // for the first solution
    void LiftLoads(float speed);
    void MoveBodies();
    void SteadyBodies();
    void SetTargetsWithoutCorrection(); // for the second solution
    void ForgetCorrection();
    void BounceOffLimits(int sweeps);
    float GetLatestWork() const;
    void Bounce(int sweeps);
    void KeepImpulses();
    void Finish();
    void Iterate(int sweeps); // for both solutions and the bounce

    BulletScene& m_Scene;
    float m_Seconds = 0;
    std::vector<BulletActor*> m_Actors;
    std::vector<ShapePair*> m_Pairs;
    std::vector<JointSpan> m_Joints;

    SolverIsland m_Island;
    SolverIsland m_Uncorrected;              // a copy of the island from before the first solution
    std::vector<SolverBody> m_EarlierBodies; // with the impulses below: what GetLatestWork starts from
    std::vector<float> m_EarlierImpulses;
    DirectSolver m_DirectSolver;
    float m_PushSpeed = 0;   // at which scripts move shapes into others, in m/s
    bool m_Retreats = false; // whether scripts move shapes away from others
    bool m_SolvesDirectly = false;
    std::vector<btRigidBody*> m_Bodies; // one for each element of m_Island.bodies
    std::vector<Row> m_Rows;            // one for each element of m_Island.joints
    std::vector<const ShapePair*> m_WheelGrounds;
};

} // namespace PhysicsKit
