#pragma once

namespace PhysicsKit {

/// The locked axes of one joint, solved together and exactly. Row by row they converge slowly wherever the anchor is
/// far from a centre of mass: the joint sags, and the overshoot that follows breaks it too early.
struct LockBlock {
    static constexpr int kMaxRows = 6;
    int count = 0;
    int rows[kMaxRows];               // in the solver's list
    float matrix[kMaxRows][kMaxRows]; // lower triangle: the speed of row i after a unit impulse on row j

    /// LDL decomposition, in place. A row that frozen axes leave nothing to do gets no impulse.
    void Factorize();
    /// Turns the speeds that are missing into the impulses that bring them.
    void Solve(float values[kMaxRows]) const;
};

} // namespace PhysicsKit
