#include "Packer/Lighting/ProbeGrid.h"
#include "Runtime/Camera/Lighting/LightSelection.h"
#include "Runtime/Camera/Lighting/LightSetup.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Lighting/LitScene.h"

using namespace testing;

namespace {
struct LightCulling : LitScene {
    std::vector<std::string> GetActiveNames() {
        std::vector<std::string> names;
        for (const ActiveLight& active : Cull().activeLights.lights) names.push_back(active.light->GetName());
        return names;
    }
    std::string GetLightsOf(const Witness* object) {
        std::string names;
        for (const VisibleNode& node : Cull().visibleNodes)
            if (node.renderer == object)
                for (int index : results->GetObjectLights(node))
                    names += results->activeLights.lights[size_t(index)].light->GetName();
        return names;
    }
};

/// One object, and lights whose intensities are their importances.
struct LightSelection : LitScene {
    void AddLamps(const std::vector<float>& intensities) {
        for (float intensity : intensities)
            AddLight(std::string(1, nextName++).c_str(), kLightPoint, kPlace, {{"m_Intensity", intensity}});
    }
    /// "main | pixel lights | vertex lights"
    std::string Select(int pixelLightLimit, const ProbeMesh* probes = nullptr) {
        const VisibleNode& node = Cull().visibleNodes.at(0);
        buffer.Clear();
        const LightSelectionSettings settings = {
            .activeLights = results->activeLights, .pixelLightLimit = pixelLightLimit, .ambient = {}, .probes = probes};
        selection = buffer[buffer.SelectForwardLights(settings, results->GetObjectLights(node), node, true)];
        std::string text = selection.mainLight ? selection.mainLight->light->GetName() : "";
        for (auto lights : {buffer.GetPixelLights(selection), buffer.GetVertexLights(selection)}) {
            text += "|";
            for (const ActiveLight* light : lights) text += light->light->GetName();
        }
        return text;
    }
    bool HasSHLight() const { return selection.sh.coefficients[0].x > 0; }

    static constexpr Vector3f kPlace = {0, 0, 20};
    Witness* object = AddObject("Object", kPlace);
    char nextName = 'a';
    LightSelectionBuffer buffer;
    ForwardLightSelection selection;
};
} // namespace

TEST_F(LightCulling, LightsComeInGroupsBehindTheMainLight) {
    AddLight("point", kLightPoint, {0, 0, 20});
    AddLight("point behind", kLightPoint, {0, 0, -1.2f}, {{"m_Range", 1}});
    AddLight("spot behind", kLightSpot, {0, 0, -1.2f}, {{"m_Range", 1}});
    AddLight("spot", kLightSpot, {0, 0, 5});
    AddLight("not important", kLightDirectional, {}, {{"m_Intensity", 99}, {"m_RenderMode", kRenderModeNotImportant}});
    AddLight("bright", kLightDirectional, {}, {{"m_Intensity", 15}});
    AddLight("shadowed", kLightDirectional, {}, {{"m_Shadows.m_Type", kShadowHard}});
    AddLight("as important", kLightDirectional, {}, {{"m_Intensity", 16}});
    EXPECT_THAT(GetActiveNames(), ElementsAre("shadowed", "not important", "bright", "as important", "spot", "point",
                                              "spot behind", "point behind"));
    EXPECT_EQ(results->activeLights.GetOnScreenCount(), 6u);
    EXPECT_THAT(results->shadowedLights, ElementsAre(0));
}

TEST_F(LightCulling, LightsThatCannotShowAreLeftOut) {
    camera->SetCullingMask(1);
    AddLight("area", kLightArea, {0, 0, 5});
    AddLight("baked", kLightPoint, {0, 0, 5}, {{"m_Lightmapping", 2}, {"m_ActuallyLightmapped", true}});
    AddLight("dark", kLightPoint, {0, 0, 5}, {{"m_Intensity", 0.009}});
    AddLight("other layer", kLightPoint, {0, 0, 5}, {{"m_CullingMask", 2}});
    AddLight("no range", kLightPoint, {0, 0, 5}, {{"m_Range", 0}});
    AddLight("never baked", kLightPoint, {0, 0, 5}, {{"m_Lightmapping", 2}});
    AddLight("damaged", LightType(9), {0, 0, 5});
    EXPECT_THAT(GetActiveNames(), ElementsAre("never baked"));
    EXPECT_THAT(TakeReports(), ElementsAre("Unsupported light type"));
}

TEST_F(LightCulling, ALightFadesBetweenOneAndTwoRangesOutsideTheView) {
    camera->SetOrthographic(true);
    camera->SetOrthographicSize(5);
    for (float y : {0.f, 8.f, 9.1f}) AddLight("", kLightPoint, {0, y, 20}, {{"m_Range", 2}});
    const auto& lights = Cull().activeLights.lights;
    ASSERT_EQ(lights.size(), 2u);
    EXPECT_NEAR(lights[0].screenRect.y, 0.3f, 1e-5f);
    EXPECT_NEAR(lights[0].screenRect.height, 0.4f, 1e-5f);
    EXPECT_TRUE(lights[1].offScreen);
    EXPECT_NEAR(lights[1].fade, 0.5f, 1e-5f);
}

