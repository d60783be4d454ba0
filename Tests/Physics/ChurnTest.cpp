#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Sdk.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Runtime/Physics/Colliders/RaycastCollider.h"
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Runtime/Physics/Joints/HingeJoint.h"
#include "Runtime/Physics/Joints/SpringJoint.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Tests/Physics/PhysicsTest.h"
#include "Tests/Support/TestMeshes.h"
#include <random>

using Churn = PhysicsTest;

// A game creates a scene for each level. Allocating its pools again each time would fragment the heap.
TEST(Scenes, HandTheirPoolsToTheNext) {
    struct : PhysicsKit::Allocator {
        size_t bytes = 0;
        void* Allocate(size_t size) override {
            bytes += size;
            return ::operator new(size, std::align_val_t(kAlignment));
        }
        void Free(void* memory) override { ::operator delete(memory, std::align_val_t(kAlignment)); }
    } allocator;
    struct : PhysicsKit::OutputStream {
        void Report(Code, const char*, const char*, int) override {}
    } output;
    const auto sdk = PhysicsKit::Sdk::Create(allocator, output);
    sdk->CreateScene();
    const size_t bytesOfFirst = std::exchange(allocator.bytes, 0);
    sdk->CreateScene();
    EXPECT_LT(allocator.bytes, bytesOfFirst / 20);
}

// Adds, changes and destroys components in random order, between steps in which all of them touch. Run it with
// sanitizers.
TEST_F(Churn, LeavesEveryShapeOnItsBodyAndNothingBehind) {
    const ClassID colliders[] = {BoxCollider::kClassID,  SphereCollider::kClassID,  CapsuleCollider::kClassID,
                                 MeshCollider::kClassID, RaycastCollider::kClassID, WheelCollider::kClassID};
    const ClassID joints[] = {Ulmar::FixedJoint::kClassID, Ulmar::HingeJoint::kClassID, Ulmar::SpringJoint::kClassID,
                              Ulmar::CharacterJoint::kClassID};
    std::mt19937 random;
    auto below = [&](size_t count) { return random() % count; };
    auto around = [&] { return Vector3f{float(below(300)), float(below(300)), float(below(300))} / 100; };
    Mesh& mesh = MakeGridMesh(3, 3);
    AddGround();
    PPtr<GameObject> objects[24];
    auto any = [&]() -> GameObject& {
        PPtr<GameObject>& slot = objects[below(std::size(objects))];
        if (!slot) slot = &Place(around());
        return *slot;
    };

    for (int round = 0; round < 6000; ++round) {
        GameObject& object = any();
        Rigidbody* body = object.FindComponent<Rigidbody>();
        Collider* collider = object.FindComponent<Collider>();
        switch (below(14)) {
        case 0:
        case 1:
            if (auto* added = DynamicCast<MeshCollider>(object.AddComponent(colliders[below(std::size(colliders))])))
                Set(*added, {{"m_Mesh", &mesh}, {"m_Convex", below(2)}});
            break;
        case 2:
        case 3:
            if (!body) body = &Add<Rigidbody>(object);
            Set(*body, {{"m_IsKinematic", below(4) == 0}, {"m_CollisionDetection", below(3)}, {"m_Interpolate", 1}});
            break;
        case 4:
            if (Rigidbody* other = any().FindComponent<Rigidbody>(); body)
                Set(*object.AddComponent(joints[below(std::size(joints))]),
                    {{"m_ConnectedBody", other}, {"m_BreakForce", 1 + below(500)}});
            break;
        case 5: object.SetActive(below(4)); break;
        case 6:
            object.GetTransform()->SetParent(below(2) ? any().GetTransform() : nullptr, SetParentMode::KeepWorldPose);
            break;
        case 7: object.GetTransform()->SetPosition(around()); break;
        case 8: object.GetTransform()->SetLocalScale(around()); break;
        case 9:
            if (collider) collider->SetIsTrigger(below(2));
            break;
        case 10: DestroyObjectChecked(below(2) ? (Component*)body : collider); break;
        case 11:
            if (below(4) == 0) DestroyObjectChecked(&object);
            break;
        default: Step();
        }
        TakeReports(); // expected: wheels may have no body, and nested scales may exceed the kit's range

        for (Collider* each : FindObjectsOfClass<Collider>()) {
            if (!each->GetShape()) continue;
            ASSERT_TRUE(each->IsActive());
            ASSERT_EQ(&each->GetShape()->GetActor().GetScene(), GetPhysicsScene());
            ASSERT_TRUE(std::isfinite(Magnitude(each->GetBounds().center)));
        }
    }
    DestroySceneObjects();
    EXPECT_TRUE(GetPhysicsScene()->IsEmpty());
    EXPECT_TRUE(GetParkedScene()->IsEmpty());
}

// A player's machine that has worked once works at each start. While it stands still, each piece is another object.
TEST_F(Churn, WhatIsBuiltAnewFallsExactlyAsBefore) {
    for (int i = 0; i < 40; ++i) Add<BoxCollider>(Place({float(i % 8) - 3.5f, -0.5f, float(i / 8) - 2}));
    std::vector<GameObject*> pieces;
    const auto addPieces = [&] {
        while (pieces.size() < 12) pieces.push_back(Add<Rigidbody>(Place(), {{"m_IsKinematic", true}}).GetGameObject());
    };
    addPieces();
    std::vector<Vector3f> first;
    for (int round = 0; round < 4; ++round) {
        std::vector<Rigidbody*> heap;
        for (int i = 0; i < 12; ++i) {
            DestroyObjectChecked(pieces[i]);
            const Vector3f place{0.3f * float(i % 3), 1 + 1.1f * float(i), 0.1f * float(i % 4)};
            heap.push_back(i % 4 ? &AddBody<BoxCollider>(place) : &AddBody<SphereCollider>(place));
        }
        Run(5);
        pieces.clear();
        addPieces();
        std::vector<Vector3f> places;
        for (Rigidbody* body : heap) {
            places.push_back(TransformOf(*body).GetPosition());
            DestroyObjectChecked(body->GetGameObject());
        }
        if (round == 0) first = places;
        EXPECT_EQ(places, first) << "in round " << round;
    }
}
