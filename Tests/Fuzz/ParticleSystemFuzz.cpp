// Whatever the bytes are, the system that is read from them simulates, is drawn, skips ahead and ends. The first byte
// chooses how it is drawn.
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/ParticleWorld.h"
#include "Tests/Support/TestMeshes.h"

using namespace ParticleValues;

namespace {
// Reads a particle system from the input, then runs frames, draws it, hides and shows it, and
// stops it. A static stage holds the mesh, the ground and the child system that the seeds refer
// to, and it outlives the single inputs. Each input adds one object to the stage and must remove
// it again, so that the next one finds the stage as it was.
constexpr int kFewParticles = 32; // a large system is slow without being wrong

/// The first objects of every run, so that the seeds' references find them.
struct Stage : ParticleWorld {
    Mesh& mesh = MakeGridMesh(3, 3);
    BoxCollider& ground = PhysicsWorld::AddGround();
    // Needs a limit of its own, since the one set on the system that is read doesn't reach this
    // one.
    ParticleSystem& child = AddSystem(Burst(2) + StoredFields{{"InitialModule.maxNumParticles", kFewParticles}});
};

Stage& GetStage() {
    static Stage s_Stage;
    s_Stage.device.isRecording = false;
    return s_Stage;
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    Stage& stage = GetStage();
    GameObject& object = PhysicsWorld::Place({0, 1, 0});
    ParticleSystem& system = *object.AddComponent<ParticleSystem>();
    // The byte splits into two choices: 19 gives render mode 19 % 5 = 4 and sort mode 19 / 5 % 4 =
    // 3. From 20 on the pairs repeat.
    PhysicsWorld::Set(stage.RendererOf(system),
                      {{"m_RenderMode", data[0] % 5}, {"m_SortMode", data[0] / 5 % 4}, {"m_Mesh", &stage.mesh}});
    // The flag has to be the one that the seeds are written with, so that both sides agree on the
    // layout.
    ReadObjectFromVector(system, {data + 1, size - 1}, kWithoutGameObjectLinks);
    int& limit = system.GetModules().initial.maxNumParticles;
    // Lowers the value inside the system itself, through the reference, before the system awakes:
    // 1000 becomes 32, and 5 stays 5.
    limit = std::min(limit, kFewParticles);
    system.AwakeAfterLoad(kAwakeFromFile);

    stage.RunFrames(3, 4);
    stage.Draw({&system});
    system.RendererBecameInvisible();
    // Frames pass while the system is invisible, so it has time to make up for when it becomes
    // visible again.
    stage.RunFrames();
    system.RendererBecameVisible();
    // An infinity or a NaN in the bounds would mean that a particle's broken position or size had
    // spread to them.
    if (!std::isfinite(stage.RendererOf(system).GetWorldAABB().extent.x)) abort();
    system.Stop();
    system.Clear();
    if (!system.IsStopped()) abort();

    // The child belongs to the stage and may hold particles that this input's system emitted into
    // it, which would otherwise last into the next input.
    stage.child.Clear();
    DestroyObjectChecked(&object);
    FreeDestroyedObjects();
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    Stage& stage = GetStage();
    // Joins the fields common to all seeds with a switch for each named module: "Size" becomes
    // "SizeModule.enabled".
    const auto enable = [](std::initializer_list<std::string> modules) {
        StoredFields fields = {{"prewarm", true},
                               {"EmissionModule.rate", Constant(20)},
                               {"EmissionModule.m_BurstCount", 2},
                               {"InitialModule.gravityModifier", 1},
                               {"ForceModule.x", Line({{0, 0}, {0.2f, 1}, {0.5f, -1}, {1, 0}})},
                               {"VelocityModule.y", Between({{0, 0}, {1, 1}}, {{0, 1}, {0.5f, 3}, {1, 0}})},
                               {"ColorModule.gradient", Fade({{0, {1, 0, 0, 1}}, {1, {0, 1, 0, 0}}})}};
        for (const std::string& module : modules) fields.push_back({module + "Module.enabled", true});
        return fields;
    };
    // The references to the mesh, the ground and the child point at objects of the stage, which
    // the fuzz entry sets up in the same way before it reads.
    const StoredFields kinds[] = {
        enable({"Shape", "Size", "Color", "Rotation", "Velocity", "Force", "UV"}),
        enable({"Shape", "Collision", "Sub", "SizeBySpeed", "ColorBySpeed"}) +
            StoredFields{{"ShapeModule.type", ShapeModule::kMesh},
                         {"ShapeModule.m_Mesh", &stage.mesh},
                         {"CollisionModule.plane0", &TransformOf(stage.ground)},
                         {"SubModule.subEmitterBirth", &stage.child},
                         {"SubModule.subEmitterCollision", &stage.child}},
        enable({"Collision", "Sub", "ClampVelocity", "RotationBySpeed", "ExternalForces"}) +
            StoredFields{{"moveWithTransform", false},
                         {"CollisionModule.type", CollisionModule::kWorld},
                         {"CollisionModule.quality", CollisionModule::kMedium},
                         {"CollisionModule.collisionMessages", true},
                         {"SubModule.subEmitterDeath", &stage.child}},
    };
    std::vector<FuzzSeed> seeds;
    for (const StoredFields& fields : kinds) {
        SerializedBytes bytes;
        WriteObjectToVector(stage.AddSystem(fields), bytes, kWithoutGameObjectLinks);
        // By the split used above, 0, 6, 12 and 19 give the render and sort modes (0, 0), (1, 1),
        // (2, 2) and (4, 3). With three kinds of system that makes twelve seeds.
        for (uint8_t drawing : {0, 6, 12, 19}) {
            seeds.push_back(ToSeed(bytes));
            seeds.back().insert(seeds.back().begin(), drawing);
        }
    }
    return seeds;
}
