#pragma once
#include <vector>

namespace PhysicsKit {

class BulletScene;
class BulletShape;

/// Motion clamping: between the solver and integration, the skeleton of each fast shape is swept along the step's
/// translation, and its body stops short where it hits. The body keeps its velocity; the shape around the skeleton then
/// overlaps the obstacle, and the next step has an ordinary contact.
class ContinuousCollision {
public:
    /// Sets BulletActor::motionFraction of the bodies that have to stop short.
    void ClampMotions(BulletScene& scene);

private:
    std::vector<BulletShape*> m_Shapes; // the shapes of simulated bodies that have a skeleton
};

} // namespace PhysicsKit
