#include "Packer/Authoring.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Textures/RenderTexture.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "Tests/Camera/Stage.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/TestShaders.h"

// The deferred path draws into buffers of its own, and must still give the forward path's picture.

namespace {
struct DeferredLikeForward : testing::TestWithParam<int> {
    DeferredLikeForward() {
        stage.AddQuad("Wall", {0.5f, 0.5f, 3}, kWhite, 3).SetMaterialPPtr(0, material);
        GameObject* lamp = GameObject::Create("Lamp");
        lamp->GetTransform()->SetLocalPosition({0, 0, 2});
        Light* light = lamp->AddComponent<Light>();
        SetFields(light, {{"m_Range", 1.3}, {"m_Intensity", 2}});
        light->AwakeAfterLoad(kAwakeFieldsWritten);
    }

    /// A camera that renders before the one under test, and leaves only red.
    Camera& AddBackdrop() {
        Camera& backdrop = stage.AddCamera("Backdrop");
        backdrop.SetDepth(-1);
        backdrop.SetCullingMask(0);
        backdrop.SetBackgroundColor({1, 0, 0, 1});
        return backdrop;
    }

    int CountDifferentPixels() {
        auto draw = [&](RenderingPath path) {
            camera.SetRenderingPath(path);
            stage.RunFrames();
            return stage.GetScreen().GetPixels();
        };
        const std::vector<uint32_t> forward = draw(kRenderPathForward), deferred = draw(kRenderPathDeferred);
        int count = 0;
        for (size_t i = 0; i < forward.size(); ++i)
            count += std::abs(int(forward[i] & 255) - int(deferred[i] & 255)) > 8;
        return count;
    }

    Stage stage{GetParam()};
    Camera& camera = stage.AddCamera();
    Material* material = Material::CreateMaterial(Shader::Find("Diffuse"), 0);
};

constexpr Rectf kBetweenPixels = {0.25f, 0.3f, 0.7f, 0.6f};
} // namespace

INSTANTIATE_TEST_SUITE_P(OpenGLES, DeferredLikeForward, testing::Values(2, 3));

TEST_P(DeferredLikeForward, WithAnOpaqueShaderInATransparentQueue) {
    material->SetCustomRenderQueue(3000);
    EXPECT_EQ(CountDifferentPixels(), 0);
}

TEST_P(DeferredLikeForward, AroundAnObjectBelowALightWithACookie) {
    auto cookie = Script::New<UlmarEngine::Texture2D>(8, 8);
    for (int i = 0; i < 64; ++i) cookie->SetPixel(i % 8, i / 8, UlmarEngine::Color(1, 1, 1, i * 5 % 8 / 7.f));
    cookie->Apply();
    GameObject* sun = GameObject::Create("Sun");
    sun->GetTransform()->SetLocalEulerAngles({0, 60, 0});
    Light* light = sun->AddComponent<Light>();
    SetFields(light, {{"m_Type", kLightDirectional}, {"m_Cookie", PackedObject(cookie)}, {"m_CookieSize", 3.f}});
    light->AwakeAfterLoad(kAwakeFieldsWritten);
    stage.AddQuad("Step", {0, 0, 2}).SetMaterialPPtr(0, material);
    EXPECT_EQ(CountDifferentPixels(), 0);
}

TEST_P(DeferredLikeForward, InAPartOfTheScreenAndOverAnotherCamera) {
    AddBackdrop();
    camera.SetNormalizedViewportRect(kBetweenPixels);
    EXPECT_EQ(CountDifferentPixels(), 0);
    camera.SetClearFlags(Camera::kClearDepthOnly);
    EXPECT_EQ(CountDifferentPixels(), 0);
}

TEST_P(DeferredLikeForward, InAPartOfATextureAndOverAnotherCamera) {
    auto* target = CreateObject<RenderTexture>();
    target->SetWidth(64);
    target->SetHeight(64);
    AddBackdrop().SetTargetTexture(target);
    camera.SetTargetTexture(target);
    camera.SetNormalizedViewportRect(kBetweenPixels);
    stage.AddFilter(AddBackdrop(), Stage::kFinalFilter, [=](RenderTexture*, RenderTexture* to) { Blit(target, to); });
    EXPECT_EQ(CountDifferentPixels(), 0);
    camera.SetClearFlags(Camera::kClearDepthOnly);
    EXPECT_EQ(CountDifferentPixels(), 0);
}

TEST_P(DeferredLikeForward, InTheDepthsThatAnEffectReadsBehindGlassFromTheFirstFrameOn) {
    Material* glass = stage.MakeColor(kRed);
    glass->SetCustomRenderQueue(3000);
    stage.AddQuad("Glass", {0, 0, 2}).SetMaterialPPtr(0, glass);
    Material* showDepth = MakeMaterial(R"(Shader "Depth" { Properties { _MainTex ("", 2D) = "white" {} }
        SubShader { Pass { ZTest Always ZWrite Off SetTexture [_CameraDepthTexture] { combine texture } } } })");
    camera.SetDepthTextureMode(Camera::kDepthTexture);
    stage.AddFilter(camera, Stage::kFinalFilter, [=](RenderTexture* source, RenderTexture* destination) {
        BlitWithMaterial(source, destination, *showDepth, kAllPasses, true);
    });
    EXPECT_EQ(CountDifferentPixels(), 0);
}

TEST_P(DeferredLikeForward, WhenTheCameraChangesItsDepthWhileItRenders) {
    AddBackdrop().SetNormalizedViewportRect({0, 0, 0.25f, 0.25f});
    stage.Watch(camera, [&](const std::string& message) {
        if (message == "OnPreRender") camera.SetDepth(2);
    });
    EXPECT_EQ(CountDifferentPixels(), 0);
}
