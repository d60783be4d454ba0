#include "Runtime/Camera/Shadows/CasterCulling.h"
#include "Runtime/Camera/Shadows/ShadowCascades.h"
#include "Runtime/Camera/Shadows/ShadowMapSize.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Tests/Lighting/LitScene.h"
#include <random>

using namespace testing;

namespace {
const StoredField kHard = {"m_Shadows.m_Type", kShadowHard};

struct Shadows : LitScene {
    Witness* AddCaster(const char* name, const Vector3f& position) {
        Witness* caster = AddObject(name, position);
        caster->receiveShadows = false;
        return caster;
    }
    void AddGround() {
        Witness* ground = AddObject("ground", {0, -2, 30});
        ground->extent = {60, 0, 60};
        ground->castShadows = false;
    }
    std::vector<std::string> RenderCasters() {
        std::vector<std::string> casters;
        for (const std::string& text : Render())
            if (text.ends_with(" ShadowCaster")) casters.push_back(text.substr(0, text.find(' ')));
        return casters;
    }
    std::pair<int, int> GetMapSize(Rectf screenRect, int cascadeCount = 1) {
        ActiveLight light = Cull().activeLights.lights.back();
        light.screenRect = screenRect;
        const auto map =
            ChooseShadowMapFormat(results->shadowCullData, light, cascadeCount).value_or(ShadowMapFormat());
        return {map.width, map.height};
    }
    ShadowCascadeInfo Fit(const Light& sun, const MinMaxAABB& receivers, int count, int index) {
        const CameraShadowSetup& setup = Cull().shadowCullData;
        const CascadeSplits splits = ComputeCascadeSplitDistances(count, camera->GetNear(), setup.shadowDistance);
        const CascadeFitInput input = {.setup = setup,
                                       .splits = splits,
                                       .lightToWorld = sun.GetLightToWorldMatrix(),
                                       .casterBounds = {},
                                       .receiverBounds = receivers,
                                       .cellWidth = 512,
                                       .cellHeight = 512};
        return FitShadowCascade(input, index);
    }
    Transform& eye = *camera->GetGameObject()->GetTransform();
};
} // namespace

TEST_F(Shadows, SplitsDoubleAndGoOnGrowingPastTheLastCascade) {
    auto areNear = [](std::vector<float> values) { return Pointwise(FloatNear(0.01f), values); };
    EXPECT_THAT(ComputeCascadeSplitDistances(4, 0.3f, 150).distances, areNear({0.3f, 10.28f, 30.24f, 70.16f, 150}));
    EXPECT_THAT(ComputeCascadeSplitDistances(2, 0.3f, 150).distances, areNear({0.3f, 50.2f, 150, 165, 181.5f}));
    EXPECT_THAT(ComputeCascadeSplitDistances(1, 0.3f, 150).distances, areNear({0.3f, 150, 165, 181.5f, 199.65f}));
}

TEST_F(Shadows, AMapsSizeFollowsTheScreenTheResolutionAndTheMemoryThatIsLeft) {
    constexpr Rectf kWholeScreen = {0, 0, 1, 1};
    Light* light = AddLight("", kLightDirectional, {0, 0, 10});
    EXPECT_THAT(GetMapSize(kWholeScreen), Pair(2048, 2048));
    EXPECT_THAT(GetMapSize(kWholeScreen, 2), Pair(2048, 1024));
    gGraphicsCaps.videoMemoryMB = 512;
    EXPECT_THAT(GetMapSize(kWholeScreen), Pair(4096, 4096));
    gGraphicsCaps.videoMemoryMB = 32; // enough for 2048 texels, but for the 9 MB of the screen
    EXPECT_THAT(GetMapSize(kWholeScreen), Pair(1024, 1024));
    gGraphicsCaps.videoMemoryMB = 9;
    EXPECT_THAT(GetMapSize(kWholeScreen), Pair(0, 0));

    gGraphicsCaps.videoMemoryMB = 128;
    Change(*light, {{"m_Shadows.m_Resolution", 0}});
    EXPECT_THAT(GetMapSize(kWholeScreen), Pair(512, 512));
    Change(*light, {{"m_Shadows.m_Resolution", 2}, {"m_Type", kLightSpot}});
    EXPECT_THAT(GetMapSize({0, 0, 0.1f, 0.1f}), Pair(128, 128));
    Change(*light, {{"m_Type", kLightPoint}});
    EXPECT_THAT(GetMapSize({}), Pair(16, 16));
}

