#include "Platform/Physics/Bullet/Solving/SwingCone.h"

namespace PhysicsKit {

// Newton's method. One over the reach is almost linear in the divisor, so that few rounds are enough, also for flat
// ellipses.
btVector3 GetNearestOnEllipse(const btVector3& point, const btVector3& radii) {
    constexpr int kRounds = 4;
    const btVector3 squares = radii * radii;
    const btVector3 excess = point.absolute() * radii - squares;
    btVector3 divisor = squares + UniformVector(std::max(excess[excess.maxAxis()], 0.0f));
    for (int i = 0; i < kRounds; ++i) {
        const btVector3 onCircle = point * radii / divisor;
        const float reach = onCircle.length(); // 1 at the root
        divisor += UniformVector((reach - 1) * reach * reach / onCircle.dot(onCircle / divisor));
    }
    return point * squares / divisor;
}

btVector3 GetSwingGradient(const btVector3& swing, const btVector3& direction) {
    constexpr float kMinSine = 1e-3f;
    const float angle = swing.length();
    if (angle < kTinyLength) return direction;
    const btVector3 axis = swing / angle;
    const btVector3 sideways(0, -axis.z(), axis.y());
    const btVector3 turnSideways = sideways * std::cos(angle) + btVector3(std::sin(angle), 0, 0);
    return axis * axis.dot(direction) +
           turnSideways * (sideways.dot(direction) * angle / std::max(std::sin(angle), kMinSine));
}

} // namespace PhysicsKit
