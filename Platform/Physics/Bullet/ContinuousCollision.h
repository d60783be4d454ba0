#pragma once
#include <vector>

namespace PhysicsKit {

class BulletScene;
class BulletShape;

/// Motion clamping: between the solver and integration, the skeleton of each fast shape is swept along the step's
/// translation, and its body stops short where it hits. The body keeps its velocity; the shape around the skeleton then
/// overlaps the obstacle, and the next step has an ordinary contact.
///
/// Shapes without a skeleton only keep their middle outside of what is immovable or large.
class ContinuousCollision {
public:
    /// Sets BulletActor::motionFraction of the bodies that have to stop short, and takes from BulletActor::shift what
    /// would carry a shape's middle into an obstacle.
    void ClampMotions(BulletScene& scene, float seconds);

private:
    std::vector<BulletShape*> m_Shapes; // the shapes of simulated bodies that have a skeleton
};

} // namespace PhysicsKit
