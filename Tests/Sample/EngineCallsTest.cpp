// Samples/Components/EngineCalls.h, which games take over as it is.
#include "Samples/Components/EngineCalls.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/PackedGame.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;

/// Plays in a child process, like the other tests here, which fork.
static void PlayInChild(void (*play)()) {
    // Failed expectations in the child don't reach the parent by themselves, so they are turned
    // into an exit code of 1.
    EXPECT_EXIT((play(), exit(testing::Test::HasFailure())), testing::ExitedWithCode(0), "");
}

// The same calls have to work for a Rigidbody and a Rigidbody2D. Gravity is off for both, as it
// would change the vertical speed that is compared exactly.
TEST(EngineCalls, MoveBodiesOfBothKindsAndNameAMissingComponent) {
    PlayInChild([] {
        PackedGame game({{"Yard", [](auto& scene) {
                              AddComponent(Place(scene, "Ball"), "Rigidbody", {{"m_UseGravity", false}});
                              AddComponent(Place(scene, "Disc"), "Rigidbody2D", {{"m_GravityScale", 0}});
                          }}});
        for (const char* name : {"Ball", "Disc"}) {
            const Ref<GameObject> body = GameObject::Find(name);
            Engine::SetVelocity(body, {1, 0, 0});
            // With the default mass of 1, this adds 50 * 0.02 = 1 to the upward speed.
            Engine::Push(body, {0, 50, 0}); // for one step of 0.02 s
            // At one step a frame this is 50 * 0.02 = 1 second, so a speed of 1 leads to x = 1.
            game.RunFrames(50);
            EXPECT_EQ(Engine::GetVelocity(body), Vector3(1, 1, 0)) << name;
            EXPECT_NEAR(body->transform()->position().x, 1, 0.05f) << name;

            EXPECT_THAT([&] { Engine::Walk(body, {}); },
                        testing::ThrowsMessage<InvalidOperationException>("\"" + std::string(name) +
                                                                          "\" has no CharacterController."));
        }
        // MoveTo needs a Rigidbody, and the disc has only the 2D kind.
        EXPECT_THAT([] { Engine::MoveTo(GameObject::Find("Disc"), {}); },
                    testing::ThrowsMessage<InvalidOperationException>("\"Disc\" has no Rigidbody."));
    });
}

TEST(EngineCalls, APlatformThatIsMovedCarriesACrate) {
    PlayInChild([] {
        PackedGame game({{"Yard", [](auto& scene) {
                              const Ref<Transform> platform = Place(scene, "Platform");
                              AddComponent(platform, "BoxCollider", {{"m_Size", Vector3(5, 1, 5)}});
                              AddComponent(platform, "Rigidbody", {{"m_IsKinematic", true}});
                              // The platform's top is at 0.5, and so is the bottom of a crate with
                              // the default size of 1: it rests there from the start.
                              const Ref<Transform> crate = Place(scene, "Crate", {0, 1, 0});
                              AddComponent(crate, "BoxCollider");
                              AddComponent(crate, "Rigidbody");
                          }}});
        const Ref<GameObject> platform = GameObject::Find("Platform"), crate = GameObject::Find("Crate");
        for (int frame = 1; frame <= 100; ++frame) {
            // The target is computed from the frame and not from the current position, so errors
            // don't add up. After 100 frames it is 1.
            Engine::MoveTo(platform, {0.01f * float(frame), 0, 0});
            game.RunFrames();
        }
        EXPECT_NEAR(platform->transform()->position().x, 1, 0.02f);
        // The crate is moved only by its contact with the platform and may lag a little, hence the
        // wider tolerance.
        EXPECT_NEAR(crate->transform()->position().x, 1, 0.1f);
    });
}

TEST(EngineCalls, AHostMakesThingsForAllAndOwnsThem) {
    PlayInChild([] {
        PackedGame game({{"Yard", [](auto&) {
                              // The prefab needs a NetworkView to be created for all, and must be
                              // added as a resource so that Load finds it by name.
                              const Ref<Transform> boat = MakePrefab("Boat");
                              AddComponent(boat, "NetworkView");
                              AddResource("Boat", boat);
                          }}});
        ASSERT_TRUE(Engine::Host(3, 0 /* any free port */));
        const Ref<GameObject> boat = Engine::InstantiateForAll(Resources::Load<GameObject>("Boat"), {1, 2, 3});
        EXPECT_EQ(boat->transform()->position(), Vector3(1, 2, 3));
        EXPECT_TRUE(Engine::IsMine(boat));
        // The host is player 0.
        EXPECT_EQ(Engine::GetOwner(boat), 0);
        Engine::DestroyForAll(boat);
        // The object is gone only after a frame has run; from then on the reference counts as
        // null.
        game.RunFrames();
        EXPECT_FALSE(boat);
        Engine::Leave();
    });
}
