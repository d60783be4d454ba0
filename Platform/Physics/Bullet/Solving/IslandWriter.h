#pragma once
#include "Platform/Physics/Bullet/Solving/LoadSharing.h"
#include "Platform/Physics/Bullet/Solving/Props.h"
#include "Platform/Physics/Bullet/Solving/Row.h"
#include "Platform/Physics/Bullet/Solving/SolverIsland.h"
#include <compare>

namespace PhysicsKit {

class BulletActor;
class BulletJoint;
class BulletScene;
struct ShapePair;

/// Turns the bodies, contact points and joints of an island into the rows that the solver works on, and gives them the
/// results.
class IslandWriter {
public:
    explicit IslandWriter(BulletScene& scene) : m_Scene(scene) {}

    void Write(float seconds); // for a step of this length
    void KeepResults();        // gives them back, and forgets the island

    /// A joint, and where its rows are.
    struct JointSpan {
        BulletJoint* joint;
        size_t firstRow = 0;
        size_t rowCount = 0;
    };
    // In: what belongs to the island.
    std::vector<BulletActor*> actors; // each awake body once
    std::vector<ShapePair*> pairs;
    std::vector<JointSpan> joints;

    // Out: what the solver works on.
    SolverIsland island;   // begins with a body for each actor
    std::vector<Row> rows; // one for each element of island.joints
    float scriptSpeed = 0; // at which scripts move shapes into others or away from them, in m/s

private:
    /// A contact of a joined body with what can't move.
    struct WallContact {
        int body;
        size_t index; // in island.contacts
        auto operator<=>(const WallContact&) const = default;
    };

    int FindOrAddBody(btRigidBody& body);
    void WriteBody(const BulletActor& actor);
    void WritePair(ShapePair& pair);
    void WriteWheel(const ShapePair& ground);
    void WritePoint(const ShapePair& pair, btManifoldPoint& point);
    void LetLimbSink(const ShapePair& pair, BulletActor& limb, const btVector3& push, ContactRows& contact);
    void WriteDistance(ContactRows& contact, const ShapePair& pair, float approach, float restitution);
    void ListWallContacts();
    void FindWalls(const BulletJoint& joint);
    bool HasTornJoint() const;
    void FindTornBodies();
    bool IsTorn(const BulletActor& actor) const;
    void LetRopesSlide();
    void WriteJoint(JointSpan& span);
    void WriteRow(const Row& asked);
    bool IsFalling() const;
    void KeepImpulses();

    BulletScene& m_Scene;
    float m_Seconds = 0;
    std::vector<WallContact> m_WallContacts; // sorted by body
    std::vector<Wall> m_Walls;               // in the way of the latest joint
    std::vector<btRigidBody*> m_Bodies;      // one for each element of island.bodies
    std::vector<bool> m_IsTorn;              // also one for each of them
    std::vector<int> m_TornBodies;           // their indices in island.bodies
    std::vector<const ShapePair*> m_WheelGrounds;
    LoadSharing m_LoadSharing;
    Props m_Props; // listed if a hand holds something
};

} // namespace PhysicsKit
