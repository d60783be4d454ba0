// 3D physics through components, compared with the same scene in a world of Bullet's own.
#include <btBulletDynamicsCommon.h> // first, or clang tries the engine's vector operators on its enumerators

#include "Benchmarks/Objects/Ratio.h"
#include "Platform/Physics/HeightField.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Joints/HingeJoint.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Tests/Support/PhysicsWorld.h"
#include <deque>
#include <random>

namespace {
btVector3 ToBare(const Vector3f& v) { return {v.x, v.y, v.z}; }

/// Bullet's own world, with as many iterations and friction directions as the engine has. It needs a PhysicsWorld
/// around it, whose allocator it shares.
struct BareWorld {
    // The iteration count is read from the engine's manager, so it follows the engine's settings.
    // Without forced updates, Bullet recomputes bounds for active bodies only, which matters with
    // thousands of static boxes.
    BareWorld() {
        world.setGravity({0, -PhysicsWorld::kGravity, 0});
        world.getSolverInfo().m_numIterations = GetPhysicsManager().GetSolverIterationCount();
        world.getSolverInfo().m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
        world.setForceUpdateAllAabbs(false);
    }
    // A mass of 0 makes a static body in Bullet, and the box's inertia then comes out as zero too.
    // There is no motion state, so the position is set on the body directly.
    btRigidBody& Add(btBoxShape& shape, const Vector3f& position, float mass) {
        btVector3 inertia;
        shape.calculateLocalInertia(mass, inertia);
        btRigidBody& body = bodies.emplace_back(mass, nullptr, &shape, inertia);
        body.setWorldTransform(btTransform(btQuaternion::getIdentity(), ToBare(position)));
        world.addRigidBody(&body);
        return body;
    }
    // With 0 as the maximum of substeps, Bullet advances by exactly this time in one step, instead
    // of collecting time and interpolating.
    void Step() { world.stepSimulation(PhysicsWorld::kStep, 0); }

    // Bullet takes half extents: this is a box of 1 m, and the ground is 200 m wide and 2 m thick.
    // Placed at a height of -1, the ground has its top at 0.
    btBoxShape unitBox{btVector3(0.5f, 0.5f, 0.5f)};
    btBoxShape ground{btVector3(100, 1, 100)};
    // The world keeps pointers to the bodies, and a deque doesn't move its elements when it grows
    // at the end.
    std::deque<btRigidBody> bodies;
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadPhase;
    btSequentialImpulseConstraintSolver solver;
    // Declared last, so it is destroyed first, while the bodies, solver and broad phase that it
    // points to still exist.
    btDiscreteDynamicsWorld world{&dispatcher, &broadPhase, &solver, &configuration};
};

/// 2,000 boxes in stacks of five, none asleep. The ratio may be 1.3 at most.
void StepBoxes(benchmark::State& state) {
    PhysicsWorld world;
    BareWorld bare;
    // A threshold of 0 keeps the engine's boxes awake; the bare bodies get DISABLE_DEACTIVATION
    // for the same purpose.
    world.Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}});
    world.AddGround();
    bare.Add(bare.ground, {0, -1, 0}, 0);
    for (int i = 0; i < 2000; ++i) {
        // Layers of 20 by 20 lie above each other. For i = 1234 the column is 14, the row 61 % 20
        // = 1 and the layer 3, which gives {21, 3.5, 1.5}.
        const Vector3f position{1.5f * float(i % 20), 0.5f + float(i / 400), 1.5f * float(i / 20 % 20)};
        world.AddBody<BoxCollider>(position);
        bare.Add(bare.unitBox, position, 1).setActivationState(DISABLE_DEACTIVATION);
    }
    // Both worlds take the same number of steps before timing, so each is measured with its stacks
    // already in contact.
    for (int settling = 0; settling < 25; ++settling) {
        world.Step();
        bare.Step();
    }
    CompareWith(
        state, [&] { GetPhysicsManager().Simulate(); }, [&] { bare.Step(); });
}
BENCHMARK(StepBoxes)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(100);

/// A raft of 40 m lies awake on terrain with cells of 0.5 m, which is level or waves by this many centimetres.
void RaftOnTerrain(benchmark::State& state) {
    constexpr int kSamples = 200;
    PhysicsWorld world;
    world.Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}});
    std::vector<PhysicsKit::HeightFieldSample> samples;
    for (int row = 0; row < kSamples; ++row)
        for (int column = 0; column < kSamples; ++column)
            samples.push_back(
                {int16_t(float(state.range(0)) * std::sin(float(row)) * std::cos(float(column))), 0, 1, 0, 0});
    PhysicsKit::HeightField* field = GetIPhysics()->CreateHeightField({kSamples, kSamples, samples});
    PhysicsKit::ShapeDesc desc;
    desc.geometry = PhysicsKit::HeightFieldGeometry{field, 0.01f, 0.5f, 0.5f, 0, kHoleMaterialIndex};
    GetPhysicsScene()->CreateActor({})->CreateShape(desc);
    // The shape has been created from the field by now, so this function gives up its own hold on
    // it. Before CreateShape, the geometry would still need the pointer.
    GetIPhysics()->ReleaseHeightField(field);
    // The raft is 0.5 m thick, so its underside starts at 0.26 - 0.25 = 0.01 m. It spans 30 to 70
    // m on both axes, while 199 cells of 0.5 m make a terrain of 99.5 m.
    GameObject& raft = world.Place({50, 0.26f, 50});
    world.Add<BoxCollider>(raft, {{"m_Size", {40, 0.5f, 40}}});
    world.Add<Rigidbody>(raft, {{"m_Mass", 1000}});
    world.Step(50);
    for ([[maybe_unused]] auto _ : state) GetPhysicsManager().Simulate();
    // Tells whether the raft still rests on the terrain after the run: on level ground its centre
    // should be near 0.25.
    state.counters["height"] = raft.GetTransform()->GetPosition().y;
}
BENCHMARK(RaftOnTerrain)->Arg(0)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

