#pragma once
#include "Platform/Physics/Bullet/Solving/Row.h"
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"

namespace PhysicsKit {

class BulletActor;
class BulletJoint;
class BulletScene;
struct ShapePair;

/// A joint of an island, and where its rows are.
struct JointSpan {
    BulletJoint* joint;
    size_t firstRow = 0;
    size_t rowCount = 0;
};

/// Turns the bodies, contact points and joints of an island into the rows that the solver works on, and gives them the
/// results.
class IslandWriter {
public:
    explicit IslandWriter(BulletScene& scene) : m_Scene(scene) {}

    void Write(float seconds); // for a step of this length
    void KeepResults();        // gives them back, and forgets the island

    // In: what belongs to the island.
    std::vector<BulletActor*> actors; // each awake body once
    std::vector<ShapePair*> pairs;
    std::vector<JointSpan> joints;

    // Out: what the solver works on.
    SolverIsland island;   // begins with a body for each actor
    std::vector<Row> rows; // one for each element of island.joints

private:
    int FindOrAddBody(btRigidBody& body);
    void WriteBody(const BulletActor& actor);
    void WritePair(ShapePair& pair);
    void WriteWheel(const ShapePair& ground);
    void WritePoint(const ShapePair& pair, btManifoldPoint& point);
    void WriteDistance(ContactRows& contact, const ShapePair& pair, float approach, float restitution);
    void WriteJoint(JointSpan& span);
    void WriteRow(const Row& asked);
    void KeepImpulses();

    BulletScene& m_Scene;
    float m_Seconds = 0;
    std::vector<btRigidBody*> m_Bodies; // one for each element of island.bodies
    std::vector<const ShapePair*> m_WheelGrounds;
};

} // namespace PhysicsKit
