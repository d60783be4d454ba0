/*
 * Hands walls, renderers and the cameras' space to the occlusion baker as plain boxes, and stores
 * the outcome in the scene's settings. Renderers count with the world bounds they have at the time
 * of the call, so they need to be in place before it.
 */
#include "Samples/Workshop/EngineSide/Occluders.h"
#include "Platform/Occlusion/Baker.h"
#include "Runtime/Camera/Occlusion/OcclusionCamera.h"
#include "Runtime/Camera/Occlusion/SceneSettings.h"
#include "Runtime/Camera/Scene/Renderer.h"

static Occlusion::Box ToBox(const UlmarEngine::Bounds& bounds) {
    const UlmarEngine::Vector3 low = bounds.min(), high = bounds.max();
    return {{low.x, low.y, low.z}, {high.x, high.y, high.z}};
}

void BakeOcclusion(const std::vector<UlmarEngine::Bounds>& walls, const std::vector<PackedObject>& renderers,
                   const UlmarEngine::Bounds& whereCamerasAre) {
    Occlusion::BakeInput input;
    input.viewVolume = ToBox(whereCamerasAre);
    for (const UlmarEngine::Bounds& wall : walls) input.occluders.push_back(ToBox(wall));

    std::vector<Renderer*> objects;
    for (PackedObject packed : renderers) {
        Renderer* renderer = PPtr<Renderer>(packed.instanceID);
        // The number beside each box is its renderer's index in `objects`, taken before the
        // renderer is appended. Both lists must keep the same order, or the baked data would speak
        // of the wrong renderers.
        input.objects.push_back({ToOcclusionBox(renderer->GetWorldAABB()), uint32_t(objects.size())});
        objects.push_back(renderer);
    }
    GetSceneSettings()->SetOcclusion(Occlusion::Bake(input).Save(), objects, {});
}
