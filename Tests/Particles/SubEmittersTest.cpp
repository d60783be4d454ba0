/*
 * Checks particle systems that emit when a particle of another system is born or dies. A test adds
 * the child first, since the parent's fields hold its address, then runs frames and looks at the
 * child's particles. Their count shows how many triggers fired, their remaining lifetimes show
 * when, and their positions show where.
 */
#include "Tests/Particles/ParticleTest.h"

namespace {
struct SubEmitters : ParticleTest {};
} // namespace

TEST_F(SubEmitters, BirthTrailsAParticleAndDeathBurstsWhereItEnds) {
    const StoredFields still = {{"InitialModule.startSpeed", Constant(0)},
                                {"InitialModule.startLifetime", Constant(2)}};
    // Trail stands far from the parent and is turned differently, so its own place can't pass for
    // the parent particle's. It emits for 0.2 s at 100 a second, which makes 20 particles.
    ParticleSystem& trail = AddSystem(kHundredASecond + still +
                                          StoredFields{{"startDelay", 0.5f}, {"looping", false}, {"lengthInSec", 0.2f}},
                                      &PlaceTurned({0, 5, 0}, {0, 1, 0}, 90));
    // Prewarm would fill this system at once if it played by itself; as a child it has to stay
    // stopped until a death triggers it.
    ParticleSystem& stars =
        AddSystem(Burst(7) + StoredFields{{"moveWithTransform", false}, {"prewarm", true}, {"lengthInSec", 0.5f}});
    // The turn by -90 degrees about x points forward along +y, so the single particle climbs from
    // (3, 0, 0) at 1 unit a second.
    AddSystem(Burst(1) + StoredFields{{"SubModule.enabled", true},
                                      {"SubModule.subEmitterBirth1", &trail},
                                      {"SubModule.subEmitterDeath", &stars}},
              &PlaceTurned({3, 0, 0}, {1, 0, 0}, -90));
    RunFrames(20);
    EXPECT_EQ(trail.GetParticleCount() + stars.GetParticleCount(), 0u) << "children never emit by themselves";
    EXPECT_TRUE(stars.IsStopped());

    RunFrames(33);
    EXPECT_NEAR(trail.GetParticleCount(), 20, 2);
    // Trail keeps its particles in local space, hence the transform. They were emitted 0.5 to 0.7
    // s after the parent particle's birth, when it was at y 0.5 to 0.7, so they lie around y 0.6.
    for (const Vector3f& position : trail.GetParticles().position)
        EXPECT_THAT(TransformOf(trail).TransformPoint(position), IsNear({3, 0.6f, 0}, 0.13f));
    // The first trail particle started after the delay of 0.5 s, so about 0.54 s of its 2 s are
    // used up.
    EXPECT_NEAR(*std::ranges::min_element(trail.GetParticles().lifetime), 1.46f, 0.05f)
        << "particles age from the moment of their trigger";
    ASSERT_EQ(stars.GetParticleCount(), 7u);
    // The parent particle died at y 1 and the stars have since flown 0.02 further. They go up, as
    // it did, although their own system isn't turned. Their positions are in world space because
    // moveWithTransform is off.
    EXPECT_THAT(stars.GetParticles().position[0], IsNear({3, 1.02f, 0}, 0.03f));
    EXPECT_THAT(stars.GetParticles().velocity[0], IsNear({0, 1, 0}, 1e-3f));
}

TEST_F(SubEmitters, EachBirthFiresABurstOnce) {
    for (const float delay : {0.f, 0.1f}) {
        ParticleSystem& child = AddSystem(Burst(1) + StoredFields{{"startDelay", delay}});
        ParticleSystem& parent = AddSystem(
            kHundredASecond + StoredFields{{"SubModule.enabled", true}, {"SubModule.subEmitterBirth", &child}});
        RunFrames(40);
        // Parent particles born within the last `delay` seconds haven't fired yet: with 0.1 s at
        // 100 a second the child lags by 10.
        EXPECT_NEAR(child.GetParticleCount(), float(parent.GetParticleCount()) - 100 * delay, 2) << delay;
    }
}

