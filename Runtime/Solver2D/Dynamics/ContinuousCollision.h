#pragma once
#include "Runtime/Solver2D/Dynamics/Island.h"

namespace Solver2D {

/// The last phase of a step. Bullets have moved all the way; this takes their impacts in the order of time, moves the
/// two bodies back to that moment, and solves the rest of the step for them in a sub-step. What hangs on joints is only
/// kept from passing through.
class ContinuousCollision {
public:
    ContinuousCollision(World& world, const TimeStep& step);
    void Solve();

private:
    Contact* FindEarliestImpact();
    bool ComputeTimeOfImpact(Contact& contact);
    void ResolveImpact(Contact& contact);
    void SolveSubStep(Contact& contact, float alpha);
    void AddTouching(Body& body, float alpha);
    static void MoveBackTo(Body& body, float alpha);
    static void NoteNewWay(Body& body);

    // In JointedImpacts.cpp
    static bool IsSwung(Body& body);
    static bool HangsOnJoints(Body& body);
    void KeepFromPassing(const Contact& contact, Vec2 normal);
    void PushApart(Body& a, Body& b, Vec2 way);
    float Gather(Body& body);

    World& m_World;
    const TimeStep& m_Step;
    static constexpr size_t kMaxBodies = 64;
    Island m_Island;
    Sweep m_Goals[kMaxBodies]; // where the whole step takes what the two bodies touch
};

} // namespace Solver2D
