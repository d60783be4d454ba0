#include "Platform/Physics/Bullet/Contacts/WayApart.h"
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include <cmath>

namespace PhysicsKit {

btVector3 GetWayApart(const ShapePair& pair) {
    constexpr float kGoldenAngle = 2.3999632f; // its multiples never meet on a circle
    const float a = kGoldenAngle * float(pair.a->actor.serialNumber);
    const float b = kGoldenAngle * float(pair.b->actor.serialNumber);
    const btVector3 way = btVector3(std::cos(a) - std::cos(b), 0, std::sin(a) - std::sin(b)) *
                          pair.a->actor.GetSolverBody().getLinearFactor() *
                          pair.b->actor.GetSolverBody().getLinearFactor(); // some games freeze an axis
    return way.fuzzyZero() ? btVector3(0, 1, 0) : way.normalized();
}

} // namespace PhysicsKit
