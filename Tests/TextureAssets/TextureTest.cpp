#include "Runtime/Textures/Texture.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Screenshot/SupersizedRendering.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/TextureAssets/TextureWorld.h"

using testing::ElementsAre;
using testing::IsEmpty;

struct Textures : TextureWorld {
    Textures() {
        texture->InitTexture(4, 4, RGBA32);
        texture->UpdateImageData();
        device.TakeCalls();
    }
    ~Textures() override { Texture::SetAnisotropicFilteringMode(kAnisoAsSet); }

    /// "filter wrap aniso", as the device was told.
    std::vector<std::string> TakeSettings() {
        std::vector<std::string> settings;
        const std::string start = "SetTextureParams " + std::to_string(uint64_t(texture->GetTextureID())) + " 2 ";
        for (const std::string& call : TakeCalls({start}))
            settings.push_back(call.substr(start.size(), call.size() - start.size() - 4));
        return settings;
    }
    Texture2D* texture = CreateObject<Texture2D>();
};

TEST_F(Textures, ASettingReachesTheDeviceOnce) {
    texture->SetFilterMode(2);
    texture->SetFilterMode(2);
    texture->SetWrapMode(1);
    EXPECT_THAT(TakeSettings(), ElementsAre("2 0 1", "2 1 1"));
    EXPECT_THAT(TakeCalls({"SetTextureParams"}), IsEmpty());
    texture->SetFilterMode(77); // out of range, so the device gets the nearest valid mode
    EXPECT_THAT(TakeSettings(), ElementsAre("2 1 1"));
}

TEST_F(Textures, AnisotropyKeepsToTheGlobalLimits) {
    constexpr int kPoint = 0, kBilinear = 1;
    struct {
        int mode, filter, asked, given;
    } cases[] = {
        {1, kPoint, 5, 1},    {1, kBilinear, 5, 5}, {1, kBilinear, 20, 16}, {2, kBilinear, 1, 9},
        {2, kBilinear, 0, 1}, {2, kPoint, 12, 1},   {0, kBilinear, 8, 1},
    };
    for (auto [mode, filter, asked, given] : cases) {
        QualitySettings::listeners.setAnisotropicFiltering(mode);
        texture->SetFilterMode(filter);
        texture->SetAnisoLevel(asked);
        device.TakeCalls();
        texture->ApplySettings();
        EXPECT_THAT(TakeSettings(), ElementsAre(std::to_string(filter) + " 0 " + std::to_string(given)))
            << mode << ' ' << asked;
    }
    SetGlobalAnisoLimits({0, 17});
    EXPECT_THAT(TakeReports(), ElementsAre("gUserMinAniso < 1", "gUserMaxAniso > 16"));
}

TEST_F(Textures, SlotsFollowTheirTexturesSettings) {
    const FastPropertyName name("_Shown");
    ShadeWork::PropertySheet sheet;
    ShadeWork::TexEnv& slot = sheet.SetTexture(name, texture);
    {
        ShadeWork::PropertySheet other; // destroyed before the texture
        other.SetTexture(name, texture);
        other.SetTexture(FastPropertyName("_Second"), texture);
    }
    EXPECT_EQ(slot.textureID, texture->GetTextureID());
    texture->SetMipMapBias(-2);
    EXPECT_EQ(slot.mipBias, -2);
    ShadeWork::PropertySource source;
    EXPECT_EQ(*sheet.ResolveVector(FastPropertyName("_Shown_TexelSize"), source), Vector4f(0.25f, 0.25f, 4, 4));

    auto* second = CreateObject<Texture2D>();
    sheet.SetTexture(name, second);
    texture->SetMipMapBias(5);
    EXPECT_EQ(slot.mipBias, 0);
    DeleteSingleObject(second);
    EXPECT_FALSE(slot.texture);
}

TEST_F(Textures, QualityDropsTheLargestLevels) {
    static int s_Refreshed;
    s_Refreshed = 0;
    Texture::reloadListeners.refreshSprites = [] { ++s_Refreshed; };
    const std::string id = std::to_string(uint64_t(texture->GetTextureID()));
    QualitySettings::listeners.setTextureMipLimit(1);
    EXPECT_THAT(TakeCalls({"DeleteTexture", "UploadTexture2D"}),
                ElementsAre("DeleteTexture " + id, "UploadTexture2D " + id + " 4 4 4 1"));
    QualitySettings::listeners.setTextureMipLimit(1);
    EXPECT_THAT(device.TakeCalls(), IsEmpty());
    QualitySettings::listeners.setTextureMipLimit(0);
    EXPECT_EQ(s_Refreshed, 2);
}

TEST_F(Textures, LargeScreenshotsShowFinerMipLevels) {
    static Texture2D *s_Smooth, *s_Plain;
    s_Smooth = CreateObject<Texture2D>(), s_Plain = texture;
    s_Smooth->InitTexture(4, 4, RGBA32, Texture2D::kInitMipMaps);
    s_Smooth->SetMipMapBias(0.5f);
    const AnisoLimits limits = GetGlobalAnisoLimits();
    gPlayerLoopCallbacks.renderOnscreenCameras = [] {
        EXPECT_EQ(s_Smooth->GetSettings().mipBias, 0.5f - 1 - 2);
        EXPECT_EQ(s_Plain->GetSettings().mipBias, 0);
        EXPECT_EQ(GetGlobalAnisoLimits().lowest, 16);
    };
    device.TakeCalls();
    RenderSupersized({0, 0, 6, 4}, 4);
    gPlayerLoopCallbacks = {};
    const std::string settings = "SetTextureParams " + std::to_string(uint64_t(s_Smooth->GetTextureID())) + " 2 1 0 ";
    EXPECT_THAT(TakeCalls({settings}), ElementsAre(settings + "16 1 0", settings + "1 1 0"));
    EXPECT_EQ(s_Smooth->GetSettings().mipBias, 0.5f);
    EXPECT_EQ(GetGlobalAnisoLimits().highest, limits.highest);
}
