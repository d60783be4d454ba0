#include "Platform/Physics/Bullet/Solving/Props.h"
#include <BulletCollision/NarrowPhaseCollision/btManifoldPoint.h>
#include <algorithm>
#include <array>

namespace PhysicsKit {

void Props::List(const SolverIsland& island) {
    m_Island = &island;
    m_Touches.clear();
    const auto add = [&](int body, int other, size_t contact, const btVector3& push) {
        if (island.bodies[size_t(body)].isMovable) m_Touches.push_back({body, other, contact, push});
    };
    for (size_t i = 0; i < island.contacts.size(); ++i) {
        const SolverRow& row = island.contacts[i].normal; // pushes its body B forwards
        add(row.a, row.b, i, -FromLanes(row.linear));
        add(row.b, row.a, i, FromLanes(row.linear));
    }
    std::ranges::sort(m_Touches, {}, [](const Touch& touch) { return std::pair(touch.body, touch.contact); });
}

std::span<const Props::Touch> Props::GetTouches(int body) const {
    return std::ranges::equal_range(m_Touches, body, {}, &Touch::body);
}

bool Props::HoldFast(const Touch& touch) const {
    constexpr int kMostBodies = 4; // in a pile under a hand; more give way a little, and take longer to search
    const btVector3& point = m_Island->contacts[touch.contact].point->m_positionWorldOnB;
    return m_Island->bodies[size_t(touch.other)].isMovable && IsPropped(touch.other, point, -touch.push, kMostBodies);
}

/// Whether props on the far side of a body stand round the line of a push. With all of them on one side of it, the body
/// would tip over, as a see-saw does.
bool Props::IsPropped(int body, const btVector3& point, const btVector3& push, int mostBodies) const {
    constexpr float kOpposite = -0.9f; // cosine of the angle between the push and a prop's answer
    if (mostBodies == 0) return false;
    std::array<btVector3, 16> props; // aside from the line
    size_t count = 0;
    btVector3 sum(0, 0, 0);
    for (const Touch& touch : GetTouches(body)) {
        if (count == props.size()) break;
        if (touch.push.dot(push) > kOpposite) continue;
        const btVector3& place = m_Island->contacts[touch.contact].point->m_positionWorldOnB;
        const bool isWall = !m_Island->bodies[size_t(touch.other)].isMovable;
        if (!isWall && !IsPropped(touch.other, place, push, mostBodies - 1)) continue;
        const btVector3 way = place - point;
        props[count] = way - push * push.dot(way);
        sum += props[count++];
    }
    return std::ranges::any_of(std::span(props).first(count), [&](const btVector3& way) { return way.dot(sum) <= 0; });
}

} // namespace PhysicsKit
