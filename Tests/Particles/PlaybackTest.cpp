// When systems play, stop and skip ahead.
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Particles/ParticleTest.h"
#include "Tests/Support/Reports.h"

namespace {
struct Playback : ParticleTest {};
} // namespace

TEST_F(Playback, StopLetsParticlesLiveOutAndPlayRestartsWithTheDelay) {
    ParticleSystem& system = AddSystem(kHundredASecond + StoredFields{{"startDelay", 1}});
    for (int round = 0; round < 2; ++round) {
        RunFrames(4, 4);
        EXPECT_EQ(system.GetParticleCount(), 0u);
        RunFrames(1, 4);
        EXPECT_NEAR(system.GetParticleCount(), 25, 1);
        system.Stop();
        RunFrames(30);
        EXPECT_FALSE(system.IsStopped());
        RunFrames(21);
        EXPECT_TRUE(system.IsStopped());
        system.Play();
    }
    system.Clear();
    EXPECT_FALSE(system.IsStopped());
    system.GetGameObject()->SetActive(false);
    system.Play();
    EXPECT_TRUE(system.IsStopped());
}

TEST_F(Playback, ADelayHoldsBackEmissionAlone) {
    const StoredFields delayed = {{"startDelay", 1}, {"moveWithTransform", false}};
    ParticleSystem& system = AddSystem(kHundredASecond + delayed);
    ParticleSystem& trail = AddSystem(delayed + StoredFields{{"EmissionModule.m_Type", EmissionModule::kPerDistance},
                                                             {"EmissionModule.rate", Constant(5)}});
    const auto travel = [&](int frames) {
        for (; frames > 0; --frames) {
            TransformOf(trail).SetPosition(TransformOf(trail).GetPosition() + Vector3f{1, 0, 0});
            RunFrames();
        }
    };
    travel(49);
    EXPECT_EQ(trail.GetParticleCount(), 0u);
    travel(11);
    EXPECT_NEAR(trail.GetParticleCount(), 50, 6);

    system.Stop();
    system.Play();
    const size_t count = system.GetParticleCount();
    const Vector3f before = system.GetParticles().position[0];
    RunFrames(10);
    EXPECT_EQ(system.GetParticleCount(), count);
    EXPECT_THAT(system.GetParticles().position[0] - before, IsNear({0, 0, 0.2f}, 1e-3f));
    RunFrames(41);
    EXPECT_LT(system.GetParticleCount(), 4u) << "the old ones have ended, and the new ones begin";
}

TEST_F(Playback, AnimatingItsFieldsDoesNotRestartIt) {
    ParticleSystem& trail = AddSystem({{"moveWithTransform", false},
                                       {"EmissionModule.m_Type", EmissionModule::kPerDistance},
                                       {"ShapeModule.enabled", true},
                                       {"SizeModule.enabled", true},
                                       {"SizeModule.curve", Line({{0, 1}, {1, 1}})}});
    ParticleSystem& culled = AddSystem(kHundredASecond);
    RunFrames();
    RendererOf(culled).RendererBecameInvisible();
    for (AwakeMode mode : {kAwakeFieldsWritten, kAwakeAnimated}) {
        for (int frame = 0; frame < 10; ++frame) {
            TransformOf(trail).SetPosition(TransformOf(trail).GetPosition() + Vector3f{1, 0, 0});
            trail.GetModules().size.curve.scalar = 3;
            trail.AwakeAfterLoad(mode);
            culled.AwakeAfterLoad(mode);
            RunFrames();
        }
        const ParticleStorage& particles = trail.GetParticles();
        ASSERT_NEAR(particles.GetCount(), 10, 1);
        for (size_t i = 1; i < particles.GetCount(); ++i)
            EXPECT_NE(particles.velocity[i], particles.velocity[0]) << "the random sequence goes on";
        EXPECT_EQ(Draw({&trail}).at(0).GetPosition(1).x - Draw({&trail}).at(0).GetPosition(0).x, 3);
        EXPECT_EQ(culled.GetParticleCount(), 0u);
        trail.Clear();
    }
}