TEST_F(Shadows, CasterPlanesKeepAllThatLiesBetweenTheLightAndTheView) {
    std::mt19937 random(3);
    auto between = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    auto anywhere = [&](float size) { return Vector3f{between(-1, 1), between(-1, 1), between(-1, 1)} * size; };
    int culled = 0;
    for (int trial = 0; trial < 400; ++trial) {
        const bool isDirectional = trial & 1;
        camera->SetOrthographic(trial & 2);
        eye.SetWorldPositionAndRotation(anywhere(20), EulerToQuaternion(anywhere(3)));
        const Vector3f light = isDirectional ? Normalize(anywhere(1)) : anywhere(60);
        const ReceiverFrustum frustum = GetReceiverFrustum(Cull().shadowCullData, trial & 4 ? 10 : 0.3f, 40);
        const CasterPlanes planes = BuildShadowCasterPlanes(frustum, isDirectional, light);
        auto isKept = [&](const Vector3f& point) {
            return std::ranges::all_of(planes.Get(), [&](auto& plane) { return plane.GetDistance(point) > -0.1f; });
        };
        for (const Vector3f& corner : frustum.corners)
            for (float t : {0.f, 0.5f, 1.f})
                ASSERT_TRUE(isKept(isDirectional ? corner - light * (100 * t) : Lerp(corner, light, t))) << trial;
        culled += !isKept(anywhere(100));
    }
    EXPECT_GT(culled, 350);
}

TEST_F(Shadows, EachCascadeHoldsItsSliceInBothFits) {
    Light* sun = AddSun(StoredFields{kHard});
    sun->GetGameObject()->GetTransform()->SetLocalEulerAngles({50, 30, 0});
    eye.SetWorldPositionAndRotation({3, 4, 5}, EulerToQuaternion({0.3f, 1, 0}));
    const MinMaxAABB everywhere({-90, -90, -90}, {90, 90, 90});
    for (int fit : {0, 1})
        for (int index = 0; index < 4; ++index) {
            Quality().shadowProjection = fit;
            const ShadowCascadeInfo cascade = Fit(*sun, everywhere, 4, index);
            ASSERT_TRUE(cascade.valid);
            const float depth = cascade.nearDistance + 0.1f;
            for (const Vector3f& corner : GetReceiverFrustum(results->shadowCullData, depth, depth + 1).corners) {
                const Vector3f clip = Abs((cascade.projection * cascade.view).ProjectPoint(corner));
                EXPECT_LT(std::max({clip.x, clip.y, clip.z}), 1.01f) << fit << index;
            }
        }
    Quality().shadowProjection = 0;
    EXPECT_FALSE(Fit(*sun, {{500, 0, 0}, {501, 1, 1}}, 1, 0).valid);
}

TEST_F(Shadows, WithStableFitAPointStaysAtItsPlaceInATexelWhileTheCameraMovesAndTurns) {
    Light* sun = AddSun(StoredFields{kHard});
    auto getPlaceInTexel = [&] {
        const ShadowCascadeInfo cascade = Fit(*sun, {{-9, -9, -9}, {9, 9, 9}}, 1, 0);
        const float texels = (cascade.projection * cascade.view).ProjectPoint({1.03f, 0, 7}).x * 256;
        return texels - std::floor(texels);
    };
    const float first = getPlaceInTexel();
    for (float step = 1; step < 9; ++step) {
        eye.SetWorldPositionAndRotation({step * -0.137f, 0, step}, EulerToQuaternion({0, step * 0.1f, 0}));
        EXPECT_NEAR(getPlaceInTexel(), first, 0.01f);
    }
}

TEST_F(Shadows, CastersAreThoseBetweenTheLightAndTheView) {
    AddGround();
    Light* sun = AddSun({kHard, {"m_CullingMask", ~2u}, {"m_ActuallyLightmapped", true}});
    Witness* overhead = AddCaster("overhead", {0, 90, 10});
    AddCaster("below", {0, -90, 10});
    AddCaster("aside", {90, 0, 10});
    AddCaster("beyond", {0, 0, 70});
    AddCaster("lightmapped", {0, 0, 10})->SetLightmapIndex(0);
    AddCaster("unlit", {0, 0, 10})->GetGameObject()->SetLayer(1);
    AddCaster("small", {0, 0, 10})->GetGameObject()->SetLayer(2);
    camera->SetLayerCullDistance(2, 5);
    EXPECT_THAT(RenderCasters(), ElementsAre("overhead"));
    EXPECT_TRUE(overhead->IsVisibleInScene());
    EXPECT_EQ(draws[0].viewport, (RectInt{1, 1, 2046, 2046}));
    EXPECT_TRUE(draws[0].keywords.IsEnabled(ShaderKeyword::kShadowsDepth));
    EXPECT_EQ(draws.back().viewport, (RectInt{0, 0, kWidth, kHeight}));

    Change(*sun, {{"m_ActuallyLightmapped", false}}); // no lightmap holds its shadows
    EXPECT_THAT(RenderCasters(), ElementsAre("lightmapped+overhead"));

    Quality().shadows = kShadowNone;
    EXPECT_THAT(RenderCasters(), IsEmpty());
}

