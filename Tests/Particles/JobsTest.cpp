#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/Particles/ParticleTest.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/TestMeshes.h"

namespace {
struct Jobs : ParticleTest {
    ~Jobs() override { DestroyJobScheduler(); }

    static ParticleSystem& AddFountain(int seed) {
        const StoredFields bounces = {{"CollisionModule.enabled", true},     {"CollisionModule.type", seed % 2},
                                      {"CollisionModule.quality", seed % 3}, {"InitialModule.gravityModifier", 1},
                                      {"ShapeModule.enabled", true},         {"randomSeed", seed}};
        ParticleSystem& splash = AddSystem(Burst(2) + bounces);
        AddSystem(kHundredASecond + bounces +
                      StoredFields{{"SubModule.enabled", true}, {"SubModule.subEmitterDeath", &splash}},
                  &Place({0, 2, 0}));
        return splash;
    }
};
} // namespace

TEST_F(Jobs, GiveTheSameParticlesOnAnyNumberOfThreads) {
    PhysicsWorld::AddGround();
    const auto run = [&] {
        std::vector<ParticleSystem*> splashes;
        for (int seed = 1; seed <= 12; ++seed) splashes.push_back(&AddFountain(seed));
        RunFrames(70);
        std::vector<Vector3f> positions;
        for (ParticleSystem* splash : splashes)
            for (const Vector3f& position : splash->GetParticles().position) positions.push_back(position);
        for (ParticleSystem* system : FindObjectsOfClass<ParticleSystem>())
            DestroyObjectChecked(system->GetGameObject());
        return positions;
    };
    const std::vector<Vector3f> alone = run();
    CreateJobScheduler();
    EXPECT_GT(alone.size(), 500u);
    EXPECT_TRUE(run() == alone);
}

TEST_F(Jobs, EndBeforeTheirInputsChange) {
    CreateJobScheduler();
    Mesh& mesh = MakeGridMesh(30, 30);
    ParticleSystem& system = AddSystem({{"EmissionModule.rate", Constant(1e5f)},
                                        {"InitialModule.maxNumParticles", 50000},
                                        {"ShapeModule.enabled", true},
                                        {"ShapeModule.type", ShapeModule::kMesh},
                                        {"ShapeModule.m_Mesh", &mesh}});
    const std::function<void()> changes[] = {[&] {
                                                 mesh.SetAllTriangles(std::array{0u, 1u, 30u});
                                             },
                                             [&] { system.AwakeAfterLoad(kAwakeFieldsWritten); },
                                             [&] { DuplicateObject(system); }, [&] { DestroyObjectChecked(&mesh); },
                                             [&] { Draw({&system}); }};
    for (const auto& change : changes) {
        const size_t before = system.GetParticleCount();
        BeginFrame();
        change();
        EXPECT_NEAR(system.GetParticleCount(), before + 2000, 1);
    }
    BeginFrame();
    DestroyObjectChecked(system.GetGameObject());
}

TEST_F(Jobs, ASteadyFrameAllocatesNothing) {
    PhysicsWorld::AddGround();
    for (int seed : {2, 3}) AddFountain(seed);
    RunFrames(300);
    const long before = CountAllocations();
    RunFrames(100);
    EXPECT_EQ(CountAllocations(), before);
}
