#pragma once
#include "Platform/Physics/Controller.h"
#include "Runtime/Physics/CharacterController.h"
#include "Tests/Physics/PhysicsTest.h"

using PhysicsKit::kCollidedAbove, PhysicsKit::kCollidedBelow, PhysicsKit::kCollidedSides;

/// A character of 2 m on a wide floor.
struct WalkingTest : PhysicsTest {
    static constexpr float kStanding = 1.08f; // its centre's height over the ground: half its own, and the skin width

    static BoxCollider& AddBlock(const Vector3f& center, const Vector3f& size) {
        return Add<BoxCollider>(Place(center), {{"m_Size", {size.x, size.y, size.z}}});
    }
    /// Moves in strides, each a little downwards as if by gravity. Returns the flags of the last move.
    uint32_t Walk(const Vector3f& way, float stride = 0.05f) {
        const int count = int(Magnitude(way) / stride + 0.5f);
        for (int i = 0; i < count; ++i) walker.Move(way / float(count) + Vector3f{0, -0.02f, 0});
        return walker.GetCollisionFlags();
    }
    Vector3f Position() const { return TransformOf(walker).GetPosition(); }
    void Restart() { TransformOf(walker).SetPosition({0, kStanding, 0}); }

    BoxCollider& ground = AddGround();
    CharacterController& walker = Add<CharacterController>(Place({0, kStanding, 0}), {{"m_Radius", 0.5f}});
};