TEST_F(Playback, AOneShotEndsByItselfAndRespectsItsLimit) {
    ParticleSystem& system = AddSystem(
        Burst(50) + StoredFields{{"looping", false}, {"lengthInSec", 0.5f}, {"InitialModule.maxNumParticles", 20}});
    RunFrames(40);
    EXPECT_EQ(system.GetParticleCount(), 20u);
    RunFrames(15);
    EXPECT_TRUE(system.IsStopped());
}

TEST_F(Playback, ATimeScaleOf0PausesItAfterTheFrameThatHasBegun) {
    ParticleSystem& system = AddSystem(Burst(1));
    BeginFrame();
    GetTimeManager().SetTimeScale(0);
    RunFrames(3);
    EXPECT_EQ(system.GetParticles().lifetime[0], 1);
    EXPECT_GT(RendererOf(system).GetWorldAABB().extent.z, 0);
}

TEST_F(Playback, NewParticlesLieEvenlyAlongTheEmittersPath) {
    const StoredFields trail = {{"moveWithTransform", false}, {"InitialModule.startSpeed", Constant(0)}};
    for (auto [type, speed] : {std::pair(0, 1.f), {0, 2.f}, {1, 1.f}, {1, 2.f}}) {
        const FieldValue rate = Constant(type == EmissionModule::kPerSecond ? 200 / speed : 2);
        ParticleSystem& system = AddSystem(
            trail + StoredFields{{"speed", speed}, {"EmissionModule.m_Type", type}, {"EmissionModule.rate", rate}});
        for (float x : {-50, -10}) { // it is put somewhere, starts there, and is used again elsewhere
            system.Stop();
            system.Clear();
            TransformOf(system).SetPosition({x, 0, 0});
            system.Play();
            RunFrames();
            for (const Vector3f& position : system.GetParticles().position) EXPECT_EQ(position.x, x);
        }
        system.Clear();
        TransformOf(system).SetPosition({0, 0, 0});
        RunFrames(1, 10); // four sub-steps
        std::vector<float> places;
        for (const Vector3f& position : system.GetParticles().position) places.push_back(position.x);
        std::ranges::sort(places);
        ASSERT_NEAR(places.size(), 20, 1);
        for (size_t i = 1; i < places.size(); ++i) EXPECT_NEAR(places[i] - places[i - 1], 0.5f, 1e-3f);

        system.Stop();
        TransformOf(system).SetPosition({10, 0, 0});
        RunFrames();
        EXPECT_EQ(system.GetParticleCount(), places.size());
    }
}

TEST_F(Playback, ABurstStartsWhereItsEmitterWasPutAlsoInALongFrame) {
    ParticleSystem& hit =
        AddSystem(Burst(1) + StoredFields{{"moveWithTransform", false}, {"InitialModule.startSpeed", Constant(0)}});
    for (float x : {0, 10}) {
        TransformOf(hit).SetPosition({x, 0, 0});
        hit.Play();
        RunFrames(1, 20);
        EXPECT_EQ(hit.GetParticles().position[hit.GetParticleCount() - 1].x, x);
    }
}

TEST_F(Playback, ABurstThatIsPlayedAgainUnderWayInheritsItsEmittersSpeed) {
    ParticleSystem& dust = AddSystem(Burst(1) + StoredFields{{"moveWithTransform", false},
                                                             {"looping", false},
                                                             {"lengthInSec", 0.2f},
                                                             {"InitialModule.startSpeed", Constant(0)},
                                                             {"InitialModule.inheritVelocity", 1}});
    const auto drive = [&](int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            TransformOf(dust).SetPosition(TransformOf(dust).GetPosition() + Vector3f{0.2f, 0, 0});
            RunFrames();
        }
    };
    drive(20);
    dust.Play();
    drive(1);
    EXPECT_NEAR(dust.GetParticles().velocity[1].x, 10, 1e-2f);
    drive(60); // the dust has settled
    dust.Play();
    RunFrames();
    EXPECT_EQ(dust.GetParticles().velocity[0].x, 0) << "the emitter has stopped since";
}

