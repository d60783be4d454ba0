#include "Packer/Shaders/PackShader.h"
#include "Packer/Toolkit/AtlasBuilder.h"
#include "Packer/Toolkit/ClipVariants.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Images/UITexture.h"

namespace {
class Clipping : public testing::TestWithParam<int> {};
} // namespace
INSTANTIATE_TEST_SUITE_P(GLES, Clipping, testing::Values(2, 3), testing::PrintToStringParamName());

static int RedAt(ToolkitWorld& world, const Vector2& place) { return int(world.GetColorAt(place) & 0xFF); }

/// The expected brightness of a point in the root's space: each panel's soft edge fades linearly.
static float GetUnclipped(ToolkitWorld& world, const std::vector<Ref<UIPanel>>& panels, const Vector2& place) {
    float share = 1;
    for (const Ref<UIPanel>& panel : panels) {
        const Vector3 local = panel->transform()->InverseTransformPoint(world.root->transform()->TransformPoint(place));
        const Vector4 region = panel->finalClipRegion();
        share = std::min({share, (region.z / 2 - std::abs(local.x - region.x)) / panel->clipSoftness().x,
                          (region.w / 2 - std::abs(local.y - region.y)) / panel->clipSoftness().y});
    }
    return std::max(share, 0.0f);
}

static void ExpectSoftClip(ToolkitWorld& world, const std::vector<Ref<UIPanel>>& panels) {
    const std::vector<uint32_t> pixels = world.GetScreen().GetPixels();
    int lit = 0;
    for (int y = 0; y < 320; y += 3) {
        for (int x = 0; x < 480; x += 3) {
            const Vector2 center{float(x) - 239.5f, float(y) - 159.5f};
            const uint32_t red = pixels[size_t(y * 480 + x)] & 0xFF;
            ASSERT_NEAR(red, 255 * GetUnclipped(world, panels, center), 3) << center.ToString().Utf8();
            lit += red > 0;
        }
    }
    EXPECT_GT(lit, 300);
}

TEST_P(Clipping, FourNestedRotatedSoftRegionsClip) {
    ToolkitWorld world({.api = GetParam()});
    std::vector<Ref<UIPanel>> panels;
    Ref<GameObject> parent;
    for (float turn : {10.0f, 25.0f, -70.0f, 200.0f}) {
        const Ref<UIPanel> panel = world.AddClipPanel({12, -7}, {260, 170}, parent);
        panel->transform()->SetLocalRotation(Quaternion::Euler(0, 0, turn));
        panel->SetClipSoftness({30, 10});
        panel->SetClipOffset({9, 4});
        panels.push_back(panel);
        parent = panel->gameObject();

        const Ref<UISprite> sprite = world.AddSprite("White", {}, {900, 900}, parent);
        world.RunFrames();
        SCOPED_TRACE(panels.size());
        ExpectSoftClip(world, panels);
        sprite->SetEnabled(false);
    }

    // A panel that doesn't clip is clipped by those above it.
    const Ref<UIPanel> plain = world.Add<UIPanel>({30, 20}, parent);
    plain->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 40));
    plain->transform()->SetLocalScale(Vector3::one() * 1.5f);
    world.AddSprite("White", {}, {900, 900}, plain->gameObject());
    world.RunFrames();
    ExpectSoftClip(world, panels);

    // A fifth region takes the outermost one's place.
    plain->SetClipping(UIPanel::Clipping::SoftClip);
    panels.front() = plain;
    world.RunFrames();
    EXPECT_EQ(plain->drawCalls[0]->shader()->name(), "Hidden/Unlit/Transparent Colored 4");
}

TEST_P(Clipping, HoldsWhileAWindowIsScaled) {
    ToolkitWorld world({.api = GetParam()});
    const Ref<GameObject> window = world.AddObject();
    const Ref<UIPanel> panel = world.AddClipPanel({20, 10}, {300, 200}, window);
    panel->SetClipSoftness({20, 20});
    world.AddSprite("White", {}, {900, 900}, panel->gameObject());
    for (const Vector3& scale : {Vector3{0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 1}, {1, 0.5f, 1}, {-1, 1, 1}}) {
        SCOPED_TRACE(scale.ToString().Utf8());
        window->transform()->SetLocalScale(scale);
        world.RunFrames();
        ExpectSoftClip(world, {panel});
    }
}

TEST_P(Clipping, EveryShaderHasEveryVariant) {
    ToolkitWorld world({.api = GetParam()});
    const Ref<Texture2D> mask = MakeTexture(2, 2);
    mask->SetPixel(1, 1, {1, 1, 1, 0});
    mask->SetFilterMode(FilterMode::Point);
    mask->Apply();
    std::vector<Ref<UIPanel>> panels;
    for (int i = 0; i < 4; ++i) {
        panels.push_back(world.AddClipPanel({}, {100, 100}, i ? panels.back()->gameObject() : nullptr));
        panels.back()->SetClipTexture(mask);
    }
    const Ref<UITexture> w = world.AddWidget<UITexture>({}, {300, 300}, panels.back()->gameObject());
    w->SetMainTexture(MakeTexture(2, 2));

    using namespace FixedTexts;
    for (const char* name : {kDefaultShader, kPremultipliedShader, kTextShader, kPackedFontShader, kEngineTextShader}) {
        w->SetShader(Shader::Find(name));
        for (size_t count = 0; count <= 4; ++count) {
            SCOPED_TRACE(name + std::to_string(count));
            for (size_t i = 0; i < 4; ++i)
                panels[i]->SetClipping(i < count ? UIPanel::Clipping::SoftClip : UIPanel::Clipping::None);
            world.RunFrames();
            EXPECT_THAT(w->drawCall->shader()->name().Utf8(),
                        HasSubstr(name == kEngineTextShader ? kTextShader : name));
            EXPECT_EQ(world.GetColorAt({49, 49}), kWhite);
            EXPECT_EQ(world.GetColorAt({50, 0}), count ? kBlack : kWhite);
        }
        panels.back()->SetClipping(UIPanel::Clipping::TextureMask);
        world.RunFrames();
        EXPECT_EQ(world.GetColorAt({-20, 20}), kWhite) << name;
        EXPECT_EQ(world.GetColorAt({20, 20}), kBlack) << name;
        EXPECT_EQ(world.GetColorAt({-70, -20}), kBlack) << name;
    }
}

