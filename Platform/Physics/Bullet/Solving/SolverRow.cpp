#include "Platform/Physics/Bullet/Solving/SolverRow.h"
#include "Platform/Physics/Bullet/Solving/Row.h"
#include <BulletDynamics/Dynamics/btRigidBody.h>
#include <cassert>

namespace PhysicsKit {

void SolverRow::Prepare(const Jacobian& jacobian, const SolverBody* bodies) {
    assert(a != b);
    constexpr float kMinMobility = 1e-6f; // relative to bodies without frozen axes: less is only rounding
    const SolverBody& first = bodies[a];
    const SolverBody& second = bodies[b];
    linear = ToLanes(jacobian.linear);
    angularA = ToLanes(jacobian.angularA);
    angularB = ToLanes(jacobian.angularB);
    spinOfA = ToLanes(first.inverseInertia * jacobian.angularA);
    spinOfB = ToLanes(second.inverseInertia * jacobian.angularB);
    float inverseMass =
        Sum(linear * linear * (first.inverseMass + second.inverseMass) + angularA * spinOfA + angularB * spinOfB);
    bool canAct = inverseMass > kMinMobility * (jacobian.a->getInvMass() + jacobian.b->getInvMass());
    mass = canAct ? 1 / (inverseMass + softness) : 0;
}

} // namespace PhysicsKit
