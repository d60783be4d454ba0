#pragma once
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Tests/Support/IsNear.h"
#include "Tests/Support/PhysicsWorld.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr float kInfinite = std::numeric_limits<float>::infinity();
constexpr float kNotANumber = std::numeric_limits<float>::quiet_NaN();

struct PhysicsTest : testing::Test, PhysicsWorld {
    using PhysicsWorld::Run;

    /// Casts a ray. The result has no collider if nothing is hit.
    static RaycastHitRecord Cast(const Vector3f& origin, const Vector3f& direction, uint32_t layers = ~0u,
                                 float distance = kInfinite) {
        RaycastHitRecord hit;
        GetPhysicsManager().Raycast({origin, Normalize(direction)}, hit, layers, distance);
        return hit;
    }

    static PhysicMaterial* MakeMaterial(const StoredFields& fields) {
        auto* material = CreateObject<PhysicMaterial>();
        Set(*material, fields);
        return material;
    }
};
