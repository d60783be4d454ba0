/*
 * Measures how long particle systems take to step and to turn into billboards. The step and the
 * billboards each have a plain loop beside them that does similar work by hand on the storage of
 * the same fountain. Further benchmarks step particles that collide with a town, and a hundred
 * systems with and without workers. In each of them a frame runs before the timing, since that
 * frame prewarms the systems and fills the storage.
 */
#include "Runtime/Camera/Camera.h"
#include "Runtime/Particles/Rendering/BillboardBuilder.h"
#include "Runtime/Particles/Rendering/DrawnParticles.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/Support/ParticleWorld.h"
#include <benchmark/benchmark.h>

using namespace ParticleValues;

namespace {
constexpr int kParticleCount = 100000;
constexpr float kStep = 0.02f, kLifetime = 10;
constexpr size_t kChunk = ParticleSystemRenderer::kMaxBillboardsPerDraw;

/// A fountain in its steady state, with gravity, and colour and size over life. It lives in world space, so its bounds
/// are measured in every frame.
ParticleSystem& AddFountain(int count) {
    // Emission balances death: 100,000 particles with a life of 10 seconds need 10,000 new ones a
    // second. The maximum is twice the expected count, so it does not cut the emission short.
    return ParticleWorld::AddSystem({{"moveWithTransform", false},
                                     {"prewarm", true},
                                     {"ShapeModule.enabled", true},
                                     {"EmissionModule.rate", Constant(float(count) / kLifetime)},
                                     {"InitialModule.maxNumParticles", 2 * count},
                                     {"InitialModule.startLifetime", Constant(kLifetime)},
                                     {"InitialModule.startRotation", Between(0, 6)},
                                     {"InitialModule.gravityModifier", 1},
                                     {"SizeModule.enabled", true},
                                     {"SizeModule.curve", Line({{0, 1}, {1, 3}})},
                                     {"ColorModule.enabled", true},
                                     {"ColorModule.gradient", Fade({{0, {1, 1, 0, 1}}, {1, {1, 0, 0, 0}}})}});
}
} // namespace

// ---- The step. The aim is twice the plain loop's time at most.

static void StepSystem(benchmark::State& state) {
    ParticleWorld world;
    AddFountain(kParticleCount);
    world.RunFrames(); // the first frame prewarms
    for (auto _ : state) world.RunFrames();
    // Counts the intended number of particles, which the number alive may miss by a little.
    state.SetItemsProcessed(state.iterations() * kParticleCount);
}
BENCHMARK(StepSystem)->Unit(benchmark::kMicrosecond);