TEST_P(Clipping, AGamesShaderClipsWithItsVariantsOrTheLegacyOne) {
    ToolkitWorld world({.api = GetParam(), .pack = [](auto&) {
                            const auto named = [](const std::string& name) {
                                return "Shader \"" + name + R"(" {
                Properties { _MainTex ("Texture", 2D) = "white" {} }
                SubShader { Blend One One Pass {
                    #program
                    #include "Widget.glsl"
                    vec4 fragment() { return vec4(Unclipped(), 0.0, 0.0, 1.0); }
                    #endprogram
                } }
            })";
                            };
                            PackWidgetShader(named("New"));
                            PackShader(named("Old"));
                            PackShader(MakeClipVariants(named("Old")).back());
                        }});
    const Ref<UIPanel> panel = world.AddClipPanel({30, 0}, {200, 100});
    panel->SetClipSoftness({20, 10});
    panel->SetClipOffset({-10, 25});
    const Ref<UITexture> w = world.AddWidget<UITexture>({}, {900, 900}, panel->gameObject());
    w->SetMainTexture(MakeTexture(2, 2));
    for (auto [asked, used] : {std::pair("Hidden/New 3", "Hidden/New 1"), {"Old", "Old (SoftClip)"}}) {
        w->SetShader(Shader::Find(asked));
        world.RunFrames();
        EXPECT_EQ(w->drawCall->shader()->name().Utf8(), used);
        ExpectSoftClip(world, {panel});
    }
}

TEST_P(Clipping, PremultipliedAndPackedColoursComeOutRight) {
    ToolkitWorld world({.api = GetParam(), .pack = [](auto&) {
                            const AtlasImage glass =
                                PaintAtlasImage("Glass", 4, 4, [](float, float) { return Color(1, 1, 1, 0.5f); });
                            AddResource("Glass", PackAtlas("Glass", {glass}, {.premultiplied = true}));
                        }});
    const Ref<UISprite> glass = world.AddSprite("Glass", {-100, 0});
    glass->SetAtlas(Resources::Load<UIAtlas>("Glass"));
    glass->SetAlpha(0.5f);

    const Ref<UITexture> glyph = world.AddWidget<UITexture>({100, 0});
    glyph->SetMainTexture(MakeTexture(2, 2, {1, 0.5f, 0, 1}));
    glyph->SetShader(Shader::Find(FixedTexts::kPackedFontShader));
    glyph->SetColor({0.49f, 0.51f, 0, 0.49f}); // red, from the green channel
    world.RunFrames();
    EXPECT_NEAR(RedAt(world, {-100, 0}), 63, 2);
    EXPECT_NEAR(RedAt(world, {100, 0}), 127, 4);
    EXPECT_NEAR(world.GetColorAt({100, 0}) >> 8 & 0xFF, 0, 2);
}

TEST(OffScreen, IsWhatTheCameraDoesNotShow) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.Add<UIPanel>({200, 0});
    panel->transform()->SetLocalScale(Vector3::one() * 0.5f);
    const Ref<UISprite> marker = world.AddSprite("White", {-800, 0}, {20, 20}, panel->gameObject());
    marker->hideIfOffScreen = true;
    for (const auto& [x, isVisible] : {std::pair{200.0f, true}, {100, false}, {300, true}}) {
        panel->transform()->SetLocalPosition({x, 0, 0});
        world.RunFrames();
        EXPECT_EQ(marker->isVisible(), isVisible) << x;
    }
    UICamera::first()->transform()->SetLocalPosition({300, 0, 0});
    world.RunFrames();
    EXPECT_FALSE(marker->isVisible());
}

TEST(StoredScreen, ComesBackFromItsFileAsItWasPacked) {
    ToolkitWorld world({.pack = [](auto&) {
        const AtlasImage card =
            PaintAtlasImage("Card", 8, 8, [](float, float y) { return y > 4 ? Color::red() : Color::green(); });
        const Ref<GameObject> window = MakePrefab("Window")->gameObject();
        const Ref<UIPanel> panel = window->AddComponent<UIPanel>();
        panel->SetClipping(UIPanel::Clipping::TextureMask);
        panel->SetBaseClipRegion({0, 0, 100, 60});
        panel->SetClipOffset({100, 0});
        panel->SetClipTexture(MakeTexture(2, 2, {1, 1, 1, 0.5f}));
        const Ref<UISprite> sprite = BrixTools::AddSprite(window, PackAtlas("Cards", {card}), "Card");
        sprite->SetFlip(UISprite::Flip::Vertically);
        sprite->SetAnchor(window, -20, 0, -10, 0);
        AddResource("Window", window);
    }});
    const Ref<GameObject> window = BrixTools::AddChild(world.root->gameObject(), Resources::Load<GameObject>("Window"));
    BrixTools::SetChildLayer(window->transform(), window->layer());
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(window->GetComponentInChildren<UISprite>()), {30, -30, 140, 30}));
    EXPECT_NEAR(RedAt(world, {100, -20}), 127, 1);
    EXPECT_EQ(RedAt(world, {100, 20}), 0);
    EXPECT_EQ(RedAt(world, {40, -20}), 0);
}
