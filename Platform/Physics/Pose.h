#pragma once

namespace PhysicsKit {

struct Vec3 {
    float x = 0, y = 0, z = 0;
    bool operator==(const Vec3&) const = default;
};

struct Quat {
    float x = 0, y = 0, z = 0, w = 1;
    bool operator==(const Quat&) const = default;
};

struct Pose {
    Vec3 position;
    Quat rotation; // of any length above 0: the kit normalises it
    bool operator==(const Pose&) const = default;
};

/// A box along the world's axes.
struct Bounds {
    Vec3 min, max;
};

constexpr float kUnlimited = 3.4028235e38f; // the largest float

} // namespace PhysicsKit