// One pass that ages, accelerates and moves. It keeps no bounds, and restarts dead particles at the origin.
static void StepPlainLoop(benchmark::State& state) {
    ParticleWorld world;
    ParticleStorage& particles = AddFountain(kParticleCount).GetParticles();
    world.RunFrames();
    // Taken after the first frame, because filling the storage may move its arrays. No frame runs
    // after this, so the pointers stay valid.
    Vector3f *position = particles.position.data(), *velocity = particles.velocity.data();
    float* lifetime = particles.lifetime.data();
    for (auto _ : state) {
        for (size_t i = 0, count = particles.GetCount(); i < count; ++i) {
            // Ages the particle within the test. A dead one restarts in its own slot, so the count
            // stays the same and nothing has to be moved.
            if ((lifetime[i] -= kStep) < 0) {
                lifetime[i] = kLifetime;
                position[i] = {};
                velocity[i] = {0, 0, 1};
            }
            // The velocity changes before the position, so a particle at rest already falls in its
            // first step: it gains 9.81 * 0.02 = 0.196 and moves by 0.0039.
            velocity[i] += Vector3f{0, -9.81f, 0} * kStep;
            position[i] += (velocity[i] + particles.animatedVelocity[i]) * kStep;
        }
        // Makes the compiler treat the arrays as read here, so it cannot drop or merge the writes
        // of an iteration.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * kParticleCount);
}
BENCHMARK(StepPlainLoop)->Unit(benchmark::kMicrosecond);

// ---- Collisions with a town of 300 houses, through which 20 bodies move

static void StepColliding(benchmark::State& state, float rate, const StoredFields& fields, bool turns) {
    ParticleWorld world;
    // On the ground stand 15 rows of 20 houses, with x from -20 to 18 and z from -19 to 16.
    PhysicsWorld::AddGround();
    for (int i = 0; i < 300; ++i)
        PhysicsWorld::Add<BoxCollider>(PhysicsWorld::Place({float(i % 20) * 2 - 20, 0, float(i / 20) * 2.5f - 19}));
    // The bodies start at odd x, from -19 to 19, between the columns of houses at even x. They are
    // kinematic, as the loop below sets their positions itself.
    std::vector<Transform*> bodies;
    for (int i = 0; i < 20; ++i)
        bodies.push_back(&TransformOf(
            PhysicsWorld::AddBody<SphereCollider>({float(i) * 2 - 19, 0.5f, -18}, {{"m_IsKinematic", true}})));
    GameObject& emitter = PhysicsWorld::Place({0, 5, 0});
    emitter.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 90));
    // At a rate of 2,000 and a life of 2 seconds about 4,000 particles are alive, well below the
    // maximum of 10,000.
    const StoredFields colliding = {{"prewarm", true},
                                    {"EmissionModule.rate", Constant(rate)},
                                    {"InitialModule.maxNumParticles", 10000},
                                    {"InitialModule.startLifetime", Constant(2)},
                                    {"InitialModule.gravityModifier", 1},
                                    {"ShapeModule.enabled", true},
                                    {"CollisionModule.enabled", true},
                                    {"CollisionModule.type", 1},
                                    {"CollisionModule.bounce", 0.3f}};
    ParticleWorld::AddSystem(colliding + fields, &emitter);
    world.RunFrames(); // the first frame prewarms
    for (int frame = 0; auto _ : state) {
        const float seconds = float(++frame) * kStep;
        for (Transform* body : bodies) {
            const Vector3f place = body->GetPosition();
            // Starts from z = -18, where the bodies were placed, so they do not jump. They reach
            // 18 after pi seconds, about 157 frames, and then come back.
            body->SetPosition({place.x, place.y, -18 * std::cos(seconds)});
        }
        // Swings the emitter between 60 - 30 = 30 and 60 + 30 = 90 degrees.
        if (turns) emitter.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 60 + 30 * std::sin(seconds)));
        world.RunFrames();
    }
}
// The box reaches 20 to each side of the emitter, so the rain falls over the whole town.
static const StoredFields kRain = {
    {"moveWithTransform", false}, {"ShapeModule.type", 5}, {"ShapeModule.boxX", 40}, {"ShapeModule.boxY", 40}};
BENCHMARK_CAPTURE(StepColliding, Rain, 2000, kRain, false)->Unit(benchmark::kMicrosecond);
// Differs from Rain in one field, so the gap between the two times is the effect of the quality.
BENCHMARK_CAPTURE(StepColliding, RainAtMediumQuality, 2000, kRain + StoredFields{{"CollisionModule.quality", 1}}, false)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(StepColliding, TurnedHose, 2000, StoredFields{{"InitialModule.startSpeed", Constant(8)}}, true)
    ->Unit(benchmark::kMicrosecond);

// ---- Billboards, chunk by chunk into one buffer. The aim is twice the plain loop's time at most.

