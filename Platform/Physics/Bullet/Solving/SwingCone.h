#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"

// The elliptic cone in which two limited swings hold a limb. A swing is a rotation vector about y and z, and the cone's
// border is an ellipse among them.
namespace PhysicsKit {

/// Returns the point of an ellipse that is nearest to a point outside of it.
btVector3 GetNearestOnEllipse(const btVector3& point, const btVector3& radii);

/// Returns the axis about which a turn changes the swing along this direction: the exact gradient. About any other
/// axis, the limit would add energy.
btVector3 GetSwingGradient(const btVector3& swing, const btVector3& direction);

} // namespace PhysicsKit
