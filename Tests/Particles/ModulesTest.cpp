// Where modules let particles start, and how they move them.
#include "Runtime/Camera/Lighting/WindZones.h"
#include "Runtime/Meshes/Mesh.h"
#include "Tests/Particles/ParticleTest.h"

namespace {
struct Shapes : ParticleTest {
    ParticleSystem& Emit(int type, const StoredFields& more = {}) {
        const StoredFields shape = {
            {"ShapeModule.enabled", true}, {"ShapeModule.type", type}, {"ShapeModule.radius", 2}};
        ParticleSystem& system = AddSystem(Burst(500) + shape + more);
        RunFrames();
        return system;
    }
};

struct Motion : ParticleTest {};
} // namespace

TEST_F(Shapes, EachKeepsToItsVolumeAndItsDirections) {
    using V = const Vector3f&;
    static const float kSine = std::sin(25 * 3.14159265f / 180), kCosine = std::sqrt(1 - kSine * kSine);
    static constexpr auto near = [](float a, float b) { return std::abs(a - b) < 1e-3f; };
    static constexpr auto across = [](V p) { return std::hypot(p.x, p.y); };
    static constexpr auto outwards = [](V p, V d) { return near(Dot(Normalize(p), d), 1); };
    const std::function<bool(V, V)> holds[] = {
        [](V p, V d) { return Magnitude(p) < 2.001f && outwards(p, d); },
        [](V p, V d) { return near(Magnitude(p), 2) && outwards(p, d); },
        [](V p, V d) { return Magnitude(p) < 2.001f && p.z >= 0 && outwards(p, d); },
        [](V p, V d) { return near(Magnitude(p), 2) && p.z >= 0 && outwards(p, d); },
        [](V p, V d) { return across(p) < 2.001f && p.z == 0 && d.z > kCosine - 1e-3f; },
        [](V p, V d) {
            return AABB{{}, {0.5f, 0.5f, 0.5f}}.IsInside(p) && d == Vector3f{0, 0, 1};
        },
        [](V p, V d) {
            return p == Vector3f() && d == Vector3f{0, 0, 1};
        }, // no mesh
        [](V p, V d) { return near(across(p), 2) && p.z == 0 && near(d.z, kCosine); },
        [](V p, V d) { return across(p) < 2.001f + p.z * kSine / kCosine && p.z <= 5 && d.z > kCosine - 1e-3f; },
        [](V p, V d) { return near(across(p), 2 + p.z * kSine / kCosine) && near(d.z, kCosine); },
    };
    for (int type = 0; type < 10; ++type) {
        SCOPED_TRACE(type);
        ParticleSystem& system = Emit(type);
        const ParticleStorage& particles = system.GetParticles();
        ASSERT_EQ(particles.GetCount(), 500u);
        Vector3f sum;
        for (size_t i = 0; i < particles.GetCount(); ++i) {
            ASSERT_TRUE(holds[type](particles.position[i], particles.velocity[i]));
            ASSERT_TRUE(AABB(system.GetState().bounds).IsInside(particles.position[i] + particles.velocity[i]));
            sum += particles.position[i];
        }
        EXPECT_LT(across(sum / 500), 0.3f);

        const auto& scattered = Emit(type, {{"ShapeModule.randomDirection", true}}).GetParticles().velocity;
        EXPECT_EQ(std::ranges::min(scattered, {}, &Vector3f::z).z < 0, type != 4 && type != 6 && type != 7);
    }
}

TEST_F(Shapes, AMeshEmitsFromVerticesEdgesOrAreaAndFollowsChanges) {
    Mesh& mesh = *CreateObject<Mesh>();
    mesh.SetVertices(std::array<Vector3f, 6>{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {3, 0, 1}, {0, 3, 1}}});
    mesh.SetTriangles(std::array{0u, 1u, 2u, 3u, 4u, 5u});
    mesh.SetColors32(std::vector<ColorRGBA32>(6, {255, 0, 0, 255}));
    mesh.RecalculateNormals();
    for (int placement : {0, 1, 2}) {
        const ParticleStorage& particles =
            Emit(6, {{"ShapeModule.m_Mesh", &mesh}, {"ShapeModule.placementMode", placement}}).GetParticles();
        int onLarge = 0;
        for (const Vector3f& p : particles.position) {
            const float side = p.z > 0.5f ? 3 : 1;
            const int edges = (p.x < 1e-6f) + (p.y < 1e-6f) + (p.x + p.y > side - 1e-5f);
            ASSERT_EQ(edges, 2 - placement);
            onLarge += p.z > 0.5f;
        }
        EXPECT_NEAR(onLarge, placement ? 450 : 250, 35);
        EXPECT_EQ(particles.color[0], (ColorRGBA32{255, 0, 0, 255}));
    }
    ParticleSystem& system = Emit(6, {{"ShapeModule.m_Mesh", &mesh}, {"ShapeModule.placementMode", 2}});
    const auto emitAgain = [&] {
        system.Simulate(true, 0.02f);
        return GetBoxAroundPoints(system.GetParticles().position).max;
    };
    mesh.SetTriangles(std::array{0u, 1u, 2u});
    EXPECT_THAT(emitAgain(), IsNear({1, 1, 0}, 0.15f));
    mesh.SetNormals({});
    emitAgain();
    for (const Vector3f& velocity : system.GetParticles().velocity) ASSERT_EQ(velocity, Vector3f());
    DestroyObjectChecked(&mesh);
    EXPECT_EQ(emitAgain(), Vector3f());
}

