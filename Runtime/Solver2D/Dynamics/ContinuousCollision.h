#pragma once
#include "Runtime/Solver2D/Dynamics/Island.h"

namespace Solver2D {

/// The last phase of a step. Bullets have moved all the way; this takes their impacts in the order of time, moves the
/// two bodies back to that moment, and solves the rest of the step for them in a sub-step.
class ContinuousCollision {
public:
    ContinuousCollision(World& world, const TimeStep& step);
    void Solve();

private:
    Contact* FindEarliestImpact();
    bool ComputeTimeOfImpact(Contact& contact);
    void ResolveImpact(Contact& contact);
    void AddTouching(Body& body, float alpha);
    static void MoveBackTo(Body& body, float alpha);

    World& m_World;
    const TimeStep& m_Step;
    Island m_Island;
};

} // namespace Solver2D
