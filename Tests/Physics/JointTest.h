#pragma once
#include "Runtime/Math/Rotations.h"
#include "Runtime/Physics/Joints/ConfigurableJoint.h"
#include "Runtime/Physics/Joints/HingeJoint.h"
#include "Tests/Physics/PhysicsTest.h"
#include <limits>
#include <numbers>

using namespace Ulmar;

constexpr float kPi = std::numbers::pi_v<float>;

struct Joints : PhysicsTest {
    Joints() { Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}}); }
    static Rigidbody& AddFloating(const Vector3f& position = {}) {
        return AddBody<SphereCollider>(position, {{"m_UseGravity", false}, {"m_AngularDrag", 0}});
    }
    template <class T> static T& Join(Rigidbody& body, const StoredFields& fields = {}) {
        return Add<T>(*body.GetGameObject(), fields);
    }
    /// Hangs a ball below another one, or below the origin, by a joint that only pulls.
    static Rigidbody& HangBall(const Rigidbody* above, float length, float mass,
                               float breakForce = std::numeric_limits<float>::infinity()) {
        const Vector3f top = above ? TransformOf(*above).GetPosition() : Vector3f();
        Rigidbody& ball = AddBody<SphereCollider>(top - Vector3f{0, length, 0}, {{"m_Mass", mass}});
        TransformOf(ball).SetLocalScale(Vector3f{1, 1, 1} * (length / 2));
        Join<ConfigurableJoint>(ball, {{"m_ConnectedBody", above},
                                       {"m_AutoConfigureConnectedAnchor", false},
                                       {"m_Anchor", {0, 0, 0}},
                                       {"m_ConnectedAnchor", {0, 0, 0}},
                                       {"m_XMotion", 1},
                                       {"m_YMotion", 1},
                                       {"m_ZMotion", 1},
                                       {"m_LinearLimit.limit", length},
                                       {"m_BreakForce", breakForce}});
        return ball;
    }
    /// Moves a body from the origin at 4 m/s, as a script does.
    void MoveAlongX(Rigidbody& body, int steps) {
        for (int step = 0; step < steps; ++step) {
            TransformOf(body).SetPosition({4 * kStep * float(step), 0, 0});
            Step();
        }
    }
    static float DegreesAbout(int axis, const Rigidbody& body) {
        const Quaternionf q = body.GetRotation();
        return std::remainder(2 * std::atan2(Vector3f{q.x, q.y, q.z}[axis], q.w) * 180 / kPi, 360.0f);
    }
    /// Applies a steady torque until the body rests against its limit, and returns its angle in degrees.
    float PushAbout(int axis, float torque, Rigidbody& body) {
        Vector3f vector;
        vector[axis] = torque;
        for (int i = 0; i < 150; ++i) {
            body.AddTorque(vector, Rigidbody::ForceMode::Force);
            Step();
        }
        return DegreesAbout(axis, body);
    }
    /// Returns the average period of the first four oscillations about 0 in seconds, or 0 if there are fewer.
    float MeasurePeriod(auto value) {
        std::vector<float> crossings;
        for (int step = 0; step < 2000 && crossings.size() < 5; ++step) {
            const float before = value();
            Step();
            if (before < 0 && value() >= 0) crossings.push_back((float(step) + before / (before - value())) * kStep);
        }
        return crossings.size() == 5 ? (crossings[4] - crossings[0]) / 4 : 0;
    }
};
