/*
 * Renders small scenes and reads single pixels back to check halos, flares, GUI elements, bordered
 * textures and deferred lights. The tests build their objects through PackedGame or Stage, run
 * frames and compare colours at points that follow from the geometry: with a 90 degree view and a
 * picture 64 pixels wide, a point lands at 32 + 32 * x / z. TEST_P cases run with 2 and with 3 as
 * the graphics API. Steps within a test build on earlier ones, so their order matters.
 */
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Flare.h"
#include "Runtime/Camera/Effects/FlareLayer.h"
#include "Runtime/Camera/GUI/DrawGUITexture.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Camera/GUI/GUILayer.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Camera/Stage.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"

namespace {
int GetRed(uint32_t pixel) { return pixel & 0xFF; }
int GetGreen(uint32_t pixel) { return pixel >> 8 & 0xFF; }

Light& AddLight(const Vector3f& position, const StoredFields& fields) {
    GameObject* object = GameObject::Create("Light");
    object->GetTransform()->SetLocalPosition(position);
    Light& light = *object->AddComponent<Light>();
    SetFields(&light, fields);
    // The component exists before its fields are written, so this must follow SetFields for the
    // light to act on the new values.
    light.AwakeAfterLoad(kAwakeFieldsWritten);
    return light;
}

// An element of fixed place and plain colour. One rect serves both drawing and hit testing,
// whatever the camera rectangle. Neither field goes through Transfer, so tests set them on the
// live component.
class Badge : public GUIElement {
    ENGINE_CLASS(Badge, GUIElement, 1031)
public:
    Rectf rect;
    ColorRGBA32 color;
    Rectf GetScreenRect(const Rectf&) override { return rect; }
    void Draw(const Rectf& cameraRect) override {
        LoadPixelMatrix(cameraRect, GetGfxDevice(), true, false);
        DrawGUITextureWhole(rect, GetWhiteTexture(), color);
    }
};
template <class Kind> void Badge::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Badge)

struct Effects : testing::TestWithParam<int> {};
} // namespace

INSTANTIATE_TEST_SUITE_P(OpenGLES, Effects, testing::Values(2, 3));

TEST_P(Effects, AHaloFadesNearTheCameraObeysLayersAndOutlivesItsLevel) {
    PackedGame game(
        {{"First", [](auto&) {}},
         {"Second",
          [](auto& scene) {
              AddComponent(Place(scene, "Other", {3, 0, 5}), "Light", {{"m_DrawHalo", true}, {"m_Range", 2}});
          }}},
        {.api = GetParam()});
    Camera& camera = *GameObject::Create("Camera")->AddComponent<Camera>();
    camera.SetFov(90);
    camera.SetBackgroundColor({0, 0, 0, 1});
    // The halo's size is 1.
    Light& light = AddLight({0, 0, 5}, {{"m_DrawHalo", true}, {"m_Range", 2}, {"m_Color", {1, 0, 0, 1}}});
    // Renders with the light straight ahead at depth z and reads the centre. The light stays
    // there, so later checks depend on the last call.
    auto glowAt = [&](float z) {
        GetTransform(light).SetLocalPosition({0, 0, z});
        game.RunFrames();
        return GetRed(game.GetPixel(32, 32));
    };
    const int full = glowAt(3);
    EXPECT_GT(full, 80);
    EXPECT_NEAR(glowAt(1.5f), full / 2, 12);
    EXPECT_EQ(glowAt(0.9f), 0);
    glowAt(3);
    // At 1 the strength is 0.25 and half of full is expected; at 2 it is 0.5 and full is expected.
    // Ending on 2 matters, because the checks below compare with full exactly.
    for (int quarters : {1, 2}) { // takes effect although the light stands still
        SetFields(&GetRenderSettings(), {{"m_HaloStrength", quarters / 4.}});
        GetRenderSettings().AwakeAfterLoad(kAwakeFieldsWritten);
        game.RunFrames();
        EXPECT_NEAR(GetRed(game.GetPixel(32, 32)), full * quarters / 2, 12);
    }
    // Mask 2 has just bit 1 set, which is layer 1, so the halo is gone until the light's object
    // moves to that layer.
    camera.SetCullingMask(2);
    EXPECT_EQ(glowAt(3), 0);
    light.GetGameObject()->SetLayer(1);
    game.RunFrames();
    EXPECT_EQ(GetRed(game.GetPixel(32, 32)), full);
    camera.SetCullingMask(~0u);

    MarkDontDestroyOnLoad(*camera.GetGameObject());
    MarkDontDestroyOnLoad(*light.GetGameObject());
    game.LoadLevel("Second");
    game.RunFrames();
    EXPECT_EQ(GetRed(game.GetPixel(32, 32)), full);
    light.SetEnabled(false); // in this level, the other light has the halo handle that it had in the first
    game.RunFrames();
    EXPECT_EQ(GetRed(game.GetPixel(32, 32)), 0);
    // The other light at (3, 0, 5) lands at 32 + 32 * 3 / 5 = 51. Disabling the first must not
    // remove its halo.
    EXPECT_GT(GetGreen(game.GetPixel(51, 32)), 40);
}

