#pragma once
#include "Runtime/Objects/ObjectDestruction.h"
#include "Tests/Support/IsNear.h"
#include "Tests/Support/ParticleWorld.h"

using namespace ParticleValues;

struct ParticleTest : testing::Test, ParticleWorld {
    explicit ParticleTest(std::vector<void (*)()> moreAreas = {}) : ParticleWorld(std::move(moreAreas)) {}

    static GameObject& Place(const Vector3f& position = {}, GameObject* parent = nullptr) {
        return PhysicsWorld::Place(position, parent);
    }
    static GameObject& PlaceTurned(const Vector3f& position, const Vector3f& axis, float degrees) {
        GameObject& object = Place(position);
        object.GetTransform()->SetRotation(TurnAbout(axis, degrees));
        return object;
    }
};

/// Enables a module that has a curve for each axis.
inline StoredFields Axes(const std::string& module, const FieldValue& x, const FieldValue& y, const FieldValue& z) {
    return {{module + ".enabled", true}, {module + ".x", x}, {module + ".y", y}, {module + ".z", z}};
}

const StoredFields kHundredASecond = {{"EmissionModule.rate", Constant(100)}};