TEST_F(LightCulling, ABakedLightBeyondTheShadowRangeStillLightsWhatHasNoLightmap) {
    for (float z : {20.f, 200.f}) AddLight("", kLightPoint, {0, 0, z}, {{"m_ActuallyLightmapped", true}});
    const auto& lights = Cull().activeLights.lights;
    EXPECT_TRUE(lights.at(0).hasShadows && lights[0].onScreen);
    EXPECT_FALSE(lights.at(1).hasShadows || lights[1].offScreen);
    EXPECT_TRUE(lights[1].onScreen && lights[1].screenRect.width > 0);
}

TEST_F(LightCulling, AnObjectGetsTheLightsWhoseVolumesItTouches) {
    SetLightmaps(1);
    Witness* object = AddObject("", {0, 0, 20});
    AddLight("a", kLightPoint, {0, 2, 20}, {{"m_Range", 2}, {"m_ActuallyLightmapped", true}});
    AddLight("-", kLightPoint, {2, 2, 22}, {{"m_Range", 2}}); // only their boxes overlap
    AddLight("b", kLightSpot, {0, 0, 12});
    AddLight("-", kLightSpot, {3, 0, 19}, {{"m_SpotAngle", 60}}); // only their boxes overlap
    AddLight("-", kLightDirectional, {}, {{"m_CullingMask", 2}});
    EXPECT_EQ(GetLightsOf(object), "ba");
    object->SetLightmapIndex(0);
    for (LightmapsMode mode : {kSingleLightmaps, kDualLightmaps}) {
        Change(GetLightmapSettings(), {{"m_LightmapsMode", mode}});
        EXPECT_EQ(GetLightsOf(object), "b") << mode;
    }
    Change(GetLightmapSettings(), {{"m_UseDualLightmapsInForward", true}});
    EXPECT_EQ(GetLightsOf(object), "ba");
}

TEST_F(LightCulling, HeadlightsReachWhatTheyShineOnFarFromTheWorldsOrigin) {
    Witness* object = AddObject("", {});
    Light* light = AddLight("a", kLightSpot, {});
    for (float z = 3000; z < 9000; z += 123.4f) {
        camera->GetGameObject()->GetTransform()->SetPosition({0, 0, z});
        light->GetGameObject()->GetTransform()->SetPosition({0, 0, z + 12});
        object->GetGameObject()->GetTransform()->SetPosition({0, 0, z + 20});
        EXPECT_EQ(GetLightsOf(object), "a") << z;
    }
}

TEST_F(LightSelection, LightsAreDealtOutByImportance) {
    AddSun();
    EXPECT_EQ(Select(2), "Sun||");
    EXPECT_FALSE(HasSHLight());
    AddLamps({0.2f, 0.6f, 0.5f, 0.4f, 0.3f});
    EXPECT_EQ(Select(0), "Sun||bcde");
    EXPECT_TRUE(HasSHLight());
    AddLight("!", kLightPoint, kPlace, {{"m_Intensity", 0.02}, {"m_RenderMode", kRenderModeImportant}});
    EXPECT_EQ(Select(0), "Sun|!|bcde");
}

TEST_F(LightSelection, TheHarmonicsGetASpotLightOnlyWhereItsConeHitsTheObjectsMiddle) {
    AddLamps({9, 8, 7, 6});
    Light* spot = AddLight("Spot", kLightSpot, kPlace - Vector3f{1.6f, 0, 5}); // touches the object's edge
    EXPECT_EQ(Select(0), "||abcd");
    EXPECT_EQ(results->GetObjectLights(results->visibleNodes.at(0)).size(), 5u);
    EXPECT_FALSE(HasSHLight());
    spot->GetGameObject()->GetTransform()->SetPosition(kPlace - Vector3f{0, 0, 5});
    Select(0);
    EXPECT_TRUE(HasSHLight());
}

TEST_F(LightSelection, TheLastPixelLightAndTheLastVertexLightFadeAsTheNextDrawsNear) {
    AddLamps({8, 5, 4});
    EXPECT_EQ(Select(2), "|ab|bc");
    EXPECT_NEAR(selection.lastPixelLightFade, 0.25f, 1e-3f);
    EXPECT_EQ(selection.vertexLightFade, 1);

    AddLamps({3, 1.5f, 1, 0.5f}); // the fading pixel light pushes f out
    EXPECT_EQ(Select(2), "|ab|bcde");
    EXPECT_NEAR(selection.vertexLightFade, 0.25f, 1e-3f);

    AddLight("!", kLightPoint, kPlace, {{"m_Intensity", 20}, {"m_RenderMode", kRenderModeImportant}});
    EXPECT_EQ(Select(2), "|!a|bcde");
    EXPECT_EQ(selection.lastPixelLightFade, 1);
}

