/*
 * Culls one camera of a packed Gallery level twice, with occlusion culling on and then off, and
 * hands the verdict to the test as the exit code of a child process.
 */
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Tests/Support/PackedGame.h"
#include <algorithm>
#include <gtest/gtest.h>

static bool Sees(Camera& camera, std::string_view name) {
    CullResults results;
    camera.Cull(results);
    return std::ranges::any_of(results.visibleNodes, [&](const VisibleNode& node) {
        return AsRendererComponent(*node.renderer)->GetName() == name;
    });
}

static int CheckWall() {
    PackedGame game(GetSampleLevels(), {.registerScripts = RegisterSampleScripts});
    game.LoadLevel("Gallery");
    Camera& visitor = *GetRenderManager().GetOnscreenCameras().at(0).Deref();
    const bool isCulled = Sees(visitor, "Wall") && !Sees(visitor, "Town");
    // The second cull proves that Town is in the camera's view at all, so its absence before is
    // owed to occlusion.
    visitor.SetUseOcclusionCulling(false);
    return !(isCulled && Sees(visitor, "Town"));
}

// In a child process, like the other tests here, which fork.
TEST(GalleryWall, OccludesTheHarbourBehindIt) { EXPECT_EXIT(exit(CheckWall()), testing::ExitedWithCode(0), ""); }
