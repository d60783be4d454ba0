#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Physics/PhysicsTest.h"

using StoredSizes = PhysicsTest;

// Files hold no names, so a field or a padding too many shifts all that follows.
TEST_F(StoredSizes, EachClassHasTheSizeThatFilesGiveIt) {
    constexpr size_t kReference = 8, kVector = 12, kWord = 4, kLimit = 16, kDrive = 16;
    constexpr size_t kCollider = 2 * kReference + kWord;
    constexpr size_t kJoint = 2 * kReference + 2 * kWord + 1; // its last flag is not padded
    constexpr size_t kAnchors = 2 * kVector + kWord;
    const std::pair<const char*, size_t> sizes[] = {
        {"PhysicsManager", kVector + kReference + 7 * kWord + 33 * kWord},
        {"PhysicMaterial", kWord + 7 * kWord + kVector},
        {"Rigidbody", kReference + 6 * kWord},
        {"ConstantForce", kReference + kWord + 4 * kVector},
        {"BoxCollider", kCollider + 2 * kVector},
        {"SphereCollider", kCollider + kWord + kVector},
        {"CapsuleCollider", kCollider + 3 * kWord + kVector},
        {"MeshCollider", kCollider + kWord + kReference},
        {"RaycastCollider", kCollider + kVector + kWord},
        {"WheelCollider", kReference + kVector + 17 * kWord},
        {"CharacterController", kReference + 6 * kWord + kVector},
        {"FixedJoint", kJoint},
        {"SpringJoint", kJoint + kAnchors + 4 * kWord},
        {"HingeJoint", kJoint + kAnchors + kVector + 13 * kWord},
        {"CharacterJoint", kJoint + kAnchors + 2 * kVector + 4 * kLimit},
        {"ConfigurableJoint", kJoint + kAnchors + 5 * kVector + 15 * kWord + 5 * kLimit + 6 * kDrive},
    };
    for (auto [name, size] : sizes) {
        SerializedBytes bytes;
        WriteObjectToVector(*CreateObjectAsleep(ClassRegistry::NameToClassID(name)), bytes);
        EXPECT_EQ(bytes.size(), size) << name;
    }
}
