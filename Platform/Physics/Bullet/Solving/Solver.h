#pragma once
#include "Platform/Physics/Bullet/Solving/DirectSolver.h"
#include "Platform/Physics/Bullet/Solving/IslandWriter.h"
#include "Platform/Physics/Bullet/Solving/Sweeper.h"

namespace PhysicsKit {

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
    explicit Solver(BulletScene& scene) : m_Scene(scene), m_Writer(scene) {}

    void Add(BulletActor& actor) { m_Writer.actors.push_back(&actor); } // each awake body once
    void Add(ShapePair& pair) { m_Writer.pairs.push_back(&pair); }
    void Add(BulletJoint& joint) { m_Writer.joints.push_back({&joint}); }
    void SolveIsland(float seconds); // the length of the step, above 0

private:
    void MoveFreely();
    void SetTargetsWithCorrection(); // for the first solution
    void MoveBodies();
    void SteadyBodies();
    void SetTargetsWithoutCorrection(); // for the second solution
    void BounceOffLimits(int sweeps);
    float GetLatestWork() const;
    void Bounce(int sweeps);
    void Iterate(int sweeps); // for both solutions and the bounces

    BulletScene& m_Scene;
    float m_Seconds = 0;
    IslandWriter m_Writer;
    SolverIsland& m_Island = m_Writer.island;
    IslandState m_Start; // from before the first solution
    Sweeper m_Sweeper;
    DirectSolver m_DirectSolver;
    bool m_SolvesDirectly = false;
    IslandState m_Earlier; // what GetLatestWork starts from
};

} // namespace PhysicsKit