static void BuildBillboards(benchmark::State& state) {
    ParticleWorld world;
    ParticleSystem& system = AddFountain(kParticleCount);
    world.RunFrames();
    const BillboardView view = {world.camera.GetWorldToCameraMatrix(), {}, 0, -1};
    // Four vertices for each billboard of one chunk. The next chunk overwrites them, so the buffer
    // stays small however many particles there are.
    std::vector<ParticleVertex> vertices(4 * kChunk);
    for (auto _ : state) {
        // Built anew in each iteration, so the preparation of the drawn particles is timed along
        // with the writing. The builder needs its matrix and therefore comes second.
        const DrawnParticles drawn(system, {}, view.worldToCamera);
        const BillboardBuilder builder({}, view, drawn.GetParticleToWorld(), 1, 1);
        // The last chunk may be shorter. If a chunk held 16,000 billboards, the seventh would run
        // from 96,000 to 100,000.
        for (size_t first = 0, count = system.GetParticleCount(); first < count; first += kChunk)
            builder.Write(drawn.GetParticles(), drawn.GetValues(), first, std::min(first + kChunk, count),
                          vertices.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * kParticleCount);
}
BENCHMARK(BuildBillboards)->Unit(benchmark::kMicrosecond);

// The same vertices, with this one effect's colour, size and flat normal written into the loop.
static void BuildBillboardsPlainLoop(benchmark::State& state) {
    ParticleWorld world;
    const ParticleStorage& particles = AddFountain(kParticleCount).GetParticles();
    world.RunFrames();
    const Matrix4x4f view = world.camera.GetWorldToCameraMatrix();
    std::vector<ParticleVertex> vertices(4 * kChunk);
    for (auto _ : state) {
        for (size_t first = 0, count = particles.GetCount(); first < count; first += kChunk) {
            ParticleVertex* out = vertices.data();
            for (size_t i = first; i < std::min(first + kChunk, count); ++i) {
                // The share of life that is left, 1 at birth and 0 at death. At 0.5 green and
                // alpha are 127, halfway along the fountain's gradient from opaque yellow to clear
                // red.
                const float left = particles.lifetime[i] / particles.startLifetime[i];
                const ColorRGBA32 color = {255, uint8_t(255 * left), 0, uint8_t(255 * left)};
                const Vector3f center = view.TransformPoint(particles.position[i]), normal = {0, 0, -1};
                // The size grows from 1 to 3 times over life: with half of it left, the factor is
                // 3 - 1 = 2. It is capped at half the depth, where z is negative in front of the
                // camera: at z = -10 the size is at most 5, and half of that 2.5.
                const float half = 0.5f * std::min(-0.5f * center.z, particles.size[i] * (3 - 2 * left));
                const float sine = std::sin(particles.rotation[i]) * half,
                            cosine = std::cos(particles.rotation[i]) * half;
                // Two neighbouring corners, turned about the centre; the other two are their
                // opposites. Without rotation the sine is 0 and the cosine is half, so a is the
                // upper left corner (-half, half) and b the upper right (half, half).
                const Vector3f a = {sine - cosine, sine + cosine, 0}, b = {sine + cosine, cosine - sine, 0};
                *out++ = {center + a, normal, color, {0, 1}, {0, 1, 0, 0}};
                *out++ = {center + b, normal, color, {1, 1}, {1, 1, 0, 0}};
                *out++ = {center - a, normal, color, {1, 0}, {1, 0, 0, 0}};
                *out++ = {center - b, normal, color, {0, 0}, {0, 0, 0, 0}};
            }
            // Stands inside the chunk loop because the next chunk overwrites the buffer, and the
            // compiler could otherwise drop the earlier writes.
            benchmark::ClobberMemory();
        }
    }
    state.SetItemsProcessed(state.iterations() * kParticleCount);
}
BENCHMARK(BuildBillboardsPlainLoop)->Unit(benchmark::kMicrosecond);

// ---- 100 systems of 10,000 particles. The aim on 8 cores is a quarter of the time on one.

static void StepHundredSystems(benchmark::State& state) {
    ParticleWorld world;
    for (int i = 0; i < 100; ++i) AddFountain(kParticleCount / 10);
    // Created before the first frame, so the prewarming can use the workers too.
    if (state.range(0)) CreateJobScheduler();
    world.RunFrames();
    for (auto _ : state) world.RunFrames();
    // Also runs when no scheduler was created, so it has to accept that. It leaves the next call
    // of this function to start without workers.
    DestroyJobScheduler();
}
// Real time, since the CPU time of the main thread would leave out what the workers do.
BENCHMARK(StepHundredSystems)->ArgName("workers")->Arg(false)->Arg(true)->UseRealTime()->Unit(benchmark::kMicrosecond);
