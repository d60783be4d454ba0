#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Settings/QualitySettings.h"
#include "ScriptApi/Physics/Collider.h"
#include "Tests/Particles/ParticleTest.h"

namespace {
struct Collisions : ParticleTest {
    /// A system that collides with the world.
    static ParticleSystem& AddColliding(const StoredFields& fields, GameObject* to = nullptr) {
        return AddSystem(StoredFields{{"CollisionModule.enabled", true}, {"CollisionModule.type", 1}} + fields, to);
    }
    /// Particles that fly down at 45 degrees from a height of 1, and so meet the ground after 0.5 s.
    static ParticleSystem& AddShower(const StoredFields& fields) {
        const StoredFields shower = {{"CollisionModule.enabled", true},
                                     {"InitialModule.startSpeed", Constant(2 * std::sqrt(2.f))},
                                     {"InitialModule.startLifetime", Constant(2)}};
        return AddSystem(Burst(10) + shower + fields,
                         &PlaceTurned({0, 1, 0}, {1, 0, 0}, 45.01f)); // all move mainly downwards
    }
    static std::pair<Vector3f, Vector3f> GetFirstInWorld(ParticleSystem& system) {
        const Matrix4x4f toWorld =
            system.GetSettings().moveWithTransform ? system.GetState().localToWorld : Matrix4x4f();
        return {toWorld.TransformPoint(system.GetParticles().position[0]),
                toWorld.TransformVector(system.GetParticles().velocity[0])};
    }
};

struct RayCounter : IRaycast {
    std::vector<std::pair<uint32_t, size_t>>
        windows; // for each batch of rays, the first particle and the number of rays
    IRaycast* const real = GetIRaycast();

    RayCounter() { SetIRaycast(this); }
    ~RayCounter() override { SetIRaycast(real); }
    size_t BatchIntersect(std::span<const Segment> segments, SegmentHit* hits, uint32_t mask, bool isStatic) override {
        windows.emplace_back(segments[0].particleIndex, segments.size());
        return real->BatchIntersect(segments, hits, mask, isStatic);
    }
    bool Raycast(const Ray&, uint32_t, RaycastInstanceHit&, float) override { return false; }
};

void SetRaycastBudget(int budget) {
    const_cast<QualitySetting&>(GetQualitySettings().GetCurrent()).particleRaycastBudget = budget;
}

struct Target : UlmarEngine::ScriptBehaviour {
    std::vector<std::string> hitBy;
    std::function<void(Script::Ref<UlmarEngine::GameObject> other)> react = [](auto) {};

    void OnParticleCollision(Script::Ref<UlmarEngine::GameObject> other) {
        hitBy.push_back(other->name().Utf8());
        react(other);
    }
    static void Describe(Script::Description<Target>& type) {
        type.Class<ScriptBehaviour>("Target");
        type.Method("OnParticleCollision", &Target::OnParticleCollision);
    }
};
} // namespace

TEST_F(Collisions, BounceAlikeOffPlanesAndTheWorldInEitherSpace) {
    PhysicsWorld::AddGround();
    SetRaycastBudget(100);
    for (bool isLocal : {false, true})
        for (auto [type, quality] : {std::pair{0, 0}, {1, 0}, {1, 1}, {1, 2}}) {
            SCOPED_TRACE(testing::Message() << isLocal << type << quality);
            ParticleSystem& splash = AddSystem(Burst(1));
            ParticleSystem& system = AddShower({{"moveWithTransform", isLocal},
                                                {"CollisionModule.type", type},
                                                {"CollisionModule.quality", quality},
                                                {"CollisionModule.plane3", Place().GetTransform()},
                                                {"CollisionModule.bounce", 0.5f},
                                                {"CollisionModule.dampen", 0.5f},
                                                {"CollisionModule.energyLossOnCollision", 0.25f},
                                                {"CollisionModule.voxelSize", 2},
                                                {"SubModule.enabled", true},
                                                {"SubModule.subEmitterCollision", &splash}});
            RunFrames(51);
            const auto [position, velocity] = GetFirstInWorld(system);
            EXPECT_THAT(velocity, IsNear({0, 0.5f, 1}, 1e-3f));
            EXPECT_THAT(position, IsNear({0, 0.25f, 1.5f}, 0.02f));
            EXPECT_NEAR(system.GetParticles().lifetime[0], 0.5f, 1e-3f);
            EXPECT_EQ(splash.GetParticleCount(), 10u);
        }
}

