#pragma once
#include "Packer/StoredFields.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/BoxCollider.h"
#include "Runtime/Physics/Colliders/SphereCollider.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Tests/Support/ScriptWorld.h"

/// 3D physics with scripts and without a player, for one test. It speaks in engine classes:
///     PhysicsWorld world;
///     world.AddGround();
///     Rigidbody& crate = world.AddBody<BoxCollider>({0, 5, 0}, {{"m_Mass", 20}});
///     world.Run(2);
class PhysicsWorld {
public:
    static constexpr float kStep = 0.02f;
    static constexpr float kGravity = 9.81f;
    explicit PhysicsWorld(std::vector<void (*)()> moreAreas = {});

    static GameObject& Place(const Vector3f& position = {}, GameObject* parent = nullptr); // in world space
    /// Adds a component with these stored fields, and wakes it as if it came from a level.
    static Component& Add(GameObject& to, ClassID id, const StoredFields& fields);
    template <class T> static T& Add(GameObject& to, const StoredFields& fields = {}) {
        return static_cast<T&>(Add(to, T::kClassID, fields));
    }
    /// A game object with a body and a collider of unit size. The fields are the body's.
    template <class Shape> static Rigidbody& AddBody(const Vector3f& position, const StoredFields& fields = {}) {
        GameObject& object = Place(position);
        Add<Shape>(object);
        return Add<Rigidbody>(object, fields);
    }
    /// 200 m wide, with its top through the origin; turned about x so that it falls towards +z.
    static BoxCollider& AddGround(float degrees = 0);
    /// Fills stored fields and wakes the object again.
    static void Set(Object& object, const StoredFields& fields);

    void Step(int count = 1); // frames of one fixed step each
    void Run(float seconds) { Step(int(seconds / kStep + 0.5f)); }

private:
    ScriptWorld m_Scripts;
};

Quaternionf TurnAbout(const Vector3f& unitAxis, float degrees);
inline Transform& TransformOf(const Component& component) { return *component.GetGameObject()->GetTransform(); }