TEST_F(Motion, VectorsAreTurnedBetweenTheModulesSpaceAndTheSystems) {
    for (const char* module : {"VelocityModule", "ForceModule"})
        for (bool isLocal : {false, true})
            for (bool inWorldSpace : {false, true}) {
                const StoredFields spaces = {{"moveWithTransform", isLocal},
                                             {module + std::string(".inWorldSpace"), inWorldSpace},
                                             {"InitialModule.startSpeed", Constant(0)}};
                ParticleSystem& system =
                    AddSystem(Burst(1) + Axes(module, Constant(0), Constant(0), Between(2, 2)) + spaces,
                              &PlaceTurned({}, {0, 1, 0}, 90));
                RunFrames(26);
                Vector3f velocity = system.GetParticles().GetTotalVelocity(0) * (module[0] == 'F' ? 1 : 0.5f);
                if (isLocal) velocity = TransformOf(system).TransformDirection(velocity);
                EXPECT_THAT(velocity, IsNear(inWorldSpace ? Vector3f{0, 0, 1} : Vector3f{1, 0, 0}, 1e-3f));
            }
}

TEST_F(Motion, RandomValuesFollowFromTheSeedUnlessDrawnEachStep) {
    const StoredFields force = Burst(2) + Axes("ForceModule", Between(0, 50), Constant(0), Constant(0));
    ParticleSystem& steady = AddSystem(force);
    ParticleSystem& restless = AddSystem(force + StoredFields{{"ForceModule.randomizePerFrame", true}});
    RunFrames(2);
    const float first = restless.GetParticles().velocity[0].x;
    RunFrames();
    EXPECT_GT(std::abs(restless.GetParticles().velocity[0].x - 2 * first), 0.01f);
    for (size_t i : {0, 1}) {
        const float fraction = Rand(steady.GetParticles().randomSeed[i] + 306581307).NextFraction();
        EXPECT_NEAR(steady.GetParticles().velocity[i].x, 2 * fraction, 1e-4f);
    }
    EXPECT_NE(AddSystem({{"randomSeed", 0}}).GetSettings().ChooseSeed(), GetNextAutoRandomSeed());
}

TEST_F(Motion, SpeedIsLimitedSoftlyAndDrivesRotation) {
    const StoredFields fast = Burst(1) + StoredFields{{"InitialModule.startSpeed", Constant(-6)}};
    ParticleSystem& whole = AddSystem(fast + StoredFields{{"ClampVelocityModule.enabled", true},
                                                          {"ClampVelocityModule.magnitude", Constant(2)},
                                                          {"ClampVelocityModule.dampen", 0.5f}});
    ParticleSystem& byAxis = AddSystem(
        fast + Axes("ClampVelocityModule", Constant(2), Constant(9), Constant(9)) +
            StoredFields{{"ClampVelocityModule.separateAxis", true}, {"ClampVelocityModule.inWorldSpace", true}},
        &PlaceTurned({}, {0, 1, 0}, 90));
    ParticleSystem& spinning = AddSystem(fast + StoredFields{{"RotationModule.enabled", true},
                                                             {"RotationBySpeedModule.enabled", true},
                                                             {"RotationBySpeedModule.curve", Line({{0, 0}, {1, 8}})},
                                                             {"RotationBySpeedModule.range", {4, 12}}});
    RunFrames();
    EXPECT_THAT(whole.GetParticles().velocity[0], IsNear({0, 0, -4}, 1e-4f));
    EXPECT_THAT(byAxis.GetParticles().velocity[0], IsNear({0, 0, -2}, 1e-4f));
    RunFrames(25);
    EXPECT_NEAR(spinning.GetParticles().rotation[0], 1.5f, 1e-3f);
}

TEST_F(Motion, WindPushesAlongAZoneOrTowardsItsCentre) {
    const StoredFields fields = {{"ExternalForcesModule.enabled", true},
                                 {"ExternalForcesModule.multiplier", 2},
                                 {"InitialModule.startSpeed", Constant(0)}};
    ParticleSystem& system = AddSystem(Burst(1) + fields);
    RunFrames();
    WindZone along{&PlaceTurned({}, {0, 1, 0}, 90), WindZone::kDirectional, 0, 25};
    WindZone near{&Place({0, 1, 0}), WindZone::kSpherical, 2, 100},
        far{&Place({0, -9, 0}), WindZone::kSpherical, 2, 100};
    for (WindZone* zone : {&along, &near, &far}) GetWindZones().Add(zone->node);
    RunFrames();
    EXPECT_THAT(system.GetParticles().velocity[0], IsNear({1, 3, 0}, 1e-3f));
}
