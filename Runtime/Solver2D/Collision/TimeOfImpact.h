#pragma once
#include "Runtime/Solver2D/Collision/Distance.h"

namespace Solver2D {

struct TOIInput {
    DistanceProxy proxyA, proxyB;
    Sweep sweepA, sweepB; // both start at the same alpha0
    float tMax = 1;
};

struct TOIOutput {
    enum State {
        kUnknown,
        kFailed,     // no root was found; t is a time that is still safe
        kOverlapped, // the cores overlap at the start
        kTouching,
        kSeparated // they don't touch up to tMax
    };
    State state = kUnknown;
    float t = 0; // a fraction of the sweeps
};

/// The first moment at which two moving shapes touch, by conservative advancement along separating axes. Their skins
/// then overlap a little, so that the narrow phase finds a contact, but their cores don't.
TOIOutput TimeOfImpact(const TOIInput& input);

} // namespace Solver2D