TEST_F(Collisions, KillSlowParticlesAndIgnoreThoseThatMoveAway) {
    PhysicsWorld::AddGround();
    const StoredFields deadly = {{"CollisionModule.plane0", Place().GetTransform()},
                                 {"CollisionModule.dampen", 0.9f},
                                 {"CollisionModule.minKillSpeed", 1}};
    ParticleSystem& onPlane = AddShower(deadly);
    ParticleSystem& onWorld = AddShower(deadly + StoredFields{{"CollisionModule.type", 1}});
    ParticleSystem& masked =
        AddShower(deadly + StoredFields{{"CollisionModule.type", 1}, {"CollisionModule.collidesWith", 2}});
    ParticleSystem& leaving = AddSystem(Burst(1) + deadly + StoredFields{{"CollisionModule.enabled", true}},
                                        &PlaceTurned({0, -0.2f, 0}, {1, 0, 0}, -90));
    RunFrames(31);
    EXPECT_EQ(onPlane.GetParticleCount() + onWorld.GetParticleCount(), 0u);
    EXPECT_EQ(masked.GetParticleCount(), 10u);
    EXPECT_THAT(GetFirstInWorld(leaving).first, IsNear({0, 0.4f, 0}, 1e-3f));
}

TEST_F(Collisions, SlidingAlongASlopeNeverThrowsParticlesFarAway) {
    GameObject& slope = PlaceTurned({}, {0.6f, 0, 0.8f}, 37);
    PhysicsWorld::Add<BoxCollider>(slope, {{"m_Size", {200, 2, 200}}, {"m_Center", {0, -1, 0}}});
    for (int type : {0, 1}) {
        ParticleSystem& steam = AddColliding({{"CollisionModule.type", type},
                                              {"CollisionModule.plane0", slope.GetTransform()},
                                              {"CollisionModule.bounce", 0},
                                              {"CollisionModule.dampen", 0.5f},
                                              {"EmissionModule.rate", Constant(50)},
                                              {"ShapeModule.enabled", true},
                                              {"InitialModule.startSpeed", Constant(3)},
                                              {"InitialModule.startLifetime", Constant(5)}},
                                             &PlaceTurned({0, 2, 0}, {1, 0, 0}, 90));
        for (int i = 0; i < 400; ++i) {
            RunFrames();
            for (const Vector3f& position : steam.GetParticles().position) ASSERT_LT(Magnitude(position), 10) << type;
        }
    }
}

TEST_F(Collisions, WhatSlidesDownASlopeStaysOnTheFloor) {
    ParticleSystem& sparks =
        AddSystem({{"EmissionModule.rate", Constant(20)},
                   {"InitialModule.startSpeed", Constant(3)},
                   {"InitialModule.gravityModifier", 1},
                   {"InitialModule.startLifetime", Constant(3)},
                   {"CollisionModule.enabled", true},
                   {"CollisionModule.plane0", PlaceTurned({0, 0, 1}, {1, 0, 0}, -60).GetTransform()},
                   {"CollisionModule.plane1", Place().GetTransform()},
                   {"CollisionModule.bounce", 0}},
                  &Place({0, 2, 0}));
    RunFrames(150);
    for (const Vector3f& position : sparks.GetParticles().position)
        EXPECT_GT(TransformOf(sparks).TransformPoint(position).y, -0.01f);
}

TEST_F(Collisions, HoldOnASlopeFarFromTheOrigin) {
    constexpr float kFar = 5000;
    BoxCollider& slope = PhysicsWorld::AddGround(20);
    TransformOf(slope).SetPosition({kFar, kFar, kFar});
    ParticleSystem& sparks = AddColliding({{"moveWithTransform", false},
                                           {"EmissionModule.rate", Constant(100)},
                                           {"InitialModule.gravityModifier", 1},
                                           {"InitialModule.startLifetime", Constant(3)},
                                           {"CollisionModule.bounce", 0.3f}},
                                          &Place({kFar, kFar + 1, kFar}));
    RunFrames(150);
    for (const Vector3f& position : sparks.GetParticles().position)
        EXPECT_GT(TransformOf(slope).InverseTransformPoint(position).y, -0.01f);
}

