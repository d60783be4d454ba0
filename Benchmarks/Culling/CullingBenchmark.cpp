/*
 * Builds the same scene twice, as game objects and as a flat array of boxes, and times one frame
 * over each. The planes are taken from the camera once, before any sphere exists. TouchesFrustum
 * uses them first to choose the positions and later as the whole of the baseline. Neither the
 * camera nor the spheres are moved after that, so the planes and boxes stay valid for the run.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Shaders/Material.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include <random>

// A hundred thousand renderers, of which every hundredth is in view: all that cameras do in a frame, the draw calls
// included, against nothing but a frustum test of a flat array of the same boxes.

static bool TouchesFrustum(const AABB& box, std::span<const Plane, 6> planes) {
    for (const auto& [normal, distance] : planes) {
        const Vector3f size = {std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)};
        // The dot product with the absolute normal is how far the box reaches towards the plane.
        // With normal (1, 0, 0), distance 0, centre x = -3 and extent 2 the sum is -1, so the box
        // lies wholly outside. A box beyond a corner of the frustum may still pass, as no single
        // plane excludes it.
        if (Dot(normal, box.center) + distance + Dot(size, box.extent) < 0) return false;
    }
    return true;
}

static void FrameOfAHundredThousandMostlyUnseen(benchmark::State& state) {
    constexpr int kCount = 100000, kOneVisibleIn = 100;
    PackedGame game({{"Empty", [](auto&) {}}});
    Camera* camera = GameObject::Create("Camera")->AddComponent<Camera>();
    Mesh* mesh = GetBuiltinResourceTable().GetResource<Mesh>("New-Sphere.fbx");
    Material* material = Material::CreateMaterial(Shader::Find("Diffuse"), 0);
    Plane planes[6];
    camera->CalculateFrustumPlanes(planes, camera->GetWorldToClipMatrix(), camera->GetFar());

    // The fixed seed gives the same scene in each run.
    std::mt19937 random(1);
    std::uniform_real_distribution<float> across(-500, 500);
    std::vector<AABB> boxes;
    for (int i = 0; i < kCount; ++i) {
        AABB box = mesh->GetBounds();
        // Draws positions until the box is on the wanted side: in view for i = 0, 100, 200 and so
        // on, out of view for the others. That makes 1000 visible boxes.
        do box.center = {across(random), across(random), across(random)};
        while (TouchesFrustum(box, planes) != (i % kOneVisibleIn == 0));
        boxes.push_back(box);
        GameObject* sphere = GameObject::Create("Sphere");
        sphere->GetTransform()->SetPosition(box.center);
        sphere->AddComponent<MeshFilter>()->SetMesh(mesh);
        sphere->AddComponent<MeshRenderer>()->SetMaterialPPtr(0, material);
    }
    // Runs the game once with the real driver, so this first work stays out of the measurement.
    game.RunFrames();

    const WithoutGLWork noDriver;
    std::vector<int> visible;
    auto frame = [&] {
        // Resetting the counts in each frame lets the "draws" counter below show one frame and not
        // a sum.
        GetGfxDevice().ResetFrameStats();
        GetRendererScene().NotifyInvisible();
        RenderManager::UpdateAllRenderers();
        GetRenderManager().RenderCameras();
    };
    CompareWith(state, frame, [&] {
        // Clearing keeps the vector's capacity, so later passes need not allocate.
        visible.clear();
        for (int i = 0; i < kCount; ++i)
            if (TouchesFrustum(boxes[size_t(i)], planes)) visible.push_back(i);
        benchmark::DoNotOptimize(visible.data());
    });
    state.counters["draws"] = GetGfxDevice().GetLiveStats().drawCalls;
}
BENCHMARK(FrameOfAHundredThousandMostlyUnseen)->UseManualTime()->Unit(benchmark::kMicrosecond);
