#include "Platform/Physics/Bullet/Solving/SolverIsland.h"

namespace PhysicsKit {

/// Returns the squared distance of two impulses from the centre of the friction ellipse, which is 1 on its edge.
static float GetFrictionUse(const ContactRows& contact, float load, float first, float second) {
    auto getUse = [&](float impulse, float friction) {
        return impulse == 0 ? 0 : impulse / (friction * load); // avoids 0 / 0 without friction
    };
    float firstUse = getUse(first, contact.friction[0]);
    float secondUse = getUse(second, contact.friction[1]);
    return firstUse * firstUse + secondUse * secondUse;
}

bool ContactRows::HasGrip() const {
    constexpr float kFirmUse = 0.99f; // with 1, heaps of tumbled crates never come to rest
    return friction[0] * friction[1] * normal.impulse > 0 &&
           GetFrictionUse(*this, normal.impulse, sideways[0].impulse, sideways[1].impulse) < kFirmUse;
}

bool ContactRows::SetFriction(float first, float second, SolverBody* bodies) {
    if (!(friction[0] * normal.impulse > 0)) first = 0;
    if (!(friction[1] * normal.impulse > 0)) second = 0;
    float use = GetFrictionUse(*this, normal.impulse, first, second);
    float share = use > 1 ? 1 / std::sqrt(use) : 1;
    bool changes = sideways[0].SetImpulse(first * share, bodies);
    changes |= sideways[1].SetImpulse(second * share, bodies);
    return changes;
}

bool ContactRows::Sweep(SolverBody* bodies) {
    bool changes = SetNormal(normal.GetWantedImpulse(bodies), bodies);
    if (normal.impulse > 0 || sideways[0].impulse != 0 || sideways[1].impulse != 0)
        changes |= SetFriction(sideways[0].GetWantedImpulse(bodies), sideways[1].GetWantedImpulse(bodies), bodies);
    return changes;
}

void IslandState::Save(const SolverIsland& island) {
    bodies = island.bodies;
    impulses.clear();
    ForEachRow(island, [&](const SolverRow& row) { impulses.push_back(row.impulse); });
}

void IslandState::Restore(SolverIsland& island) const {
    island.bodies = bodies;
    const float* next = impulses.data();
    ForEachRow(island, [&](SolverRow& row) { row.impulse = *next++; });
}

void IslandState::KeepPart(SolverIsland& island, float part) const {
    const float* impulse = impulses.data();
    ForEachRow(island, [&](SolverRow& row) {
        row.impulse = *impulse + (row.impulse - *impulse) * part;
        ++impulse;
    });
    for (size_t i = 0; i < bodies.size(); ++i) {
        SolverBody& body = island.bodies[i];
        body.velocity = bodies[i].velocity + (body.velocity - bodies[i].velocity) * part;
        body.spin = bodies[i].spin + (body.spin - bodies[i].spin) * part;
    }
}

} // namespace PhysicsKit