TEST_F(Playback, PlayingATrailWithBurstsAgainLeavesNoGap) {
    ParticleSystem& trail = AddSystem(Burst(1) + StoredFields{{"moveWithTransform", false},
                                                              {"EmissionModule.m_Type", EmissionModule::kPerDistance},
                                                              {"EmissionModule.rate", Constant(1)}});
    for (int x = 0; x <= 10; ++x) {
        TransformOf(trail).SetPosition({float(x), 0, 0});
        trail.Play();
        RunFrames();
    }
    EXPECT_EQ(trail.GetParticleCount(), 10u);
}

TEST_F(Playback, TheClosedFormPutsParticlesWhereSteppingDoes) {
    const StoredFields fields =
        Axes("ForceModule", Between(1, 2), Line({{0, 0}, {0.3f, 2}, {0.6f, 1}, {1, 0}}), Constant(-1)) +
        Axes("VelocityModule", Constant(1), Between(-1, 1), Line({{0, 2}, {1, 0}})) +
        StoredFields{{"EmissionModule.rate", Constant(20)},
                     {"InitialModule.startLifetime", Constant(2)},
                     {"InitialModule.gravityModifier", 0.1f},
                     {"ForceModule.inWorldSpace", true},
                     {"RotationModule.enabled", true},
                     {"RotationModule.curve", Between(1, 2)},
                     {"ShapeModule.enabled", true}};
    ParticleSystem& stepped = AddSystem(fields, &PlaceTurned({}, {1, 0, 0}, 40));
    ParticleSystem& closed = AddSystem(fields, &PlaceTurned({}, {1, 0, 0}, 40));
    ASSERT_TRUE(closed.CanCull());
    stepped.Simulate(false, 1.53f);
    closed.Simulate(true, 1.53f);
    const ParticleStorage &a = stepped.GetParticles(), &b = closed.GetParticles();
    ASSERT_EQ(a.GetCount(), 30u);
    ASSERT_EQ(b.GetCount(), 30u);
    for (size_t i = 0; i < a.GetCount(); ++i) {
        EXPECT_THAT(b.position[i], IsNear(a.position[i], 0.08f));
        EXPECT_THAT(b.GetTotalVelocity(i), IsNear(a.GetTotalVelocity(i), 0.05f));
        EXPECT_NEAR(b.rotation[i], a.rotation[i], 0.01f);
        EXPECT_TRUE(AABB(closed.GetState().bounds).IsInside(a.position[i]));
    }
    RunFrames(5);
    EXPECT_EQ(b.GetCount(), 30u) << "paused";
    EXPECT_FALSE(closed.IsStopped());
}

TEST_F(Playback, SkippingAheadKeepsTheBeat) {
    ParticleSystem& clock = AddSystem({{"EmissionModule.rate", Constant(1)}, {"lengthInSec", 7}});
    for (float seconds : {3.25f, 3600.25f}) {
        clock.Simulate(true, seconds);
        ASSERT_EQ(clock.GetParticleCount(), 1u);
        EXPECT_NEAR(clock.GetParticles().GetSecondsLived(0), 0.25f, 0.02f) << seconds;
    }
}

TEST_F(Playback, PlayingInEveryFrameKeepsTheRate) {
    ParticleSystem& thruster = AddSystem({{"EmissionModule.rate", Constant(20)}});
    const auto fly = [&] {
        for (int i = 0; i < 60; ++i) {
            thruster.Play();
            RunFrames();
        }
    };
    fly();
    EXPECT_NEAR(thruster.GetParticleCount(), 20, 1);
    RendererOf(thruster).RendererBecameInvisible();
    fly();
    RendererOf(thruster).RendererBecameVisible();
    EXPECT_NEAR(thruster.GetParticleCount(), 20, 1);
}

TEST_F(Playback, FlickeringEmissionKeepsItsShareOfTheRate) {
    ParticleSystem& dust =
        AddSystem({{"EmissionModule.rate", Constant(10)}, {"InitialModule.startLifetime", Constant(5)}});
    for (int i = 0; i < 200; ++i) {
        i % 2 ? dust.Stop() : dust.Play();
        RunFrames();
    }
    EXPECT_NEAR(dust.GetParticleCount(), 20, 1);
}

