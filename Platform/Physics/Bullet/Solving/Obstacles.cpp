#include "Platform/Physics/Bullet/Solving/Obstacles.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/Solving/BulletJoint.h"
#include <BulletCollision/NarrowPhaseCollision/btManifoldPoint.h>
#include <algorithm>

namespace PhysicsKit {

void Obstacles::List(SolverIsland& island, std::span<BulletActor* const> actors, std::span<const JointSpan> joints) {
    m_Island = &island;
    m_WallContacts.clear();
    if (joints.empty()) return;
    // A heap of dolls has thousands of contacts, and each of its joints needs only a few.
    for (size_t i = 0; i < island.contacts.size(); ++i) {
        const SolverRow& row = island.contacts[i].normal;
        const bool isMovableA = island.bodies[size_t(row.a)].isMovable;
        if (isMovableA == island.bodies[size_t(row.b)].isMovable) continue;
        const int body = isMovableA ? row.a : row.b;
        if (!actors[size_t(body)]->joints.empty()) m_WallContacts.push_back({body, i});
    }
    std::ranges::sort(m_WallContacts);
    if (std::ranges::any_of(joints, [](const JointSpan& span) { return span.joint->HasKinematicActor(); }))
        m_Props.List(island);
}

/// Whether a body turns like a lever when a hand presses it against these walls, such as a plank whose other end stands
/// on the ground. For that, the hand has to be beyond all the places at which they touch, and outside of their cones of
/// friction.
static bool IsLever(const BulletJoint& joint, const btVector3& hand, std::span<const Wall> walls) {
    constexpr float kShortestArm = 0.1f; // in metres. If it is too small, crates are pressed into walls by an edge
    constexpr float kSameWall = 0.9f;    // cosine of the angle between normals: in a corner, nothing turns over
    btVector3 normal = ZeroVector(), arm = ZeroVector();
    for (const Wall& wall : walls) {
        normal += wall.normal;
        arm += wall.point - hand;
    }
    if (normal.length() < kTinyLength) return false;
    normal.normalize();
    arm -= normal * normal.dot(arm);
    if (arm.length() < kShortestArm) return false;
    arm.normalize();
    const auto isPassed = [&](const Wall& wall) {
        const btVector3 way = wall.point - hand;
        const float height = std::max(-normal.dot(way), 0.0f);
        return wall.normal.dot(normal) > kSameWall && arm.dot(way) > kShortestArm + wall.friction[0] * height;
    };
    return joint.CanTurnAbout(normal.cross(arm)) && std::ranges::all_of(walls, isPassed);
}

static Wall MakeWall(const btVector3& normal, ContactRows& contact, bool isPropped) {
    return {.normal = normal,
            .point = contact.point->m_positionWorldOnB,
            .distance = std::max(contact.distance, 0.0f),
            .friction = contact.friction,
            .isPropped = isPropped};
}

std::span<const Wall> Obstacles::FindWalls(const BulletJoint& joint) {
    m_Walls.clear();
    const bool isAxle = !joint.IsAnchored() && std::holds_alternative<RevoluteJointDesc>(joint.GetDesc().kind);
    if (isAxle)
        return {}; // the ground bears a load through it: a barrow in someone's hands would sink through its wheel
    for (int end : {0, 1}) {
        const BulletActor* actor = joint.GetActor(end);
        if (!actor || !actor->IsSimulated()) continue;
        const bool isLink = !joint.IsAnchored() && actor->joints.size() > 1;
        if (isLink) continue; // only ends give way to walls: at a corner, a chain of joints would tear
        const int body = actor->GetSolverBody().getCompanionId();
        AddWalls(end, body);
        if (!joint.HasKinematicActor()) continue;
        AddProps(end, body);
        if (IsLever(joint, joint.GetWorldFrame(end).getOrigin(), m_Walls)) m_Walls.clear();
    }
    return m_Walls;
}

void Obstacles::AddWalls(int end, int body) {
    for (const WallContact& touched : std::ranges::equal_range(m_WallContacts, body, {}, &WallContact::body)) {
        ContactRows& contact = m_Island->contacts[touched.index];
        const SolverRow& row = contact.normal; // pushes its body B forwards
        const float sign = (row.b == body) == (end == 0) ? 1 : -1;
        m_Walls.push_back(MakeWall(FromLanes(row.linear) * sign, contact, false));
    }
}

void Obstacles::AddProps(int end, int body) {
    for (const Props::Touch& touch : m_Props.GetTouches(body))
        if (m_Props.HoldFast(touch))
            m_Walls.push_back(MakeWall(end == 0 ? touch.push : -touch.push, m_Island->contacts[touch.contact], true));
}

} // namespace PhysicsKit
