#pragma once
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Tests/Physics/PhysicsTest.h"

struct Mechanics : PhysicsTest {
    static Collider& ColliderOf(Rigidbody& body) { return *body.GetGameObject()->FindComponent<Collider>(); }

    /// Adds a body that lies on ground of that slope. It never sleeps, which would stop it for the wrong reason.
    template <class Shape> static Rigidbody& AddOnSlope(float degrees, float x = 0) {
        Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}, {"m_MaxAngularVelocity", 100}});
        const Quaternionf slope = TurnAbout({1, 0, 0}, degrees);
        Rigidbody& body = AddBody<Shape>(RotateVector(slope, {x, 0.498f, 0}), {{"m_AngularDrag", 0}});
        TransformOf(body).SetRotation(slope);
        return body;
    }
    float MeasureAcceleration(const Rigidbody& body) {
        Run(0.6f);
        const float before = Magnitude(body.GetVelocity());
        Run(1);
        return Magnitude(body.GetVelocity()) - before;
    }

    /// A cart of 100 kg on four wheels of 1 kg, which rolls along z.
    static Rigidbody& AddCart(const Vector3f& position, const Quaternionf& rotation) {
        Rigidbody& cart = AddBody<BoxCollider>(position, {{"m_Mass", 100}});
        for (float x : {-1.0f, 1.0f})
            for (float z : {-1.0f, 1.0f})
                Add<WheelCollider>(
                    Place(position + Vector3f{x, -0.5f, z}, cart.GetGameObject()),
                    {{"m_Radius", 0.3}, {"m_SuspensionDistance", 0.2}, {"m_SuspensionSpring", {2500, 300, 0}}});
        TransformOf(cart).SetRotation(rotation);
        return cart;
    }

    /// A car of 1000 kg, with its wheels on the ground.
    static Rigidbody& AddCar(float z) {
        GameObject& object = Place({0, 0.6f, z});
        Add<BoxCollider>(object, {{"m_Size", {1.8f, 0.8f, 4.2f}}, {"m_Center", {0, 0.4f, 0}}});
        Rigidbody& car = Add<Rigidbody>(object, {{"m_Mass", 1000}});
        for (float x : {-0.8f, 0.8f})
            for (float side : {-1.3f, 1.3f})
                Add<WheelCollider>(Place({x, 0.6f, z + side}, &object), {{"m_Radius", 0.35},
                                                                         {"m_SuspensionDistance", 0.3},
                                                                         {"m_SuspensionSpring", {35000, 4000, 0}},
                                                                         {"m_SidewaysFriction.stiffnessFactor", 0.15}});
        return car;
    }

    static void AddPit(float width) {
        AddGround();
        for (float side : {-0.5f, 0.5f}) {
            Add<BoxCollider>(Place({side * (width + 1), 5, 0}), {{"m_Size", {1, 10, 6}}});
            Add<BoxCollider>(Place({0, 5, side * (width + 1)}), {{"m_Size", {6, 10, 1}}});
        }
    }

    /// Bricks of 1 by 0.5 m, in bond. Every second row begins and ends with half a brick.
    static std::vector<Rigidbody*> AddWall(int rows, int columns, float thickness) {
        std::vector<Rigidbody*> bricks;
        for (int row = 0; row < rows; ++row)
            for (int i = 0; i < columns + row % 2; ++i) {
                const float left = std::max(float(i) - 0.5f * float(row % 2), 0.0f);
                const float right = std::min(float(i + 1) - 0.5f * float(row % 2), float(columns));
                Rigidbody& brick = AddBody<BoxCollider>({(left + right) / 2, 0.25f + 0.5f * float(row), 0});
                TransformOf(brick).SetLocalScale({right - left - 0.01f, 0.5f, thickness});
                bricks.push_back(&brick);
            }
        return bricks;
    }
};
inline float Sine(float degrees) { return std::sin(ToKitAngle(degrees)); }
inline float Cosine(float degrees) { return std::cos(ToKitAngle(degrees)); }
