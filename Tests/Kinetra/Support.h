/*
 * Shared helpers for animation tests: comparisons that explain their failure, shorthands for turns
 * and curves, and a fixture that plays clips. In the fixture, clips go into the library first,
 * then a controller is built from a plan and an animator is started on both.
 */
#pragma once
#include "Packer/Animation/Rig.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Tests/Support/RuntimeAnimator.h"
#include <gtest/gtest.h>

using namespace kinetra;

inline testing::AssertionResult IsNear(const float4& a, const float4& b, float tolerance = 1e-4f) {
    // A NaN fails this comparison, so it is reported as a mismatch.
    if (length(a - b) <= tolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "(" << a.x << ", " << a.y << ", " << a.z << ", " << a.w << ") is not (" << b.x
                                       << ", " << b.y << ", " << b.z << ", " << b.w << ")";
}
inline testing::AssertionResult IsSameTurn(const float4& a, const float4& b, float tolerance = 1e-4f) {
    // q and -q are the same rotation, so a is flipped onto b's side before comparing.
    return IsNear(dot(a, b) < 0 ? -a : a, b, tolerance);
}
inline testing::AssertionResult IsNear(const xform& a, const xform& b, float tolerance = 1e-4f) {
    if (auto result = IsNear(a.t, b.t, tolerance); !result) return result << " in the translation";
    if (auto result = IsNear(a.s, b.s, tolerance); !result) return result << " in the scale";
    return IsSameTurn(a.q, b.q, tolerance);
}

inline float4 Turn(const float4& axis, float degrees) { return quatFromAxisAngle(axis, degrees * kRadiansPerDegree); }
inline Quaternionf ToQuaternion(const float4& q) { return {q.x, q.y, q.z, q.w}; }
inline float DegreesBetween(const float4& a, const float4& b) {
    // Both arguments grow with the lengths of a and b, so neither needs normalising: (1, 0, 0) and
    // (0, 2, 0) give atan2(2, 0), or 90 degrees. The result has no sign.
    return std::atan2(length(cross(a, b)), dot(a, b)) / kRadiansPerDegree;
}

/// A linear curve from one value to another, `length` seconds long.
template <class T> KeyedCurve<T> Ramp(const T& from, const T& to, float length = 1) {
    return LinearCurve<T>({{0, from}, {length, to}});
}

/// Fixture for animators: add clips, then start a controller that plays them.
class Playing : public testing::Test {
protected:
    /// A looping clip that holds the float "Value".
    MotionPlan Holding(float value, float length = 1) {
        return library.Add(MuscleClipBuilder().Loop().Float("", 1, "Value", Ramp(value, value, length)));
    }
    RuntimeAnimator& Start(const ControllerPlan& plan, const BuiltAvatar* avatar = nullptr) {
        // The old animator was started on the controller's data, so it goes before that data is
        // replaced. References returned by earlier calls end here.
        animator.reset();
        controller = BuildController(plan);
        EXPECT_STREQ(FindFault(*controller.constant), nullptr);
        return animator.emplace(*controller.constant, library.BySlot(controller),
                                avatar ? avatar->constant.Get() : nullptr);
    }
    RuntimeAnimator& StartClip(const MuscleClipBuilder& clip, const BuiltAvatar* avatar = nullptr,
                               StatePlan state = {}) {
        // Any motion already set in the given state is overwritten; its other settings are kept.
        state.motion = library.Add(clip);
        return Start({.layers = {{.states = {state}}}}, avatar);
    }

    // Members are destroyed in reverse order, so the animator goes before the controller and clips
    // it was started with.
    ClipLibrary library;
    BuiltController controller;
    std::optional<RuntimeAnimator> animator;
};
