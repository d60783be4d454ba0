#pragma once
#include <cstddef>

namespace PhysicsKit {

class BulletJoint;

/// A joint of an island, and where its rows are.
struct JointSpan {
    BulletJoint* joint;
    size_t firstRow = 0;
    size_t rowCount = 0;
};

} // namespace PhysicsKit
