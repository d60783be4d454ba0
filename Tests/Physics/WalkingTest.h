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
    /// Turns a block about a place. Its centre is given from there, as it lies before the turn.
    static GameObject& AddTurnedBlock(const Vector3f& place, const Quaternionf& turn, const Vector3f& size,
                                      const Vector3f& center, GameObject* parent = nullptr) {
        GameObject& block = Place(place, parent);
        block.GetTransform()->SetRotation(turn);
        Add<BoxCollider>(block, {{"m_Size", {size.x, size.y, size.z}}, {"m_Center", {center.x, center.y, center.z}}});
        return block;
    }
    static Quaternionf Uphill(float degrees) { return TurnAbout({1, 0, 0}, -degrees); } // towards z
    /// Moves in strides, each a little downwards as if by gravity. Returns the flags of the last move.
    uint32_t Walk(const Vector3f& way, float stride = 0.05f) {
        const int count = int(Magnitude(way) / stride + 0.5f);
        for (int i = 0; i < count; ++i) walker.Move(way / float(count) + Vector3f{0, -0.02f, 0});
        return walker.GetCollisionFlags();
    }
    /// Moves once more. Returns how far that got it, which is 0 for a character that rests and doesn't tremble.
    float MoveOn(const Vector3f& motion) {
        const Vector3f start = Position();
        walker.Move(motion);
        return Magnitude(Position() - start);
    }
    Vector3f Position() const { return TransformOf(walker).GetPosition(); }
    void Restart() { TransformOf(walker).SetPosition({0, kStanding, 0}); }

    BoxCollider& ground = AddGround();
    CharacterController& walker = Add<CharacterController>(Place({0, kStanding, 0}), {{"m_Radius", 0.5f}});
};
