#include "Platform/Physics/Bullet/ScriptedMotion.h"
#include <utility>

namespace PhysicsKit {

/// The part of a lift's way that counts on in the next step: scripts move it in some steps, and not in others.
static constexpr float kLastingWay = 0.75f;

void ScriptedMotion::BeginStep(bool isWheel) {
    newOverlap = std::exchange(farthest, 0.0f);
    jump = liftWay.isZero() ? ZeroVector() : liftWay + loadWay;
    liftWay = loadWay = ZeroVector();
    way *= kLastingWay;
    if (isWheel)
        way += jump * (1 - kLastingWay); // the mean, as suspensions would tremble at single jumps
    else if (jump.length2() > way.length2())
        way = jump;
    if (way.length2() < kTinyLength * kTinyLength) way = ZeroVector(); // denormal numbers are slow
}

} // namespace PhysicsKit
