#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"
#include "Runtime/Camera/Lighting/WindZones.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Shaders/ShaderGlobals.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Cubemap.h"
#include "Tests/Lighting/LitScene.h"

using namespace testing;
using Lights = LitScene;

TEST_F(Lights, StoredValuesAreBroughtIntoRange) {
    Light* light =
        AddLight("Spot", kLightSpot, {}, {{"m_SpotAngle", 200}, {"m_Range", -1}, {"m_Shadows", {1, 40, 1, 12, 0, 0}}});
    EXPECT_EQ(light->GetSpotAngle(), 179);
    EXPECT_FALSE(light->IsValidForRendering());
    EXPECT_EQ(light->GetShadows().bias, 10);
    EXPECT_EQ(light->GetShadows().softnessFade, 0.1f);
    EXPECT_EQ(light->GetShadowResolution(), 3);
    Change(*light, {{"m_Shadows.m_Resolution", -7}});
    EXPECT_EQ(light->GetShadowResolution(), 0);
}

TEST_F(Lights, ACookieMustSuitItsLight) {
    auto* oblong = CreateObject<Texture2D>();
    oblong->InitTexture(64, 32, Alpha8, 0, 1);
    auto* cube = CreateObject<Cubemap>();
    EXPECT_EQ(AddLight("", kLightPoint, {}, {{"m_Cookie", oblong}})->GetCookie(), nullptr);
    EXPECT_EQ(AddLight("", kLightSpot, {}, {{"m_Cookie", cube}})->GetCookie(), nullptr);
    EXPECT_THAT(TakeReports(), IsEmpty());
    EXPECT_EQ(AddLight("", kLightSpot, {}, {{"m_Cookie", oblong}})->GetCookie(), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre("Spotlight cookies must be square (width and height must be equal)"));

    AddLight("", kLightPoint, {}, {{"m_Cookie", cube}})->SetLightKeyword();
    EXPECT_TRUE(gShaderKeywords.IsEnabled(ShaderKeyword::kPointCookie));
    AddLight("", kLightDirectional, {}, {{"m_Cookie", oblong}})->SetLightKeyword();
    EXPECT_TRUE(gShaderKeywords.IsEnabled(ShaderKeyword::kDirectionalCookie));
    EXPECT_FALSE(gShaderKeywords.IsEnabled(ShaderKeyword::kPointCookie));
}

TEST_F(Lights, ASpotLightsTextureSpansItsCone) {
    Light* spot = AddLight("Spot", kLightSpot, {1, 2, 3}, {{"m_SpotAngle", 90}, {"m_Range", 8}});
    Matrix4x4f toTexture;
    spot->ComputeObjectToLightMatrix(spot->GetWorldToLightMatrix(), toTexture);
    const Vector4f rim = toTexture.Transform({5, 2, 7, 1});
    EXPECT_FLOAT_EQ(rim.x / rim.w, 0.5f);
    EXPECT_FLOAT_EQ(rim.z, 0.5f);
}

TEST_F(Lights, TheListHoldsEnabledLightsInTheOrderTheyCameAndTheyKnowWhereTheyAre) {
    Light* first = AddLight("First", kLightPoint, {});
    Light* second = AddLight("Second", kLightPoint, {});
    AddLight("Other layer", kLightPoint, {}, {{"m_CullingMask", 2}});
    first->SetEnabled(false);
    first->GetGameObject()->GetTransform()->SetPosition({1, 2, 3});
    EXPECT_THAT(GetSceneLightList().GetLights(kLightPoint, 0), ElementsAre(second));
    first->SetEnabled(true);
    EXPECT_THAT(GetSceneLightList().GetLights(kLightPoint, 0), ElementsAre(second, first));
    EXPECT_EQ(first->GetWorldPosition(), (Vector3f{1, 2, 3}));
}

TEST_F(Lights, FogReachesTheShadersOnlyWhileItIsOn) {
    Change(GetRenderSettings(), {{"m_FogMode", kFogLinear}, {"m_LinearFogEnd", 40}, {"m_FogDensity", 2}});
    EXPECT_EQ(GetGlobalFogMode(), kFogDisabled);
    EXPECT_EQ(GetVector(BuiltinVector("ulmar_FogEnd")).x, 20000);
    EXPECT_EQ(GetRenderSettings().CalcFogFactor(1), 0);
    Change(GetRenderSettings(), {{"m_Fog", true}});
    EXPECT_EQ(GetGlobalFogMode(), kFogLinear);
    EXPECT_EQ(GetVector(BuiltinVector("ulmar_FogEnd")).w, 40);
    EXPECT_FLOAT_EQ(GetRenderSettings().CalcFogFactor(1), 1 - std::exp(-1.f));
    Change(GetRenderSettings(), {{"m_FogMode", 77}});
    EXPECT_EQ(GetGlobalFogMode(), kFogExp2);
}

TEST_F(Lights, LightmapsEndAtTheLimitAndRenderersBeyondItGetNone) {
    SetLightmaps(250);
    LightmapSettings& settings = GetLightmapSettings();
    settings.AppendLightmaps(std::vector<LightmapData>(10, {GetBlackTexture()}));
    EXPECT_THAT(TakeReports(),
                ElementsAre(StartsWith("Can't append 10 lightmaps, since that would exceed the 254 lightmaps limit. "
                                       "Appending only 4 lightmaps.")));
    EXPECT_TRUE(SetupLightmapKeywordsAndTextures(settings, 253, {}, false));
    EXPECT_TRUE(gShaderKeywords.IsEnabled(ShaderKeyword::kLightmapOn));
    EXPECT_FALSE(SetupLightmapKeywordsAndTextures(settings, 254, {}, false));
    EXPECT_TRUE(gShaderKeywords.IsEnabled(ShaderKeyword::kLightmapOff));

    Witness* object = AddObject("", {});
    for (auto [before, after] : {std::pair(3, 253), {4, -1}, {9, -1}, {254, 254}, {-1, -1}}) {
        object->SetLightmapIndex(before);
        object->ShiftLightmapIndex(250);
        EXPECT_EQ(object->GetLightmapIndex(), after);
    }
}

TEST_F(Lights, DamagedProbesAreReportedAndLightNothing) {
    auto* probes = CreateObject<LightProbes>();
    probes->SetMesh({{}, {}, {ProbeCell()}, {}});
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Bake them again")));
    Change(GetLightmapSettings(), {{"m_LightProbes", probes}});
    EXPECT_EQ(GetLightProbes(), nullptr);
}

TEST_F(Lights, WindZonesAddUpAndASphericalOneFadesWithDistance) {
    const AABB tree = {{0, 0, 0}, {1, 0, 1}};
    EXPECT_EQ(ComputeWindForceAtPoint(GetWindZones(), tree), Vector4f());
    WindZone breeze{.gameObject = GameObject::Create("Breeze"), .mainStrength = 2, .pulseMagnitude = 1};
    WindZone blast{GameObject::Create("Blast"), WindZone::kSpherical, 10, 4, 1};
    blast.gameObject->GetTransform()->SetPosition({-6, 0, 0});
    GetWindZones().Add(breeze.node);
    GetWindZones().Add(blast.node);
    EXPECT_LT(Magnitude(ComputeWindForceAtPoint(GetWindZones(), tree) - Vector4f{3, 0, 2 * 1.999f, 0.75f}), 1e-5f);
    EXPECT_EQ(blast.ComputeForce({{5, 0, 0}, {1, 1, 1}}, 0), Vector4f());
    EXPECT_EQ(blast.ComputeForce({{-6, 0, 0}, {}}, 0), Vector4f());
}