TEST_F(Playback, OnlyLoopingSystemsArePrewarmed) {
    const StoredFields warm = kHundredASecond + StoredFields{{"prewarm", true}};
    ParticleSystem& local = AddSystem(warm);
    ParticleSystem& inWorld = AddSystem(warm + StoredFields{{"moveWithTransform", false}});
    ParticleSystem& oneShot = AddSystem(warm + StoredFields{{"looping", false}});
    ParticleSystem& cleared = AddSystem(warm);
    cleared.Clear();
    RunFrames();
    EXPECT_NEAR(local.GetParticleCount(), 100, 2);
    EXPECT_NEAR(inWorld.GetParticleCount(), 100, 2);
    EXPECT_EQ(oneShot.GetParticleCount(), 2u);
    EXPECT_EQ(cleared.GetParticleCount(), 2u);

    BeginFrame();
    ParticleSystem& wokenInLateUpdate = AddSystem(warm);
    ParticleSystem::EndUpdateAll();
    EXPECT_NEAR(wokenInLateUpdate.GetParticleCount(), 100, 2);
}

TEST_F(Playback, PrewarmingAndCullingRespectTheSpeed) {
    for (float speed : {0.5f, 2.f}) {
        SCOPED_TRACE(speed);
        const StoredFields paced = kHundredASecond + StoredFields{{"speed", speed}, {"lengthInSec", 10}};
        ParticleSystem& warm = AddSystem(paced + StoredFields{{"prewarm", true}});
        ParticleSystem& delayed = AddSystem(paced + StoredFields{{"startDelay", 1}});
        RunFrames();
        EXPECT_NEAR(warm.GetParticleCount(), 100, 2);
        RunFrames(149);
        RendererOf(delayed).RendererBecameInvisible();
        RunFrames(10);
        RendererOf(delayed).RendererBecameVisible();
        const float time = speed * 3.2f - 1;
        EXPECT_NEAR(delayed.GetState().time, time, 0.05f);
        EXPECT_NEAR(delayed.GetParticleCount(), std::min(100 * time, 100.f), 5);
    }
}

TEST_F(Playback, ACulledSystemResumesOrEndsAsIfItHadRun) {
    ParticleSystem& steady = AddSystem(kHundredASecond);
    ParticleSystem& oneShot = AddSystem(kHundredASecond + StoredFields{{"looping", false}, {"lengthInSec", 1}});
    ParticleSystem& stopped = AddSystem(kHundredASecond);
    ParticleSystem& inWorld = AddSystem(kHundredASecond + StoredFields{{"moveWithTransform", false}});
    ParticleSystem& streaks = AddSystem(kHundredASecond);
    PhysicsWorld::Set(RendererOf(streaks), {{"m_RenderMode", 1}});
    RunFrames(10);
    for (ParticleSystem* system : {&steady, &oneShot, &stopped, &inWorld, &streaks})
        RendererOf(*system).RendererBecameInvisible();
    RunFrames(150);
    EXPECT_EQ(steady.GetParticleCount(), 0u);
    EXPECT_TRUE(oneShot.IsStopped());
    EXPECT_NEAR(inWorld.GetParticleCount(), 100, 2);
    EXPECT_NEAR(streaks.GetParticleCount(), 100, 2);
    stopped.Stop();
    EXPECT_TRUE(stopped.IsStopped());

    for (ParticleSystem* system : {&steady, &oneShot, &stopped}) RendererOf(*system).RendererBecameVisible();
    EXPECT_NEAR(steady.GetParticleCount(), 100, 2);
    EXPECT_NEAR(steady.GetState().time, 3.2f, 0.021f);
    RunFrames(5);
    EXPECT_NEAR(steady.GetState().time, 3.3f, 0.021f);
    EXPECT_TRUE(oneShot.IsStopped() && stopped.IsStopped());
    EXPECT_EQ(oneShot.GetParticleCount() + stopped.GetParticleCount(), 0u);
}

