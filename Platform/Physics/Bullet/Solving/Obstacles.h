#pragma once
#include "Platform/Physics/Bullet/Solving/JointSpan.h"
#include "Platform/Physics/Bullet/Solving/Props.h"
#include "Platform/Physics/Bullet/Solving/Row.h"
#include <compare>

namespace PhysicsKit {

class BulletActor;

/// A contact of a joined body with what can't move.
struct WallContact {
    int body;     // its index in the island
    size_t index; // in the island's contacts
    auto operator<=>(const WallContact&) const = default;
};

/// Finds what is in the way of bodies that hang on hands or at the ends of ropes, so that their joints don't pull them
/// into it.
class Obstacles {
public:
    /// Needs all bodies and contacts of the island, which has to stay until the joints are written.
    void List(SolverIsland& island, std::span<BulletActor* const> actors, std::span<const JointSpan> joints);
    std::span<const WallContact> GetWallContacts() const { return m_WallContacts; } // sorted by body
    std::span<const Wall> FindWalls(const BulletJoint& joint);                      // until the next call

private:
    void AddWalls(int end, int body); // of the body at this end of the joint
    void AddProps(int end, int body);

    SolverIsland* m_Island = nullptr;
    std::vector<WallContact> m_WallContacts;
    Props m_Props; // listed if a hand holds something
    std::vector<Wall> m_Walls;
};

} // namespace PhysicsKit
