#include "Platform/Physics/Bullet/Solving/TornBodies.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Solving/BulletJoint.h"
#include <algorithm>

namespace PhysicsKit {

/// What hangs free, such as a ship's drawbridge with a heavy load, is never torn, and keeps to its limits.
static bool HasTornJoint(std::span<const JointSpan> joints, std::span<const WallContact> wallContacts) {
    constexpr float kTornGap = 0.02f; // in metres. If it is too small, elbows that a hand drags bend sideways
    const auto isHeld = [](const JointSpan& span) { return span.joint->HasKinematicActor(); };
    const auto gapes = [](const JointSpan& span) { return span.joint->GetLastGap() > kTornGap; };
    return !wallContacts.empty() && std::ranges::any_of(joints, isHeld) && std::ranges::any_of(joints, gapes);
}

void TornBodies::Find(const SolverIsland& island, std::span<BulletActor* const> actors,
                      std::span<const JointSpan> joints, std::span<const WallContact> wallContacts) {
    m_IsTorn.assign(island.bodies.size(), false);
    m_Bodies.clear();
    if (!HasTornJoint(joints, wallContacts)) return;
    for (const JointSpan& span : joints)
        if (span.joint->HasKinematicActor()) Add(island, *span.joint);
    for (size_t i = 0; i < m_Bodies.size(); ++i) // which grows meanwhile
        for (const BulletJoint* joint : actors[size_t(m_Bodies[i])]->joints) Add(island, *joint);
}

/// Adds the movable bodies of a joint.
void TornBodies::Add(const SolverIsland& island, const BulletJoint& joint) {
    for (int end : {0, 1}) {
        const BulletActor* actor = joint.GetActor(end);
        const int body = actor ? actor->GetSolverBody().getCompanionId() : -1;
        if (body < 0 || !island.bodies[size_t(body)].isMovable || m_IsTorn[size_t(body)]) continue;
        m_IsTorn[size_t(body)] = true;
        m_Bodies.push_back(body);
    }
}

bool TornBodies::Contains(const BulletActor& actor) const {
    const int body = actor.GetSolverBody().getCompanionId();
    return body >= 0 && m_IsTorn[size_t(body)];
}

void TornBodies::LetSlide(SolverIsland& island, std::span<BulletActor* const> actors,
                          std::span<const WallContact> wallContacts) const {
    // What hangs at the end of a rope keeps this part of its friction. If it is too large, crates stay behind at posts;
    // with 0, they turn and get between two.
    constexpr float kFrictionOfLoad = 0.3f;
    for (const WallContact& touched : wallContacts) {
        if (!m_IsTorn[size_t(touched.body)]) continue;
        const auto& held = actors[size_t(touched.body)]->joints;
        const bool isInHand = held.size() == 1 && held[0]->IsAnchored(); // without friction, it would slip off kerbs
        if (isInHand) continue;
        for (float& friction : island.contacts[touched.index].friction)
            friction *= held.size() > 1 ? 0 : kFrictionOfLoad;
    }
}

} // namespace PhysicsKit
