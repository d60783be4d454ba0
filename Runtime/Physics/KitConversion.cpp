#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Core/Report.h"

bool RequireFinitePose(const PhysicsKit::Pose& pose) {
    const auto& [p, q] = pose;
    for (float value : {p.x, p.y, p.z, q.x, q.y, q.z, q.w})
        if (!std::isfinite(value)) {
            ReportError("Invalid parameter because it was infinity or nan.");
            return false;
        }
    return true;
}