TEST_F(Collisions, SlidingSparksStayInTheCornerOfARoom) {
    PhysicsWorld::AddGround();
    for (const auto& [quality, distance] : {std::pair{0, 6.f}, {1, 6.f}, {0, 60.f}}) {
        GameObject& wall = Place({distance, 2, 0});
        PhysicsWorld::Add<BoxCollider>(wall, {{"m_Size", {1, 5, 60}}});
        ParticleSystem& sparks = AddColliding({{"EmissionModule.rate", Constant(40)},
                                               {"ShapeModule.enabled", true},
                                               {"ShapeModule.angle", 3},
                                               {"InitialModule.startSpeed", Constant(distance / 3)},
                                               {"InitialModule.gravityModifier", 0.05f},
                                               {"InitialModule.startLifetime", Constant(6)},
                                               {"CollisionModule.bounce", 0},
                                               {"CollisionModule.quality", quality}},
                                              &PlaceTurned({0, 1, 0}, {0, 1, 0}, 90));
        RunFrames(400, 60);
        for (const Vector3f& position : sparks.GetParticles().position) {
            const Vector3f inWorld = TransformOf(sparks).TransformPoint(position);
            ASSERT_GT(std::min(inWorld.y, distance - 0.5f - inWorld.x), -0.01f) << quality << " from " << distance;
        }
        DestroyObjectChecked(&wall);
    }
}

TEST_F(Collisions, LowerQualitiesShareABudgetAndARollingWindow) {
    using Windows = std::vector<std::pair<uint32_t, size_t>>;
    PhysicsWorld::AddGround();
    SetRaycastBudget(10);
    std::vector<ParticleSystem*> systems;
    for (int i = 0; i < 3; ++i)
        systems.push_back(&AddShower({{"CollisionModule.type", 1}, {"CollisionModule.quality", 1}}));
    RayCounter rays;
    RunFrames(4);
    EXPECT_EQ(rays.windows, (Windows{{0, 4}, {0, 3}, {0, 3}, {4, 4}, {3, 3}, {3, 3}, {8, 2}, {6, 3}, {6, 3}}));
    RunFrames(30);
    for (ParticleSystem* system : systems) {
        for (const Vector3f& position : system->GetParticles().position)
            EXPECT_GT(TransformOf(*system).TransformPoint(position).y, 0)
                << "particles outside the window bounce off cached planes";
        DestroyObjectChecked(system);
    }
    ParticleSystem& low = AddShower({{"CollisionModule.type", 1}, {"CollisionModule.quality", 2}});
    rays.windows.clear();
    RunFrames(14);
    EXPECT_EQ(rays.windows, (Windows{{0, 10}, {0, 10}}));

    DestroyObjectChecked(&low);
    AddShower({{"CollisionModule.type", 1}, {"CollisionModule.quality", 1}});
    rays.windows.clear();
    RunFrames(2, 30);
    EXPECT_EQ(rays.windows, (Windows{{0, 10}, {0, 10}, {0, 10}})) << "each step after their birth has the budget";
}

TEST_F(Collisions, NoBulletOfAMachineGunPassesThroughAWall) {
    PhysicsWorld::AddGround(90); // a wall that faces z
    const struct {
        int quality;
        float rate, speed, distance;
    } cases[] = {{1, 10, 60, 8.2f}, {1, 10, 300, 8.2f}, {0, 13, 100, 0.3f}, {1, 13, 100, 0.3f}, {2, 5, 20, 6.7f}};
    for (const auto& c : cases) {
        ParticleSystem& gun = AddColliding({{"moveWithTransform", false},
                                            {"EmissionModule.rate", Constant(c.rate)},
                                            {"InitialModule.startSpeed", Constant(c.speed)},
                                            {"CollisionModule.quality", c.quality}},
                                           &PlaceTurned({0, 0, c.distance}, {0, 1, 0}, 180));
        for (int i = 0; i < 50; ++i) {
            RunFrames();
            for (const Vector3f& position : gun.GetParticles().position)
                ASSERT_GT(position.z, -0.1f) << c.speed << " from " << c.distance << " at quality " << c.quality;
        }
    }
}

