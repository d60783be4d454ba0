#include "Runtime/Physics2D/Joints/Joint2D.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/Collision2D.h"
#include "Tests/Physics2D/Scene2D.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>
#include <random>

namespace Api = UlmarEngine;

namespace {
/// Changes the scene from inside contact messages.
struct Meddler : Api::ScriptBehaviour {
    static void Describe(Script::Description<Meddler>& type) {
        type.Class<Api::ScriptBehaviour>("Meddler");
        for (const char* message : {"OnCollisionEnter2D", "OnCollisionExit2D", "OnTriggerEnter2D", "OnTriggerExit2D"})
            type.Method(message, &Meddler::Meddle);
    }
    void Meddle() { change(); }
    std::function<void()> change;
};
struct StayingMeddler : Meddler {
    static void Describe(Script::Description<StayingMeddler>& type) {
        type.Class<Meddler>("StayingMeddler");
        for (const char* message : {"OnCollisionStay2D", "OnTriggerStay2D"})
            type.Method(message, &StayingMeddler::MeddleAgain);
    }
    void MeddleAgain() { change(); }
};

struct Churn : Scene2D {
    size_t Below(size_t count) { return random() % count; }
    Vector3f Around() { return Vector3f{float(Below(300)), float(Below(300)), 0} / 100; }

    GameObject& Any() {
        PPtr<GameObject>& slot = objects[Below(std::size(objects))];
        if (!slot) {
            slot = MakeCrate(Around()).gameObject;
            const auto half = Wrap<Api::GameObject>(slot.Deref());
            const Api::Ref<Meddler> meddler =
                Below(4) ? half->AddComponent<Meddler>() : Api::Ref<Meddler>(half->AddComponent<StayingMeddler>());
            meddler->change = [this, id = slot.GetInstanceID()] {
                log.push_back(float(id));
                if (changesLeft-- > 0) Change();
            };
        }
        return *slot;
    }

    static void Add(GameObject& object, const char* className, const StoredFields& fields) {
        Component* added = object.AddComponent(ClassRegistry::NameToClassID(className));
        if (!added) return;
        SetFields(added, fields);
        added->AwakeAfterLoad(kAwakeFieldsWritten);
    }

    /// Makes a random change, of a kind that may also happen inside a message.
    void Change() {
        static const char* colliders[] = {"BoxCollider2D", "CircleCollider2D", "EdgeCollider2D", "PolygonCollider2D"};
        static const char* joints[] = {"HingeJoint2D", "SliderJoint2D", "SpringJoint2D", "DistanceJoint2D",
                                       "WheelJoint2D"};
        GameObject &object = Any(), &other = Any();
        auto* body = object.FindComponent<Rigidbody2D>();
        auto* collider = object.FindComponent<Collider2D>();
        switch (Below(10)) {
        case 0: return Add(object, colliders[Below(std::size(colliders))], {{"m_IsTrigger", Below(3) == 0}});
        case 1:
            return Add(object, joints[Below(std::size(joints))],
                       {{"m_ConnectedRigidBody", other.FindComponent<Rigidbody2D>()}});
        case 2: return body ? body->SetIsKinematic(Below(3) == 0) : Add(object, "Rigidbody2D", {});
        case 3: return object.SetActive(Below(4) != 0);
        case 4: return collider ? collider->SetEnabled(Below(4) != 0) : void();
        case 5: return collider ? collider->SetIsTrigger(Below(3) == 0) : void();
        case 6:
            object.GetTransform()->SetParent(Below(2) ? other.GetTransform() : nullptr, SetParentMode::KeepLocalPose);
            return;
        case 7: return object.SetLayer(int(Below(3)));
        default: return object.GetTransform()->SetPosition(Around());
        }
    }

    /// The next step looks at every body, contact and pair, as plain loops would.
    void WakeAllLists() {
        Solver2D::World& world = GetPhysics2DWorld();
        for (const Solver2D::Body& body : world.GetBodies()) world.Mark(body);
        for (const Solver2D::Contact& contact : world.GetContactManager().GetContacts())
            world.GetContactManager().Mark(contact);
        for (const PPtr<GameObject>& object : objects)
            if (auto* body = object ? object->FindComponent<Rigidbody2D>() : nullptr)
                body->SetGameObjectMessagesMask(0);
    }

    std::mt19937 random;
    int changesLeft = 0;    // how many changes this step's messages may still make
    std::vector<float> log; // the IDs of objects that got a message, and poses
    PPtr<GameObject> objects[24];
};
struct Churn2D : testing::Test, Churn {};

/// Poses and messages of a scene that is left alone for long enough to fall asleep, again and again.
std::vector<float> PlaySleepyScene(bool usesPlainLoops) {
    Churn scene;
    scene.MakeFloor();
    for (int round = 0; round < 300; ++round) {
        scene.Change();
        for (int step = 0; step < 50; ++step) {
            if (usesPlainLoops) scene.WakeAllLists();
            scene.changesLeft = round % 8 == 0 && step == 0;
            scene.Step();
            TakeReports();
            for (const PPtr<GameObject>& object : scene.objects) {
                if (!object) continue;
                const Vector3f position = object->GetTransform()->GetPosition();
                scene.log.insert(scene.log.end(), {position.x, position.y, object->GetTransform()->GetRotation().z});
            }
        }
    }
    return scene.log;
}
} // namespace

// Touching objects gain, lose and change components in random order. Most useful with the sanitizers.
TEST_F(Churn2D, LeavesEveryColliderOnItsBodyAndNothingBehind) {
    const Thing floor = MakeFloor();
    for (int round = 0; round < 4000; ++round) {
        Change();
        GameObject& victim = Any();
        ::Object* doomed[] = {&victim, victim.FindComponent<Rigidbody2D>(), victim.FindComponent<Collider2D>()};
        if (const size_t choice = Below(8); choice < std::size(doomed) && doomed[choice])
            DestroyObjectChecked(doomed[choice]);
        changesLeft = 2;
        Step();
        TakeReports(); // about joints to their own body, and about bodies that a joint still needs

        for (const PPtr<GameObject>& object : objects) {
            const Collider2D* collider = object ? object->FindComponent<Collider2D>() : nullptr;
            if (!collider || collider->GetFixtures().empty()) continue;
            ASSERT_TRUE(collider->IsActiveAndEnabled()) << round;
            ASSERT_EQ(collider->GetAttachedRigidbody(), FindAttachedRigidbody2D(*object)) << round;
        }
    }
    for (const PPtr<GameObject>& object : objects)
        if (object) DestroyObjectChecked(object);
    DestroyObjectChecked(floor.gameObject);
    EXPECT_EQ(GetPhysics2DWorld().GetBodies().size(), 1u);
    EXPECT_TRUE(GetPhysics2DWorld().GetJoints().empty());
    EXPECT_TRUE(GetPhysics2DGroundBody().GetFixtures().empty());
}

TEST(SleepingBodies2D, AreSkippedWithoutAnyChangeToPosesOrMessages) {
    EXPECT_TRUE(PlaySleepyScene(false) == PlaySleepyScene(true));
}
