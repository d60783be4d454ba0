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
    m_Answers.assign(m_Touches.size(), {});
}

std::span<const Props::Touch> Props::GetTouches(int body) const {
    return std::ranges::equal_range(m_Touches, body, {}, &Touch::body);
}

bool Props::HoldFast(const Touch& touch) {
    return m_Island->bodies[size_t(touch.other)].isMovable && IsPropped(touch, kMostBodies);
}

bool Props::IsPropped(const Touch& touch, int mostBodies) {
    if (mostBodies == 0) return false;
    std::optional<bool>& answer = m_Answers[size_t(&touch - m_Touches.data())][size_t(mostBodies) - 1];
    if (!answer) answer = FindProps(touch, mostBodies);
    return *answer;
}

/// Whether props on the far side of the other body stand round the line of a push. With all of them on one side of it,
/// that body would tip over, as a see-saw does.
bool Props::FindProps(const Touch& pushed, int mostBodies) {
    constexpr float kOpposite = -0.9f; // cosine of the angle between the push and a prop's answer
    const btVector3& point = m_Island->contacts[pushed.contact].point->m_positionWorldOnB;
    const btVector3 push = -pushed.push;
    std::array<btVector3, 16> props; // aside from the line
    size_t count = 0;
    btVector3 sum(0, 0, 0);
    for (const Touch& touch : GetTouches(pushed.other)) {
        if (count == props.size()) break;
        if (touch.push.dot(push) > kOpposite) continue;
        const btVector3& place = m_Island->contacts[touch.contact].point->m_positionWorldOnB;
        const bool isWall = !m_Island->bodies[size_t(touch.other)].isMovable;
        if (!isWall && !IsPropped(touch, mostBodies - 1)) continue;
        const btVector3 way = place - point;
        props[count] = way - push * push.dot(way);
        sum += props[count++];
    }
    return std::ranges::any_of(std::span(props).first(count), [&](const btVector3& way) { return way.dot(sum) <= 0; });
}

} // namespace PhysicsKit