TEST_F(Collisions, BulletsFlyThroughADoorWhileItIsOpen) {
    BoxCollider& door = PhysicsWorld::AddGround(90); // faces z
    for (int quality : {0, 1, 2})
        for (int degrees : {180, 190, 200, 210, 220}) {
            ParticleSystem& gun = AddColliding({{"moveWithTransform", false},
                                                {"EmissionModule.rate", Constant(5)},
                                                {"InitialModule.startSpeed", Constant(20)},
                                                {"CollisionModule.quality", quality}},
                                               &PlaceTurned({0, 0, 6.7f}, {0, 1, 0}, float(degrees)));
            const auto countPassing = [&] {
                RunFrames(100);
                return std::ranges::count_if(gun.GetParticles().position,
                                             [](const Vector3f& p) { return p.z < -0.1f; });
            };
            SCOPED_TRACE(testing::Message() << degrees << " degrees at quality " << quality);
            EXPECT_EQ(countPassing(), 0);
            TransformOf(door).SetPosition({0, 0, -50});
            EXPECT_GT(countPassing(), 1);
            TransformOf(door).SetPosition({});
            EXPECT_EQ(countPassing(), 0);
            DestroyObjectChecked(gun.GetGameObject());
        }
}

TEST_F(Collisions, BulletsLeaveTheirHolesInTheWall) {
    PhysicsWorld::AddGround(90); // a wall that faces z
    for (const char* kind : {"SubModule.subEmitterCollision", "SubModule.subEmitterDeath"})
        for (int type : {0, 1}) {
            ParticleSystem& holes = AddSystem(Burst(1) + StoredFields{{"InitialModule.startSpeed", Constant(0)}});
            AddSystem({{"EmissionModule.rate", Constant(10)},
                       {"InitialModule.startSpeed", Constant(100)},
                       {"CollisionModule.enabled", true},
                       {"CollisionModule.type", type},
                       {"CollisionModule.plane0", PlaceTurned({}, {1, 0, 0}, 90).GetTransform()},
                       {"CollisionModule.energyLossOnCollision", 1},
                       {"SubModule.enabled", true},
                       {kind, &holes}},
                      &PlaceTurned({0, 0, 8}, {0, 1, 0}, 180));
            RunFrames(50);
            EXPECT_GT(holes.GetParticleCount(), 5u);
            for (const Vector3f& position : holes.GetParticles().position) EXPECT_NEAR(position.z, 0, 0.02f) << kind;
        }
}

TEST_F(Collisions, SparksThatAreBornAroundAHitStayBeforeTheWall) {
    PhysicsWorld::AddGround(90); // a wall that faces z
    const StoredFields ball = {{"ShapeModule.enabled", true}, {"ShapeModule.type", 0}, {"ShapeModule.radius", 0.05f}};
    ParticleSystem& sparks = AddColliding(Burst(20) + ball);
    AddColliding(Burst(1) + StoredFields{{"InitialModule.startSpeed", Constant(30)},
                                         {"SubModule.enabled", true},
                                         {"SubModule.subEmitterCollision", &sparks}},
                 &PlaceTurned({0, 0, 5}, {0, 1, 0}, 180));
    RunFrames(20);
    EXPECT_EQ(sparks.GetParticleCount(), 20u);
    for (const Vector3f& position : sparks.GetParticles().position) EXPECT_GT(position.z, -0.001f);
}

TEST_F(Collisions, ARunningHeroIsNotHitByTheGunOnHisShoulder) {
    GameObject& hero = Place(); // without a body
    PhysicsWorld::Add<SphereCollider>(hero);
    ParticleSystem& gun =
        AddColliding({{"EmissionModule.rate", Constant(50)}, {"InitialModule.startSpeed", Constant(3)}},
                     &Place({0.45f, 0, -0.1f}, &hero));
    for (int i = 0; i < 50; ++i) {
        hero.GetTransform()->SetPosition({-0.1f * float(i), 0, 0});
        RunFrames();
        for (const Vector3f& velocity : gun.GetParticles().velocity) ASSERT_EQ(velocity, Vector3f(0, 0, 3)) << i;
    }
}