/// A light whose flare is red, at the point of the picture opposite the light.
static void AddMirroredFlare() {
    auto* flare = CreateObject<Flare>();
    flare->flareTexture = GetWhiteTexture();
    // Position 0 is at the light and 1 at the centre. The light at (2, 0, 4) lands at x = 48, so
    // position 2 gives 48 + 2 * (32 - 48) = 16.
    flare->elements = {{.position = 2, .color = {1, 0, 0, 1}, .zoom = false}};
    AddLight({2, 0, 4}, {{"m_Flare", flare}});
}

TEST_P(Effects, AFlareFadesInAndOutBehindAColliderAndIsMirroredThroughTheCentre) {
    Stage stage(GetParam());
    Camera& camera = stage.AddCamera();
    camera.GetGameObject()->AddComponent<FlareLayer>();
    AddMirroredFlare();
    auto mirrored = [&] { return GetRed(stage.GetPixel(16, 32)); };

    stage.RunFrames(5); // visibility grows by 3 a second
    const int early = mirrored();
    EXPECT_NEAR(early, 255 * 0.3, 20);
    EXPECT_EQ(GetRed(stage.GetPixel(48, 32)), 0);
    stage.RunFrames(15);
    EXPECT_EQ(mirrored(), 255);

    GameObject* wall = GameObject::Create("Wall");
    // Halfway between the camera and the light at (2, 0, 4). The wall gets a collider and no
    // renderer, so the dimming cannot come from something drawn in front.
    wall->GetTransform()->SetLocalPosition({1, 0, 2});
    wall->AddComponent(ClassRegistry::NameToClassID("BoxCollider"));
    stage.RunFrames(10);
    EXPECT_NEAR(mirrored(), 255 * 0.7, 10);
}

TEST(Flare, ALayerServesTheCameraThatItsObjectGetsLater) {
    Stage stage;
    GameObject* eye = GameObject::Create("Eye");
    eye->AddComponent<FlareLayer>();
    // The layer is on the object before the camera, so looking for a camera just once, at its own
    // creation, would not be enough.
    eye->AddComponent<Camera>()->SetFov(90);
    AddMirroredFlare();
    stage.RunFrames(20);
    EXPECT_EQ(GetRed(stage.GetPixel(16, 32)), 255);
}

TEST(Flare, CellsOfEachLayout) {
    Stage stage;
    auto* flare = CreateObject<Flare>();
    // A cell is x, y, width and height as fractions of the texture. The case for layout 5 fits a 4
    // by 4 grid counted along rows: index 6 is column 6 % 4 = 2 and row 6 / 4 = 1, hence (0.5,
    // 0.25).
    const struct {
        int layout;
        uint32_t index;
        Rectf cell;
    } cases[] = {{0, 0, {0, 0, 1, 0.5f}},
                 {0, 4, {0.5f, 0.75f, 0.5f, 0.25f}},
                 {1, 2, {0, 0.75f, 0.5f, 0.25f}},
                 {1, 10, {0.75f, 0.875f, 0.25f, 0.125f}},
                 {2, 0, {0, 0, 1, 1}},
                 {5, 6, {0.5f, 0.25f, 0.25f, 0.25f}}};
    for (const auto& [layout, index, cell] : cases) {
        flare->textureLayout = layout;
        EXPECT_EQ(flare->GetCell(index, {}), cell) << layout << ' ' << index;
    }
}

TEST_P(Effects, GUIElementsAreDrawnAndHitByDepth) {
    PackedGame game({{"Empty", [](auto&) {}}}, {.api = GetParam(), .registerScripts = ClassRegistry::AddClass<Badge>});
    GUILayer& layer = *GameObject::Create("Camera")->AddComponent<Camera>()->GetGameObject()->AddComponent<GUILayer>();
    auto add = [](const Rectf& rect, ColorRGBA32 color, float depth, int objectLayer) {
        Badge* badge = GameObject::Create("Badge")->AddComponent<Badge>();
        badge->rect = rect;
        badge->color = color;
        badge->GetGameObject()->SetLayer(objectLayer);
        GetTransform(*badge).SetLocalPosition({0, 0, depth});
        return badge;
    };
    // The element of greater depth is added before the lower one, so following the order of
    // creation would fail the checks.
    Badge* front = add({10.5f, 0, 20, 64}, {255, 0, 0, 255}, 2, 0);
    Badge* back = add({0, 0, 40, 64}, {0, 255, 0, 255}, 1, 0);
    add({35, 0, 10, 64}, {0, 0, 255, 255}, 3, 2);
    game.RunFrames();
    // Red spans 10.5 to 30.5 and is expected on pixels 11 to 30: both edges round up and the width
    // stays 20. OR with kBlack fills in alpha, so just the colour is compared.
    for (auto [x, pixel] : {std::pair(10, kGreen), {11, kRed}, {30, kRed}, {31, kGreen}, {36, kBlue}})
        EXPECT_EQ(game.GetPixel(x, 5) | kBlack, pixel) << x;
    EXPECT_EQ(layer.HitTest(20, 5), front);
    EXPECT_EQ(layer.HitTest(36, 5), back) << "layer 2 is never hit";
    EXPECT_EQ(layer.HitTest(20, 70), nullptr);
    DestroyObjectChecked(front->GetGameObject());
    EXPECT_EQ(layer.HitTest(20, 5), back);

    DrawGUITextureWhole({0, 0, 1, 1}, nullptr, {});
    EXPECT_THAT(TakeReports(), testing::ElementsAre("DrawGUITexture: texture is null"));
}