TEST_F(Shadows, ACasterIsDrawnIntoTheCascadesThatItCanShadowAndTheyAreCollectedOnScreen) {
    gGraphicsCaps.hasScreenShadowCollection = true;
    Quality().shadowCascades = 4;
    AddGround();
    AddSun(StoredFields{kHard});
    AddCaster("near", {0, 0, 1});
    AddCaster("far", {0, 0, 45});
    Quality().shadowProjection = 0;
    AddObject("step", {0, 0, 2})->castShadows = false; // the ground is not in view in the first slice
    EXPECT_THAT(RenderCasters(), ElementsAre("near", "far"));
    EXPECT_EQ(draws[0].viewport, (RectInt{0, 0, 1024, 1024}));
    EXPECT_EQ(draws[1].viewport, (RectInt{1024, 1024, 1024, 1024}));
    EXPECT_EQ(draws[2].text, "near+step+ground+far ShadowCollector");
    EXPECT_NEAR(GetVector(BuiltinVector("_LightSplitsFar")).w, 50, 1e-4f);

    Quality().shadowProjection = 1;
    EXPECT_THAT(RenderCasters(), AllOf(Contains("near"), Contains(HasSubstr("far")).Times(1)));
    EXPECT_TRUE(draws[0].keywords.IsEnabled(ShaderKeyword::kShadowsSplitSpheres));
}

TEST_F(Shadows, PixelLightsGetMapsOfTheirOwnAndGiveThemBack) {
    AddGround();
    AddLight("Point", kLightPoint, {0, 0, 20}, {kHard});
    AddLight("Spot", kLightSpot, {0, 0, 35}, {kHard, {"m_SpotAngle", 60}});
    AddLight("Too far", kLightPoint, {0, 0, 70}, {kHard});
    AddCaster("east", {4, 0, 20});
    AddCaster("corner", {0, 4, 24});
    AddCaster("outside", {8, 8, 20});
    AddCaster("ahead", {0, 0, 40});
    AddCaster("far", {0, 0, 72});
    Quality().pixelLightCount = 3;
    EXPECT_THAT(RenderCasters(), UnorderedElementsAre("east", "corner", "corner", "ahead"));
    int cube = 0, depth = 0;
    for (const Draw& draw : draws)
        if (draw.text == "ground Add") {
            cube += draw.keywords.IsEnabled(ShaderKeyword::kShadowsCube);
            depth += draw.keywords.IsEnabled(ShaderKeyword::kShadowsDepth);
        }
    EXPECT_EQ(cube, 1);
    EXPECT_EQ(depth, 1);
    EXPECT_TRUE(gShaderKeywords.IsEnabled(ShaderKeyword::kShadowsOff));

    const int64_t memory = RenderTexture::GetMemoryOfCreated();
    Render();
    EXPECT_EQ(RenderTexture::GetMemoryOfCreated(), memory);
}

TEST_F(Shadows, OnlyTheMainLightMetFirstHasAMap) {
    for (int layer : {0, 1}) {
        AddSun({kHard, {"m_CullingMask", 1 << layer}});
        AddObject("floor", {0, -2, 20})->GetGameObject()->SetLayer(layer);
    }
    EXPECT_THAT(RenderCasters(), ElementsAre("floor"));
}

TEST_F(Shadows, WhatIsDestroyedWhenACasterBecomesVisibleIsNotDrawn) {
    AddGround();
    Light* sun = AddSun(StoredFields{kHard});
    Witness* victim = AddCaster("victim", {0, 0, 10});
    AddCaster("overhead", {0, 90, 10})->onBecameVisible = [=] {
        DestroyObjectChecked(victim->GetGameObject());
        DestroyObjectChecked(sun->GetGameObject());
    };
    EXPECT_THAT(Render(), ElementsAre("overhead ShadowCaster", "ground Base"));

    AddSun(StoredFields{kHard});
    AddCaster("assassin", {0, 90, 12})->onBecameVisible = [this] { DestroyObjectChecked(camera->GetGameObject()); };
    EXPECT_THAT(Render(), IsEmpty());
}