TEST_F(Collisions, SparksFlyWhereTheBulletHitAlsoAfterTheGunWasTurned) {
    PhysicsWorld::Add<BoxCollider>(Place({2.6f, 0, 2.7f})); // beside both shots
    GameObject& gun = Place();
    ParticleSystem& sparks = AddColliding(Burst(1) + StoredFields{{"InitialModule.startSpeed", Constant(0)},
                                                                  {"InitialModule.startLifetime", Constant(0.2f)}},
                                          &Place({}, &gun));
    ParticleSystem& shot = AddSystem(Burst(1) + StoredFields{{"InitialModule.startSpeed", Constant(50)},
                                                             {"InitialModule.startLifetime", Constant(0.1f)},
                                                             {"SubModule.enabled", true},
                                                             {"SubModule.subEmitterDeath", &sparks}},
                                     &gun);
    for (float degrees : {0.f, 90.f}) {
        gun.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, degrees));
        shot.Play();
        RunFrames(10);
        ASSERT_EQ(sparks.GetParticleCount(), 1u);
        EXPECT_THAT(sparks.GetParticles().position[0], IsNear({0, 0, 5}, 0.5f)) << degrees;
        RunFrames(50);
    }
}

TEST_F(Collisions, CachedPlanesEndWithTheirCollider) {
    BoxCollider& ground = PhysicsWorld::AddGround();
    SetRaycastBudget(10);
    ParticleSystem& shower =
        AddShower({{"EmissionModule.rate", Constant(50)}, {"CollisionModule.type", 1}, {"CollisionModule.quality", 1}});
    const auto getLowest = [&] {
        RunFrames(50);
        float lowest = 1;
        for (const Vector3f& position : shower.GetParticles().position)
            lowest = std::min(lowest, TransformOf(shower).TransformPoint(position).y);
        return lowest;
    };
    getLowest();
    SetRaycastBudget(0);
    EXPECT_GT(getLowest(), 0);
    ground.GetGameObject()->SetActive(false);
    EXPECT_LT(getLowest(), -0.5f);

    ground.GetGameObject()->SetActive(true);
    SetRaycastBudget(10);
    getLowest();
    ground.SetEnabled(false);
    RunFrames(150);
    for (const Vector3f& velocity : shower.GetParticles().velocity)
        EXPECT_LT(TransformOf(shower).TransformDirection(velocity).y, 0);
}

TEST_F(Collisions, PrewarmedRainHasHitTheGround) {
    for (int quality : {0, 1, 2}) {
        SCOPED_TRACE(quality);
        ParticleSystem& rain = AddColliding({{"prewarm", true},
                                             {"moveWithTransform", false},
                                             {"EmissionModule.rate", Constant(20)},
                                             {"InitialModule.startLifetime", Constant(2)},
                                             {"InitialModule.gravityModifier", 1},
                                             {"CollisionModule.quality", quality}});
        // Woken after it, as levels may store them in any order, and as a script puts a copy in place
        PhysicsWorld::AddGround();
        TransformOf(rain).SetPosition({0, 3, 0});
        RunFrames();
        EXPECT_NEAR(rain.GetParticleCount(), 40, 1);
        for (const Vector3f& position : rain.GetParticles().position) EXPECT_GT(position.y, -0.1f);
    }
}

TEST_F(Collisions, TellEachBodyOnceAFrameEvenIfItDestroysTheSender) {
    Script::RegisterTypes<Target>();
    const auto ground = Script::New<UlmarEngine::GameObject>("Ground");
    const Script::Ref<Target> target = ground->AddComponent<Target>();
    PhysicsWorld::Add<BoxCollider>(*PPtr<GameObject>(ground->GetInstanceID()).Deref(),
                                   {{"m_Size", {9, 2, 9}}, {"m_Center", {0, -1, 0}}});
    const StoredFields telling = {{"CollisionModule.type", 1}, {"CollisionModule.collisionMessages", true}};
    auto rain = [&] {
        AddShower(telling).SetName("Rain");
        AddShower({{"CollisionModule.type", 1}}).SetName("Mist");
        AddShower(telling).SetName("Hail");
        RunFrames(40);
        return std::exchange(target->hitBy, {});
    };
    EXPECT_THAT(rain(), testing::UnorderedElementsAre("Rain", "Hail"));
    target->react = [](auto other) { UlmarEngine::Object::DestroyImmediate(other); };
    EXPECT_THAT(rain(), testing::UnorderedElementsAre("Rain", "Hail"));
}
