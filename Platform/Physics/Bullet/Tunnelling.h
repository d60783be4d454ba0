#pragma once

namespace PhysicsKit {

class BulletScene;

/// Keeps the middle of each shape that physics moves outside of what is immovable or large, whatever its body's
/// detection mode. Contacts would push a thin shape out on the other side once its middle has passed, and meshes would
/// let go of it. Comes between the solver and integration, and changes BulletActor::shift.
void StopTunnelling(BulletScene& scene, float seconds);

} // namespace PhysicsKit