TEST_F(LightSelection, BesideASunTheLastOfTwoEqualVertexLightsIsNotFadedAway) {
    AddSun();
    AddLamps({0.5f, 0.5f});
    EXPECT_EQ(Select(0), "Sun||ab");
    EXPECT_EQ(selection.vertexLightFade, 1);
}

TEST_F(LightSelection, ALampDoesNotFadeForAMoonThatCannotTakeItsPlace) {
    AddLight("Moon", kLightDirectional, {}, {{"m_Intensity", 0.1f}});
    AddLamps({1, 0.11f});
    EXPECT_EQ(Select(0), "Moon||ab");
    EXPECT_EQ(selection.vertexLightFade, 1);
    EXPECT_EQ(Select(2), "Moon|ab|");
    EXPECT_EQ(selection.lastPixelLightFade, 1);
}

TEST_F(LightSelection, ObjectsThatOnlyASunReachesShareASelectionWithinTheirLayer) {
    AddSun({{"m_CullingMask", ~2u}});
    AddObject("Twin", {5, 0, 20});
    AddObject("Unlit", kPlace)->GetGameObject()->SetLayer(1);
    buffer.Clear();
    std::vector<const ActiveLight*> suns;
    std::vector<uint32_t> selections;
    for (const VisibleNode& node : Cull().visibleNodes) {
        const LightSelectionSettings settings = {
            .activeLights = results->activeLights, .pixelLightLimit = 2, .ambient = {}};
        selections.push_back(buffer.SelectForwardLights(settings, results->GetObjectLights(node), node, true));
        suns.push_back(buffer[selections.back()].mainLight);
    }
    EXPECT_THAT(selections, ElementsAre(LightSelectionBuffer::kNoLights, 1, 1));
    EXPECT_THAT(suns, ElementsAre(IsNull(), NotNull(), NotNull()));
}

TEST_F(LightSelection, ADirectionalPixelLightFadesIntoTheHarmonics) {
    AddSun({{"m_Intensity", 8}});
    AddLight("Moon", kLightDirectional, {}, {{"m_Intensity", 2}});
    AddLamps({7, 1});
    EXPECT_EQ(Select(2), "Sun|aMoon|b");
    EXPECT_LT(selection.lastPixelLightFade, 0.2f);
    EXPECT_TRUE(HasSHLight());
    SetupForwardBaseLights(buffer, selection);
    EXPECT_FLOAT_EQ(GetVector(BuiltinVector("ulmar_LightColor0")).x, 2) << "the moon doesn't fade into the lamp";
}

TEST_F(LightSelection, ABrightSunWithACookieLightsBesideAnImportantOneWithout) {
    auto* clouds = CreateObject<Texture2D>();
    clouds->InitTexture(4, 4, Alpha8, 0, 1);
    AddSun({{"m_Intensity", 8}, {"m_Cookie", clouds}});
    AddLight("Moon", kLightDirectional, {}, {{"m_RenderMode", kRenderModeImportant}});
    EXPECT_EQ(Select(2), "Moon|Sun|");
}

TEST_F(LightSelection, ALightmappedObjectGetsOnlyPixelLightsAndARealtimeSunIsOneOfThem) {
    SetLightmaps(1);
    object->SetLightmapIndex(0);
    AddSun();
    AddLamps({0.5f, 0.4f});
    EXPECT_EQ(Select(2), "|Suna|");
    EXPECT_EQ(Select(0), "Sun||");
    EXPECT_FALSE(HasSHLight());
}

TEST_F(LightSelection, AnObjectWhoseLightmapIsMissingGetsTheSunOnce) {
    SetLightmaps(1);
    object->SetLightmapIndex(1);
    AddSun();
    AddLamps({0.5f});
    EXPECT_EQ(Select(2), "Sun|a|");
}

TEST_F(LightSelection, ProbesStandInForABakedSun) {
    const ProbeMesh probes = BakeProbeGrid({{-1, -1, 10}, {1, 1, 30}}, {2, 2, 2},
                                           [](const Vector3f& position) { return SphericalHarmonics{{position}}; });
    auto* asset = CreateObject<LightProbes>();
    asset->SetMesh(probes);
    SetLightmaps(0);
    Change(*GetManagerInSlot(ManagerSlot::LightmapSettings), {{"m_LightProbes", asset}});
    AddSun({{"m_ActuallyLightmapped", true}});
    EXPECT_EQ(Select(2, &probes), "Sun||");
    object->SetUseLightProbes(true);
    EXPECT_EQ(Select(2, &probes), "||");
    EXPECT_NEAR(selection.sh.coefficients[0].z, 20, 1e-4f);
    EXPECT_GE(object->lightProbeTetrahedronHint, 0);
}