/// Ten ropes of 30 links that lie in waves on the ground, none asleep. The fastest step may take 2.5 ms at most.
void StepRopes(benchmark::State& state) {
    constexpr float kLink = 0.3f;
    PhysicsWorld world;
    world.Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}});
    world.AddGround();
    for (int rope = 0; rope < 10; ++rope) {
        // Starts as null for each rope, so its first link gets no joint and the ropes stay
        // separate.
        Rigidbody* last = nullptr;
        for (int i = 0; i < 30; ++i) {
            GameObject& link = world.Place({kLink * float(i), 0.1f, float(rope)});
            world.Add<CapsuleCollider>(link, {{"m_Radius", 0.05f}, {"m_Height", kLink}, {"m_Direction", 0}});
            Rigidbody& body = world.Add<Rigidbody>(link);
            // A sideways push that varies along the rope and bends it into waves: link 3 gets 2 *
            // sin(1.5), about 2 m/s, and link 9 about -2 m/s.
            body.SetVelocity({0, 0, 2 * std::sin(0.5f * float(i))});
            // The anchor lies half a link back, midway between the two centres: for link 1 at x =
            // 0.3 that is 0.15. The vertical axis lets the rope bend along the ground.
            if (last)
                world.Add<Ulmar::HingeJoint>(
                    link, {{"m_ConnectedBody", last}, {"m_Anchor", {-kLink / 2, 0, 0}}, {"m_Axis", {0, 1, 0}}});
            last = &body;
        }
    }
    world.Run(5);
    double fastest = 1e9;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        GetPhysicsManager().Simulate();
        const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        // UseManualTime takes the duration from here. The counter at the end is in seconds, so the
        // limit of 2.5 ms reads as 0.0025.
        state.SetIterationTime(seconds);
        fastest = std::min(fastest, seconds);
    }
    state.counters["fastest"] = fastest;
}
BENCHMARK(StepRopes)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(200);

/// 1,000 rays of 100 m among 10,000 static boxes. The ratio may be 1.5 at most.
void RaysAmongBoxes(benchmark::State& state) {
    constexpr float kLength = 100;
    PhysicsWorld world;
    BareWorld bare;
    // The default seed gives the same boxes and rays in each run.
    std::mt19937 random;
    auto anywhere = [&] {
        std::uniform_real_distribution<float> coordinate(-50, 50);
        return Vector3f{coordinate(random), coordinate(random), coordinate(random)};
    };
    for (int i = 0; i < 10000; ++i) {
        const Vector3f position = anywhere();
        // There is no Rigidbody, so the collider is static, like the bare body with a mass of 0.
        world.Add<BoxCollider>(world.Place(position));
        bare.Add(bare.unitBox, position, 0);
    }
    // Rebuilds the tree of bounds after all boxes were added one by one, so the baseline isn't
    // measured on a poorly shaped tree.
    bare.broadPhase.optimize();
    std::vector<Ray> rays(1000);
    for (Ray& ray : rays) ray = {anywhere(), Normalize(anywhere())};

    int hits = 0, bareHits = 0;
    auto ours = [&] {
        // Reset in each call, so the counter shows the hits of one pass over the rays. Close
        // values of "hits" and "bareHits" show that both sides find the same boxes.
        hits = 0;
        RaycastHitRecord hit;
        for (const Ray& ray : rays) hits += GetPhysicsManager().Raycast(ray, hit, ~0u, kLength);
    };
    auto baseline = [&] {
        bareHits = 0;
        for (const Ray& ray : rays) {
            // Bullet wants both end points, where the engine takes a ray and a length.
            btCollisionWorld::ClosestRayResultCallback hit(ToBare(ray.origin), ToBare(ray.GetPoint(kLength)));
            bare.world.rayTest(hit.m_rayFromWorld, hit.m_rayToWorld, hit);
            bareHits += hit.hasHit();
        }
    };
    CompareWith(state, ours, baseline);
    state.counters["hits"] = hits;
    state.counters["bareHits"] = bareHits;
}
BENCHMARK(RaysAmongBoxes)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(50);
} // namespace