TEST(GUITexture, BordersKeepTheirSize) {
    Stage stage;
    auto* texture = CreateObjectAsleep<Texture2D>(); // red at the left and at the bottom, else green
    texture->InitTexture(16, 16, RGBA32);
    ImageView image;
    texture->GetImageView(image);
    for (int i = 0; i < 16 * 16; ++i)
        memcpy(image.GetPixel(i % 16, i / 16), i % 16 < 4 || i / 16 < 4 ? &kRed : &kGreen, 4);
    texture->SetFilterMode(kTexFilterPoint);
    texture->Apply(false, false);
    GetGfxDevice().SetViewport({0, 0, 64, 64});
    GetGfxDevice().Clear(kClearAll, {0, 0, 0, 1}, 1, 0);
    LoadPixelMatrix({0, 64, 64, -64}, GetGfxDevice(), true, false); // y grows downwards
    // Stretched as a whole, the 4 red texels of 16 would cover 12.5 of the 50 pixels. With a
    // border they end after pixel 3.
    DrawGUITextureWithBorders({0, 0, 50, 64}, texture, {4, 4, 4, 4}, {255, 255, 255, 255});
    // The borders want 8 pixels and have 4, so each gets 2: red on 56 and 57, green on 58 and 59.
    // Plain stretching would make 57 green.
    DrawGUITextureWithBorders({56, 0, 4, 64}, texture, {4, 4, 4, 4}, {255, 255, 255, 255}); // has no room for them
    for (auto [x, y, pixel] : {std::tuple(3, 30, kRed),
                               {4, 30, kGreen},
                               {30, 3, kRed},
                               {30, 4, kGreen},
                               {55, 30, kBlack},
                               {57, 30, kRed},
                               {58, 30, kGreen},
                               {60, 30, kBlack}})
        EXPECT_EQ(stage.GetPixel(x, y) | kBlack, pixel) << x << ' ' << y;
}

/// Two diffuse walls side by side, each on a layer of its own.
TEST_P(Effects, DeferredLightsObeyLayersFromOutsideAndInsideTheirVolumes) {
    Stage stage(GetParam());
    Camera& camera = stage.AddCamera();
    Material* diffuse = Material::CreateMaterial(Shader::Find("Diffuse"), 0);
    for (int layer : {8, 9}) {
        Renderer& wall = stage.AddQuad("Wall", {layer == 8 ? -2.f : 2.f, 0, 6}, kWhite, 4);
        wall.GetGameObject()->SetLayer(layer);
        SetFields(&wall, {{"m_Materials", {diffuse}}});
    }
    // Returns the red of the left and right wall, sampled close to their seam at x = 32. The path
    // is checked because a camera that fell back to another one would make the comparison
    // meaningless.
    auto draw = [&](RenderingPath path) {
        camera.SetRenderingPath(path);
        stage.RunFrames();
        EXPECT_EQ(camera.GetRenderingPath(), path);
        return std::pair(GetRed(stage.GetPixel(29, 32)), GetRed(stage.GetPixel(35, 32)));
    };
    const int ambient = draw(kRenderPathForward).first;
    EXPECT_NEAR(draw(kRenderPathDeferred).first, ambient, 2) << "without lights";

    for (uint32_t layers : {~(1u << 9), 1u << 8})
        for (float range : {3.f, 8.f, 5000.f}) { // a stencilled volume, one around the camera, a screen quad
            // At depth 5, range 3 spans 2 to 8 and leaves the camera outside, while range 8
            // reaches back to -3 and encloses it. Both masks include layer 8 and exclude layer 9.
            Light& light = AddLight({0, 0, 5}, {{"m_Range", range}, {"m_Intensity", 0.3}, {"m_CullingMask", layers}});
            const auto forward = draw(kRenderPathForward), deferred = draw(kRenderPathDeferred);
            // Without this, the next check would also pass if both paths left the wall unlit.
            EXPECT_GT(deferred.first, ambient + 10) << range;
            EXPECT_NEAR(deferred.first, forward.first, 5) << range;
            EXPECT_NEAR(deferred.second, ambient, 2) << range << " " << layers;
            DestroyObjectChecked(light.GetGameObject());
        }
}
