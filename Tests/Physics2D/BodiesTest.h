#pragma once
#include "Runtime/Objects/TransformChanges.h"
#include "Tests/Physics2D/Scene2D.h"
#include <gtest/gtest.h>

struct Bodies2D : testing::Test, Scene2D {};
constexpr float kNaN = std::numeric_limits<float>::quiet_NaN(), kInfinity = std::numeric_limits<float>::infinity();
const StoredFields kWeightless = {{"m_GravityScale", 0}, {"m_AngularDrag", 0}};

inline void AnimateWithPhysics(const Scene2D::Thing& thing, const Vector3f& position) {
    thing->SetLocalPositionIfChanged(position);
    TransformChanges changes;
    changes.Take(*thing.operator->());
    changes.Send(kChangedByPhysicsAnimation);
}
