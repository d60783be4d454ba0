#pragma once
#include <cstddef>

namespace PhysicsKit {

class BulletJoint;

/// A joint of an island, and where its rows are.
struct JointSpan {
    BulletJoint* joint;
    bool closesLoop = false; // together with joints before it
    bool sharesPull = false; // with joints after it
    size_t firstRow = 0;
    size_t rowCount = 0;
};

} // namespace PhysicsKit
