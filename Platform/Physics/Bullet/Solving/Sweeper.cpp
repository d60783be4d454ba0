#include "Platform/Physics/Bullet/Solving/Sweeper.h"
#include <algorithm>

namespace PhysicsKit {

int Sweeper::FindRoom(int turn) {
    while (turn < int(m_Turns.size()) && m_Turns[size_t(turn)].next != turn) {
        int& next = m_Turns[size_t(turn)].next;
        if (next < int(m_Turns.size())) next = m_Turns[size_t(next)].next;
        turn = next;
    }
    return turn;
}

void Sweeper::Plan(const SolverIsland& island) {
    m_Turns.clear();
    m_NextTurns.assign(island.bodies.size(), 0);
    for (int i = 0; i < int(island.contacts.size()); ++i) {
        const SolverRow& row = island.contacts[size_t(i)].normal;
        int earliest = 0;
        for (int body : {row.a, row.b})
            if (island.bodies[size_t(body)].isMovable) earliest = std::max(earliest, m_NextTurns[size_t(body)]);
        const int index = FindRoom(earliest);
        if (index == int(m_Turns.size())) m_Turns.push_back({{}, 0, index});
        Turn& turn = m_Turns[size_t(index)];
        turn.contacts[turn.count++] = i;
        if (turn.count == 4) turn.next = index + 1;
        m_NextTurns[size_t(row.a)] = m_NextTurns[size_t(row.b)] = index + 1;
    }

    m_Fours.clear();
    for (const Turn& turn : m_Turns) {
        if (turn.count < 4) continue;
        FourContacts& four = m_Fours.emplace_back();
        for (int i = 0; i < 4; ++i) four.SetLane(i, island.contacts[size_t(turn.contacts[i])]);
    }
}

void Sweeper::Load(const SolverIsland& island) {
    const auto load = [](FourRows& rows, int lane, const SolverRow& row) {
        rows.impulse[lane] = row.impulse;
        rows.targetSpeed[lane] = row.targetSpeed;
    };
    FourContacts* four = m_Fours.data();
    for (const Turn& turn : m_Turns) {
        if (turn.count < 4) continue;
        for (int i = 0; i < 4; ++i) {
            const ContactRows& contact = island.contacts[size_t(turn.contacts[i])];
            load(four->normal, i, contact.normal);
            for (int axis = 0; axis < 2; ++axis) load(four->sideways[axis], i, contact.sideways[axis]);
        }
        ++four;
    }
}

void Sweeper::Store(SolverIsland& island) const {
    const FourContacts* four = m_Fours.data();
    for (const Turn& turn : m_Turns) {
        if (turn.count < 4) continue;
        for (int i = 0; i < 4; ++i) {
            ContactRows& contact = island.contacts[size_t(turn.contacts[i])];
            contact.normal.impulse = four->normal.impulse[i];
            for (int axis = 0; axis < 2; ++axis) contact.sideways[axis].impulse = four->sideways[axis].impulse[i];
        }
        ++four;
    }
}

bool Sweeper::SweepOnce(SolverIsland& island) {
    SolverBody* bodies = island.bodies.data();
    bool changes = false;
    for (JointRow& joint : island.joints) changes |= joint.Set(joint.row.GetWantedImpulse(bodies), bodies);
    FourContacts* four = m_Fours.data();
    for (const Turn& turn : m_Turns) {
        if (turn.count == 4)
            changes |= (four++)->Sweep(bodies);
        else
            for (int i = 0; i < turn.count; ++i) changes |= island.contacts[size_t(turn.contacts[i])].Sweep(bodies);
    }
    return changes;
}

bool Sweeper::Sweep(SolverIsland& island, int count) {
    Load(island);
    bool changes = true;
    for (int i = 0; i < count && changes; ++i) changes = SweepOnce(island);
    Store(island);
    return changes;
}

} // namespace PhysicsKit
