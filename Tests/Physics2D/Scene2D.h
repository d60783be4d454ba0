#pragma once
#include "Packer/StoredFields.h"
#include "Runtime/Bindings/Physics2D/BindPhysics2D.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Colliders/BoxCollider2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Physics2D/RegisterPhysics2D.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Tests/Support/ScriptWorld.h"
#include <functional>

/// An engine with 2D physics and scripts, for tests and benchmarks.
struct Scene2D {
    struct Part {
        const char* className;
        StoredFields fields = {};
    };
    struct Thing {
        GameObject* gameObject;
        Transform* operator->() const { return gameObject->GetTransform(); }
        template <class T> T& Get() const { return *gameObject->FindComponent<T>(); }
        Solver2D::Body& GetBody() const { return *Get<Rigidbody2D>().GetBody(); }
    };

    ScriptWorld scripts{{RegisterSettings, RegisterPhysics2D, BindPhysics2D}};

    /// It wakes once all fields are set, as if it came from a level.
    static Thing Make(const Vector3f& localPosition, const std::vector<Part>& parts, const Thing* parent = nullptr) {
        const Thing thing{GameObject::Create("Thing")};
        thing.gameObject->SetActive(false);
        if (parent) thing->SetParent(parent->operator->(), SetParentMode::KeepLocalPose);
        thing->SetLocalPosition(localPosition);
        for (const Part& part : parts) {
            Component* component = thing.gameObject->AddComponent(ClassRegistry::NameToClassID(part.className));
            SetFields(component, part.fields);
            component->CheckConsistency();
        }
        thing.gameObject->SetActive(true);
        return thing;
    }
    static Thing MakeCrate(const Vector3f& position, const StoredFields& body = {}) {
        return Make(position, {{"Rigidbody2D", body}, {"BoxCollider2D"}});
    }
    /// Its top is at y = 0.
    static Thing MakeFloor(float width = 100) {
        return Make({0, -0.5f, 0}, {{"BoxCollider2D", {{"m_Size.x", width}}}});
    }

    /// Each step lasts 0.02 seconds.
    static void Step(int steps = 1) {
        for (int i = 0; i < steps; ++i) gPlayerLoopCallbacks.stepPhysics2D();
    }

    /// The steps that are due, and then the poses that this frame shows.
    static void RunFrame(const std::function<void()>& fixedUpdate = [] {}) {
        GetTimeManager().Update();
        while (GetTimeManager().StepFixedTime()) {
            fixedUpdate();
            Step();
        }
        gPlayerLoopCallbacks.interpolateBodies2D();
    }
};
