/*
 * Builds small physics scenes for tests and moves them on in fixed steps. Construction registers
 * the physics areas through the script world; objects are then placed, given components whose
 * stored fields are written before they wake, and stepped one frame at a time.
 */
#include "Tests/Support/PhysicsWorld.h"
#include "Runtime/Bindings/Physics/BindPhysics.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Physics/RegisterPhysics.h"
#include "Runtime/Settings/RegisterSettings.h"

static std::vector<void (*)()> WithPhysics(std::vector<void (*)()> areas) {
    areas.insert(areas.begin(), {RegisterSettings, RegisterMeshes, RegisterPhysics, BindPhysics});
    return areas;
}

PhysicsWorld::PhysicsWorld(std::vector<void (*)()> moreAreas) : m_Scripts(WithPhysics(std::move(moreAreas))) {}

GameObject& PhysicsWorld::Place(const Vector3f& position, GameObject* parent) {
    GameObject& object = *GameObject::Create("Thing");
    if (parent) object.GetTransform()->SetParent(parent->GetTransform(), SetParentMode::KeepLocalPose);
    // Set after the parent, because the position is in world space: parenting later with
    // KeepLocalPose would move the object.
    object.GetTransform()->SetPosition(position);
    return object;
}

Component& PhysicsWorld::Add(GameObject& to, ClassID id, const StoredFields& fields) {
    Component& component = *to.AddComponent(id);
    if (fields.empty()) return component;
    // AddComponent left the component active with its defaults, so it is deactivated before its
    // fields change, then woken with them.
    component.Deactivate(DeactivateMode::Inactive);
    SetFields(&component, fields);
    component.AwakeAfterLoad(kAwakeActivated);
    return component;
}

BoxCollider& PhysicsWorld::AddGround(float degrees) {
    GameObject& ground = Place();
    ground.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, degrees));
    // The box is 2 high with its centre 1 below the origin, so its top is at -1 + 2 / 2 = 0.
    return Add<BoxCollider>(ground, {{"m_Size", {200, 2, 200}}, {"m_Center", {0, -1, 0}}});
}

void PhysicsWorld::Set(Object& object, const StoredFields& fields) {
    SetFields(&object, fields);
    object.AwakeAfterLoad(kAwakeFieldsWritten);
}

void PhysicsWorld::Step(int count) {
    for (int i = 0; i < count; ++i) {
        m_Scripts.RunFrame(kStep);
        gPlayerLoopCallbacks.stepPhysics();
    }
}

Quaternionf TurnAbout(const Vector3f& unitAxis, float degrees) {
    const float half = ToKitAngle(degrees) / 2;
    const Vector3f axis = unitAxis * std::sin(half);
    return {axis.x, axis.y, axis.z, std::cos(half)};
}