TEST_F(SubEmitters, EachStarOfARocketFlashesAtAnyFrameRate) {
    for (const int framesPerSecond : {20, 30, 60}) {
        // The chain has three levels: the rocket dies after 0.5 s and sets off 20 stars, and the
        // birth of each star sets off one flash. Stars that start in the middle of a frame must
        // still trigger their flashes, whether a frame lasts 50 ms or 17 ms.
        ParticleSystem& flash = AddSystem(Burst(1));
        ParticleSystem& stars =
            AddSystem(Burst(20) + StoredFields{{"SubModule.enabled", true}, {"SubModule.subEmitterBirth", &flash}});
        AddSystem(Burst(1) + StoredFields{{"InitialModule.startLifetime", Constant(0.5f)},
                                          {"SubModule.enabled", true},
                                          {"SubModule.subEmitterDeath", &stars}});
        RunFrames(framesPerSecond, framesPerSecond);
        EXPECT_EQ(flash.GetParticleCount(), 20u) << framesPerSecond;
    }
}

TEST_F(SubEmitters, AWarmParentsChildrenAreAsOldAsTheirTriggers) {
    ParticleSystem& stars = AddSystem(Burst(1));
    AddSystem(kHundredASecond +
              StoredFields{{"prewarm", true}, {"SubModule.enabled", true}, {"SubModule.subEmitterDeath", &stars}});
    RunFrames();
    EXPECT_NEAR(stars.GetParticleCount(), 100, 2);
    // These are remaining lifetimes, so the oldest star is the minimum. Deaths spread over the
    // last simulated second give values from 0 to 1; stars that all started with the frame would
    // share one value.
    const auto [oldest, youngest] = std::ranges::minmax(stars.GetParticles().lifetime);
    EXPECT_NEAR(oldest, 0, 0.03f);
    EXPECT_NEAR(youngest, 1, 0.03f);
}

TEST_F(SubEmitters, TriggersCatchUpAndAreLimited) {
    // Both systems may hold 5000 particles, so the 2000 deaths are held back by the trigger limit
    // and not by a full system.
    ParticleSystem& child = AddSystem(Burst(1) + StoredFields{{"InitialModule.maxNumParticles", 5000}});
    AddSystem(Burst(2000) + StoredFields{{"InitialModule.maxNumParticles", 5000},
                                         {"InitialModule.startLifetime", Constant(0.06f)},
                                         {"SubModule.enabled", true},
                                         {"SubModule.subEmitterDeath", &child}});
    RunFrames(1, 5); // seven sub-steps: born in the first, dead in the fourth
    ASSERT_EQ(child.GetParticleCount(), kMaxTriggersPerUpdate);
    // The child particles have lived through the three sub-steps left after the fourth, each 0.2 /
    // 7 s long.
    EXPECT_NEAR(child.GetParticles().GetSecondsLived(0), 3 * 0.2f / 7, 1e-4f);
}

TEST_F(SubEmitters, AnInactiveChildGathersNoParticles) {
    ParticleSystem& child = AddSystem(kHundredASecond);
    AddSystem(kHundredASecond + StoredFields{{"SubModule.enabled", true}, {"SubModule.subEmitterBirth", &child}});
    child.GetGameObject()->SetActive(false);
    RunFrames(10);
    EXPECT_EQ(child.GetParticleCount(), 0u);
    child.GetGameObject()->SetActive(true);
    RunFrames(2);
    EXPECT_GT(child.GetParticleCount(), 0u);
}

TEST_F(SubEmitters, CyclesEndAndChildrenMayVanish) {
    ParticleSystem &first = AddSystem(kHundredASecond), &second = AddSystem(kHundredASecond);
    // The links are set after both systems exist, because they form a cycle: first triggers itself
    // and second, and second triggers first. Simulate and the frames must still come to an end.
    PhysicsWorld::Set(second, {{"SubModule.enabled", true}, {"SubModule.subEmitterBirth", &first}});
    PhysicsWorld::Set(
        first,
        {{"SubModule.enabled", true}, {"SubModule.subEmitterBirth", &first}, {"SubModule.subEmitterBirth1", &second}});
    first.Simulate(true, 3);
    first.Play();
    RunFrames(20);
    EXPECT_GT(second.GetParticleCount(), 0u);
    // Second is destroyed after the frame has begun and while first still refers to it. There is
    // nothing to compare afterwards; the last frames have to run without it.
    BeginFrame();
    DestroyObjectChecked(second.GetGameObject());
    FreeDestroyedObjects();
    RunFrames(2);
}
