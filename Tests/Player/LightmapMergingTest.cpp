#include "Packer/Authoring.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

static LevelSource MakeLightmapped(const char* name, LightmapsMode mode, size_t count) {
    return {name, [=](auto& scene) {
                SetFields(GetManager("LightmapSettings"), {{"m_LightmapsMode", mode}});
                GetLightmapSettings().AppendLightmaps(std::vector<LightmapData>(count));
                AddComponent(Place(scene, "Wall"), "MeshRenderer", {{"m_LightmapIndex", 1}});
                AddComponent(Place(scene, "Unlit"), "MeshRenderer");
            }};
}

TEST(Lightmaps, AnAddedLevelBringsItsOwn) {
    PackedGame game(
        {MakeLightmapped("First", kSingleLightmaps, 3), MakeLightmapped("Added", kDirectionalLightmaps, 2)});
    game.LoadLevel("Added", true);
    EXPECT_EQ(GetLightmapSettings().GetLightmaps().size(), 5u);
    std::vector<int> indices;
    for (Renderer* renderer : FindObjectsOfClass<Renderer>()) indices.push_back(renderer->GetLightmapIndex());
    EXPECT_THAT(indices, testing::UnorderedElementsAre(1, 4, -1, -1));
    EXPECT_EQ(FindObjectsOfClass<LightmapSettings>().size(), 1u);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Current: Single Lightmaps. Loaded: Directional Lightmaps. "
                                                     "Will use: Single Lightmaps.")));
}
