/*
 * Joins the lightmaps of an additively loaded level to those already loaded and checks what
 * becomes of the renderers' indices. Both levels come from one builder, so they differ just in
 * mode and number of lightmaps, and the test reads the merged state back from the live objects.
 */
#include "Packer/Authoring.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

static LevelSource MakeLightmapped(const char* name, LightmapsMode mode, size_t count) {
    return {name, [=](auto& scene) {
                SetFields(GetManager("LightmapSettings"), {{"m_LightmapsMode", mode}});
                auto* texture = CreateObjectAsleep<Texture2D>();
                texture->InitTexture(1, 1, RGBA32);
                GetLightmapSettings().AppendLightmaps(std::vector<LightmapData>(count, {.lightmap = texture}));
                // Index 1 is within the range of both levels, which have 3 and 2 lightmaps.
                AddComponent(Place(scene, "Wall"), "MeshRenderer", {{"m_LightmapIndex", 1}});
                AddComponent(Place(scene, "Unlit"), "MeshRenderer");
            }};
}

static std::vector<int> GetIndices() {
    std::vector<int> indices;
    for (Renderer* renderer : FindObjectsOfClass<Renderer>()) indices.push_back(renderer->GetLightmapIndex());
    return indices;
}

TEST(Lightmaps, AnAddedLevelBringsItsOwnOnce) {
    PackedGame game(
        {MakeLightmapped("First", kSingleLightmaps, 3), MakeLightmapped("Added", kDirectionalLightmaps, 2)});
    game.LoadLevel("Added", true);
    EXPECT_EQ(GetLightmapSettings().GetLightmaps().size(), 5u);
    // The second level's lightmaps follow the first three, so its wall moves from 1 to 1 + 3 = 4.
    // The unlit renderers stay at -1.
    EXPECT_THAT(GetIndices(), UnorderedElementsAre(1, 4, -1, -1));
    EXPECT_EQ(FindObjectsOfClass<LightmapSettings>().size(), 1u);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Current: Single Lightmaps. Loaded: Directional Lightmaps. "
                                                     "Will use: Single Lightmaps.")));

    // Loading the same level again must not append its lightmaps a second time: the count stays 5,
    // and the new wall shares index 4.
    game.LoadLevel("Added", true);
    EXPECT_EQ(GetLightmapSettings().GetLightmaps().size(), 5u);
    EXPECT_THAT(GetIndices(), UnorderedElementsAre(1, 4, 4, -1, -1, -1));
    TakeReports();
}