TEST_F(Playback, ParticlesOfAStoppedSystemLiveOutOffscreen) {
    ParticleSystem& puff = AddSystem(Burst(50) + StoredFields{{"looping", false}, {"lengthInSec", 0.1f}});
    RunFrames(10);
    RendererOf(puff).RendererBecameInvisible();
    RunFrames(10);
    RendererOf(puff).RendererBecameVisible();
    EXPECT_EQ(puff.GetParticleCount(), 50u);
    RendererOf(puff).RendererBecameInvisible();
    RunFrames(35);
    EXPECT_TRUE(puff.IsStopped());
}

TEST_F(Playback, BoundsHoldTheNextBurstBeforeItComes) {
    ParticleSystem& geyser = AddSystem(Burst(1) + StoredFields{{"EmissionModule.time0", 3}});
    RunFrames();
    EXPECT_TRUE(AABB(geyser.GetState().bounds).IsInside(Vector3f{0, 0, 1}));
    RendererOf(geyser).RendererBecameInvisible();
    geyser.Stop();
    geyser.Clear();
    EXPECT_FALSE(AABB(geyser.GetState().bounds).IsInside(Vector3f{0, 0, 1}));
    geyser.Play();
    EXPECT_TRUE(AABB(geyser.GetState().bounds).IsInside(Vector3f{0, 0, 1}));
}

TEST_F(Playback, BoundsHoldWhatFellBeforeTheEmitterTurned) {
    ParticleSystem& fountain = AddSystem(kHundredASecond + StoredFields{{"InitialModule.gravityModifier", 1}});
    RunFrames(50);
    TransformOf(fountain).SetRotation({1, 0, 0, 0});
    RunFrames();
    for (const Vector3f& position : fountain.GetParticles().position)
        EXPECT_TRUE(AABB(fountain.GetState().bounds).IsInside(position));
}

TEST_F(Playback, ExtremeValuesNeitherHangNorBreakTheBounds) {
    for (float absurd : {1e7f, 1e30f, INFINITY, NAN}) {
        SCOPED_TRACE(absurd);
        ParticleSystem& fast = AddSystem({{"speed", absurd}});
        ParticleSystem& dense =
            AddSystem({{"EmissionModule.rate", Constant(absurd)}, {"InitialModule.startSpeed", Constant(absurd)}});
        RunFrames(2);
        EXPECT_LE(dense.GetParticleCount(), 1000u);
        EXPECT_TRUE(std::isfinite(Magnitude(RendererOf(dense).GetWorldAABB().center)));
        DestroyObjectChecked(fast.GetGameObject());
    }
    ParticleSystem& ageless = AddSystem({{"prewarm", true}, {"InitialModule.startLifetime", Line({{0, 1e30f}})}});
    RunFrames();
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::StartsWith("Precision issue while prewarming")));
    EXPECT_TRUE(ageless.IsStopped());
}

TEST_F(Playback, StoredValuesAreClampedAndCopied) {
    ParticleSystem& source = AddSystem({{"lengthInSec", 0},
                                        {"InitialModule.startLifetime", Constant(0.01f)},
                                        {"ShapeModule.type", 77},
                                        {"UVModule.cycles", 2.7f},
                                        {"UVModule.rowIndex", 5},
                                        {"UVModule.tilesY", 3},
                                        {"ClampVelocityModule.separateAxis", true},
                                        {"SizeBySpeedModule.range", {5, 2}},
                                        {"RotationBySpeedModule.range", {3, 2}}});
    ParticleSystem& copy = *DuplicateObject(source);
    const ParticleModules& modules = copy.GetModules();
    EXPECT_EQ(copy.GetSettings().lengthInSec, 0.1f);
    EXPECT_EQ(modules.initial.startLifetime.scalar, 0.05f);
    EXPECT_EQ(modules.shape.type, ShapeModule::kConeVolumeShell);
    EXPECT_EQ(modules.uv.cycles, 2);
    EXPECT_EQ(modules.uv.rowIndex, 2);
    EXPECT_TRUE(modules.clampVelocity.separateAxis && !modules.clampVelocity.inWorldSpace);
    EXPECT_FLOAT_EQ(modules.sizeBySpeed.range.x, 1.999f);
    EXPECT_FLOAT_EQ(modules.rotationBySpeed.range.y, 3.001f);
    EXPECT_FALSE(copy.IsStopped());
}
