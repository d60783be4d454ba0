/*
 * Compares what the engine spends on a frame of many draw calls with a hand-written loop that does
 * the same culling, sorting and drawing. Both benchmarks build the same Crowd, which keeps
 * matrices, material numbers and bounds beside the engine's own objects. Measure warms the scene
 * up, turns off the driver's work and times the function it is given. The "draws" counter lets the
 * two be checked against each other.
 */
#include "Packer/StoredFields.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Shaders/Material.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include <benchmark/benchmark.h>
#include <bit>
#include <random>

// Ten thousand visible spheres of twenty materials under one sun: culled, sorted and submitted by a camera, and by a
// plain loop that makes the same draw calls. The spheres are too large to be batched.

namespace {
constexpr int kObjectCount = 10000, kMaterialCount = 20;

struct Crowd {
    struct Member {
        Matrix4x4f world;
        uint64_t material;
    };

    Crowd() {
        camera = GameObject::Create("Camera")->AddComponent<Camera>();
        Light* sun = GameObject::Create("Sun")->AddComponent<Light>();
        SetFields(sun, {{"m_Type", kLightDirectional}});
        // The fields were written directly into the light, so it has to be woken again to act on
        // them.
        sun->AwakeAfterLoad(kAwakeFieldsWritten);
        for (Material*& material : materials) material = Material::CreateMaterial(Shader::Find("Diffuse"), 0);

        // The fixed seed gives both benchmarks the same positions and materials.
        std::mt19937 random(1);
        std::uniform_real_distribution<float> across(-40, 40), along(100, 200);
        for (int i = 0; i < kObjectCount; ++i) {
            GameObject* object = GameObject::Create("Sphere");
            object->GetTransform()->SetPosition({across(random), across(random), along(random)});
            object->AddComponent<MeshFilter>()->SetMesh(mesh);
            auto* renderer = object->AddComponent<MeshRenderer>();
            members.push_back({object->GetTransform()->GetLocalToWorldMatrix(), random() % kMaterialCount});
            renderer->SetMaterialPPtr(0, materials[members.back().material]);
            // Entry i of this list and of the members describe the same sphere; the plain loop
            // relies on that when it packs i into a key.
            bounds.push_back(renderer->GetWorldAABB());
        }
    }

    /// Times the function, after a first frame has compiled and uploaded everything.
    template <class F> void Measure(benchmark::State& state, F drawFrame) {
        game.RunFrames();
        // Has to follow the warm-up frame, which needs the real driver. From here on the time is
        // that of the engine's side alone.
        const WithoutGLWork noDriver;
        for (auto _ : state) {
            // Cleared for each frame, so the counter below reports the draws of the last frame and
            // not their sum.
            GetGfxDevice().ResetFrameStats();
            drawFrame();
        }
        state.counters["draws"] = GetGfxDevice().GetLiveStats().drawCalls;
    }

    // Declared first, so the game is running before the mesh is looked up and the constructor
    // creates objects, and it is destroyed last.
    PackedGame game{{{"Empty", [](auto&) {}}}};
    Mesh* mesh = GetBuiltinResourceTable().GetResource<Mesh>("New-Sphere.fbx");
    Camera* camera;
    Material* materials[kMaterialCount];
    std::vector<Member> members;
    std::vector<AABB> bounds;
};

void SubmitThroughACamera(benchmark::State& state) {
    Crowd crowd;
    crowd.camera->SetRenderingPath(RenderingPath(state.range(0)));
    crowd.Measure(state, [] { GetRenderManager().RenderCameras(); });
}
BENCHMARK(SubmitThroughACamera)->Arg(kRenderPathForward)->Arg(kRenderPathVertexLit)->Unit(benchmark::kMillisecond);

void SubmitByAPlainLoop(benchmark::State& state) {
    Crowd crowd;
    crowd.camera->SetRenderingPath(kRenderPathForward);
    std::vector<uint64_t> keys; // material, squared distance, index
    crowd.Measure(state, [&] {
        Plane planes[6];
        ExtractProjectionPlanes(crowd.camera->GetWorldToClipMatrix(), planes);
        keys.clear();
        // The key has 16 bits for the material, 32 for the distance and 16 for the index, which
        // 10,000 spheres fit. The bits of non-negative floats sort like their values. Sphere 7
        // with material 3 and a squared distance of 10,000 (0x461C4000) gives 0x0003461C40000007.
        for (uint64_t i = 0; i < kObjectCount; ++i)
            if (IntersectAABBFrustum(crowd.bounds[i], planes))
                keys.push_back(crowd.members[i].material << 48 |
                               uint64_t(std::bit_cast<uint32_t>(SqrMagnitude(crowd.bounds[i].center))) << 16 | i);
        std::ranges::sort(keys);

        GfxDevice& device = GetGfxDevice();
        const VertexChannelBindings* channels = nullptr;
        // One past the last material, so the first key always calls SetPass and channels is set
        // before it is used. Sorting puts equal materials together, so there are at most 20 such
        // calls in a frame.
        uint64_t material = kMaterialCount;
        for (uint64_t key : keys) {
            if (key >> 48 != material) {
                material = key >> 48;
                channels = crowd.materials[material]->SetPass(0);
            }
            device.SetWorldMatrixAndType(crowd.members[key & 0xFFFF].world, kNoScaleTransform);
            DrawMeshSubset(*channels, *crowd.mesh, 0);
        }
    });
}
BENCHMARK(SubmitByAPlainLoop)->Unit(benchmark::kMillisecond);
} // namespace
