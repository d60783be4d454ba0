#pragma once
#include "Platform/Physics/Bullet/Solving/SolverRow.h"
#include <vector>

class btManifoldPoint;

namespace PhysicsKit {

/// A row of a joint or a wheel, whose impulse has two bounds.
struct JointRow {
    SolverRow row;
    float minImpulse, maxImpulse;
    bool bounces; // true if this is a limit at which the joint turns back in this step

    /// Clamps and applies the impulse. Returns what SolverRow::SetImpulse does.
    bool Set(float impulse, SolverBody* bodies) {
        return row.SetImpulse(btClamped(impulse, minImpulse, maxImpulse), bodies);
    }
};

/// The rows of one contact point: one along the normal, which can only push, and two for friction.
struct ContactRows {
    SolverRow normal;
    SolverRow sideways[2];
    Lanes armOfA, armOfB;   // from the centre of mass of a row's two bodies to the point
    float friction[2];      // coefficients along the two sideways rows
    float distance;         // between the surfaces in metres, negative in an overlap
    float correctionSpeed;  // of separation, at which a step reaches the surface or removes a part of an overlap
    float bounceSpeed;      // speed of separation after this impact, in m/s; 0 if it doesn't bounce
    btManifoldPoint* point; // keeps the impulses until the next step

    float GetSeparationSpeed(const SolverBody* bodies) const { return normal.GetSpeed(bodies); }
    void SetTargetSeparationSpeed(float speed) { normal.targetSpeed = speed; }
    // Both clamp and apply impulses, and return what SolverRow::SetImpulse does.
    bool SetNormal(float impulse, SolverBody* bodies) { return normal.SetImpulse(std::max(impulse, 0.0f), bodies); }
    /// Coulomb friction: the two impulses stay within an ellipse, whose radii are the coefficients times the load.
    bool SetFriction(float first, float second, SolverBody* bodies);
    bool Sweep(SolverBody* bodies); // gives each row the impulse that it wants, within its limits
    /// True if friction is well within that ellipse, and so holds the point.
    bool HasGrip() const;
};

/// The constraint problem of one island: bodies, and the rows between them. The bodies to solve for come first, then
/// the immovable ones that they touch.
struct SolverIsland {
    std::vector<SolverBody> bodies;
    std::vector<JointRow> joints;
    std::vector<ContactRows> contacts;
};

/// Calls visit(row) for the rows of all joints and then of all contacts.
void ForEachRow(auto& island, auto visit) {
    for (auto& joint : island.joints) visit(joint.row);
    for (auto& contact : island.contacts) {
        visit(contact.normal);
        visit(contact.sideways[0]);
        visit(contact.sideways[1]);
    }
}

/// The speeds and impulses of an island at one moment.
struct IslandState {
    std::vector<SolverBody> bodies;
    std::vector<float> impulses; // in the order of ForEachRow

    void Save(const SolverIsland& island);
    void Restore(SolverIsland& island) const;
    /// Keeps only a part of all changes since then, from 0 to 1.
    void KeepPart(SolverIsland& island, float part) const;
};

} // namespace PhysicsKit
