#pragma once
#include "Platform/Physics/Bullet/Solving/JointSpan.h"
#include "Platform/Physics/Bullet/Solving/Obstacles.h"

namespace PhysicsKit {

/// Finds all that hangs on hands by joints, if a hand pulls harder than these can hold, as where it drags a limp hero
/// or a rope round a post. What merely lies against it, such as another limp hero in the same heap, keeps its limits
/// and its friction.
class TornBodies {
public:
    void Find(const SolverIsland& island, std::span<BulletActor* const> actors, std::span<const JointSpan> joints,
              std::span<const WallContact> wallContacts);
    bool Contains(const BulletActor& actor) const;
    /// Lowers their friction at walls. Otherwise, links would catch on the post or corner round which a hand draws
    /// them, and the rope tear there.
    void LetSlide(SolverIsland& island, std::span<BulletActor* const> actors,
                  std::span<const WallContact> wallContacts) const;

private:
    void Add(const SolverIsland& island, const BulletJoint& joint);

    std::vector<bool> m_IsTorn; // one for each body of the island
    std::vector<int> m_Bodies;  // those, by their indices
};

} // namespace PhysicsKit
